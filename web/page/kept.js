// Files of the game that the browser keeps, beside the player's record. They come again whenever they are needed, so they
// make room for it: where there is no more, half of them go, the last ones first, and for a week no others take their place.
const kept = () => caches.open('game');
const hasNoRoom = (fault) => fault?.name === 'QuotaExceededError';
const isLasting = ({ url }) => url.includes('/files/');

async function makeRoom() {
    const cache = await kept();
    const files = (await cache.keys()).filter(isLasting);
    await Promise.all(files.slice(files.length / 2).map((file) => cache.delete(file)));
    if (files.length) await cache.put('full', new Response(Date.now())).catch(() => {});
    return files.length > 0;
}
async function isFull() {
    const since = await (await kept()).match('full');
    return since && Date.now() - (await since.text()) < 7 * 24 * 3600 * 1000;
}
