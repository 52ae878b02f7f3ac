// On the home screen the game also opens without a network. Files are kept for good, since their names say what
// they hold; the page itself comes from the host whenever that answers.
{kept.js}

self.addEventListener('install', () => self.skipWaiting());
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));

self.addEventListener('fetch', (event) => {
    const { request } = event;
    if (request.method === 'GET' && request.cache !== 'no-store') event.respondWith(answer(request));
});

async function answer(request) {
    const cache = await kept();
    const found = await cache.match(request, { ignoreSearch: true, ignoreVary: true });
    if (found && isLasting(request) && request.cache !== 'reload') return found;
    const hasRoom = !isLasting(request) || !(await isFull());
    const coming = fetch(request).then((sent) => {
        if (sent.ok && hasRoom) keep(request, sent.clone());
        return sent;
    });
    if (!found) return coming;
    const patience = new Promise((done) => setTimeout(done, 3000, found));
    return Promise.race([coming.catch(() => found), patience]);
}

async function keep(request, sent) {
    const cache = await kept();
    await cache.put(request, sent).catch(async (fault) => hasNoRoom(fault) && !(await isFull()) && makeRoom());
}

// The names of all that this version of the game has: the rest belongs to an older one.
self.addEventListener('message', (event) => event.waitUntil(forget(new Set(event.data))));
async function forget(names) {
    const cache = await kept();
    for (const request of await cache.keys())
        if (isLasting(request) && !names.has(request.url.split('/').pop())) await cache.delete(request);
}
