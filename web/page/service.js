// Whoever has come to the title once can open the game without a network. Files are kept for good, since their names say
// what they hold; the page itself comes from the host whenever that answers, and is kept when it has brought the game.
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
        if (sent.ok && hasRoom && request.mode !== 'navigate') keep(request, sent.clone());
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

self.addEventListener('message', (event) => event.waitUntil(takeOver(event.data)));
async function takeOver({ version, names, come }) {
    if (!names) return; // an older page tells something else
    const cache = await kept();
    const page = await cache.match('./');
    if (!(await page?.text())?.includes(version)) {
        const sent = await fetch('./');
        // The host may have a newer one by now, whose files have not come.
        if (sent.ok && (await sent.clone().text()).includes(version)) await keep('./', sent);
    }
    // What came before this helper did, the browser still has.
    for (const url of come) {
        if (!isLasting({ url }) || (await cache.match(url)) || (await isFull())) continue;
        const sent = await fetch(url);
        if (sent.ok) await keep(url, sent);
    }
    const current = new Set(names); // the rest belongs to an older version of the game
    for (const request of await cache.keys())
        if (isLasting(request) && !current.has(request.url.split('/').pop())) await cache.delete(request);
}
