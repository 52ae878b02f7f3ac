// On the home screen the game also opens without a network. Files are kept for good, since their names say what
// they hold; the page itself comes from the host whenever that answers.
const kept = () => caches.open('game');
const isLasting = (url) => url.includes('/files/');

self.addEventListener('install', () => self.skipWaiting());
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));

self.addEventListener('fetch', (event) => {
    const { request } = event;
    if (request.method === 'GET' && request.cache !== 'no-store') event.respondWith(answer(request));
});

async function answer(request) {
    const cache = await kept();
    const found = await cache.match(request, { ignoreSearch: true, ignoreVary: true });
    if (found && isLasting(request.url) && request.cache !== 'reload') return found;
    const coming = fetch(request).then((sent) => {
        if (sent.ok) cache.put(request, sent.clone());
        return sent;
    });
    if (!found) return coming;
    const patience = new Promise((done) => setTimeout(done, 3000, found));
    return Promise.race([coming.catch(() => found), patience]);
}

// The names of all that this version of the game has: the rest belongs to an older one.
self.addEventListener('message', (event) => event.waitUntil(forget(new Set(event.data))));
async function forget(names) {
    const cache = await kept();
    for (const request of await cache.keys())
        if (isLasting(request.url) && !names.has(request.url.split('/').pop())) await cache.delete(request);
}
