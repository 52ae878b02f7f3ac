// Brings the game to the phone, shows how far it is, and stands between the program and the browser.
const part = (id) => document.getElementById(id);
const pause = (time) => new Promise((done) => setTimeout(done, time));
const addressOf = (script) => URL.createObjectURL(new Blob([script], { type: 'text/javascript' }));
const happens = (thing) => new Promise((done) => addEventListener(thing, done, { once: true }));

// Small things that outlast the page, where the browser allows it.
const memory = {
    get(name) {
        try {
            return localStorage.getItem(name);
        } catch {}
    },
    set(name, text) {
        try {
            localStorage.setItem(name, text);
        } catch {}
    },
};

// ---- words ----

let words, language;
function setLanguage(code) {
    words = about.words[code];
    language = code;
    document.documentElement.lang = code;
    part('turn').textContent = words.turn_phone;
}
const wanted = [memory.get('language'), ...navigator.languages.map((name) => name.slice(0, 2)), 'en'];
setLanguage(wanted.find((code) => about.words[code]));

// ---- the first picture ----

// A browser may keep what it has unpacked for the page, several times over and for good. A worker's goes with the worker,
// and what a coarse screen would not show is not unpacked at all.
const isCoarse = () => Math.min(innerWidth, innerHeight) * devicePixelRatio <= 750;
async function draw(place) {
    const canvas = document.createElement('canvas');
    place.append(canvas);
    const { picture, coarse } = place.dataset;
    let packed;
    while (!packed && canvas.isConnected)
        packed = await fetch(isCoarse() ? coarse : picture)
            .then((answer) => answer.blob())
            .catch(() => pause(1000));
    const worker = new Worker(
        addressOf(`onmessage = async ({ data }) => {
            const picture = await createImageBitmap(data);
            postMessage(picture, [picture]);
        }`)
    );
    worker.postMessage(packed);
    const { data } = await new Promise((done) => (worker.onmessage = done));
    worker.terminate();
    if (canvas.isConnected) canvas.getContext('bitmaprenderer').transferFromImageBitmap(data);
}
function showPicture() {
    const empty = [part('scene'), part('logo')].filter((place) => !place.firstChild);
    return Promise.all(empty.map((place) => draw(place).catch(() => {})));
}
const isShown = showPicture();

// A line over the picture, or over the game; without a name it goes.
function tell(name) {
    part('hint').textContent = name ? words[name] : '';
    part('cover').classList.toggle('tells', Boolean(name));
}
// The same, until he touches it.
async function ask(name) {
    document.body.className = 'asks';
    showPicture();
    tell(name);
    await happens('pointerup');
    document.body.className = '';
    tell();
}

// ---- files ----

const line = {
    hasBroken: false, // it may do so again
    heardAt: -Infinity,
    tellGone() {
        this.hasBroken = true;
        if (this.hasGone || performance.now() < this.heardAt + 2000) return; // another file comes
        this.hasGone = true;
        tell('no_connection');
        for (const errand of errands.values()) findKept(errand);
    },
    hear() {
        this.heardAt = performance.now();
        if (this.hasGone) tell();
        this.hasGone = false;
    },
};

// A browser keeps what nobody needs any more until it has a moment to tidy up, and a phone may close the page before that.
const free = (bytes) => bytes?.buffer.transfer?.(0);

// A browser opens some six lines to a host. What waits for one must not look like a line that is dead. Where it breaks again
// and again, only what is whole by then has come: so there it is little at a time.
const mostAtOnce = () => (line.hasBroken ? 2 : 6);
let atOnce = 0;
const waiting = [];
function takeLines() {
    for (; waiting.length && atOnce < mostAtOnce(); ++atOnce) waiting.shift()();
}
function takeLine() {
    const taken = new Promise((done) => waiting.push(done));
    takeLines();
    return taken;
}
function leaveLine() {
    --atOnce;
    takeLines();
}

// Goes on until the whole file is there, however often the line breaks: from where it was, if the host can do that. Null when
// the host has it no more: one that is just getting a newer game may lack it for a moment.
async function bring({ name, size }, told = () => {}) {
    const bytes = new Uint8Array(size);
    let at = 0; // so many of them have come
    for (let attempt = 0; ; ++attempt) {
        const patience = new AbortController();
        let timer;
        const wait = () => {
            clearTimeout(timer);
            timer = setTimeout(() => patience.abort(), 10000);
        };
        await takeLine();
        try {
            wait();
            // What came broken must not come from the browser's store again.
            const headers = at ? { Range: `bytes=${at}-` } : {};
            const answer = await fetch('files/' + name, { headers, signal: patience.signal, cache: attempt ? 'reload' : 'default' });
            if (answer.status === 404 && attempt > 4) return null;
            if (answer.status === 404) await renew();
            if (!answer.ok) throw new Error(answer.status);
            if (answer.status !== 206) at = 0;
            for (const reader = answer.body.getReader(); ; wait()) {
                const { done, value } = await reader.read();
                if (done) break;
                line.hear();
                bytes.set(value, at);
                told((at += value.length));
                free(value);
            }
            if (at !== size) throw new Error('it is another file');
            return bytes;
        } catch (fault) {
            console.warn(name, fault);
            if (!(fault instanceof TypeError || patience.signal.aborted)) at = 0; // it was no break
            if (attempt || patience.signal.aborted) line.tellGone();
        } finally {
            clearTimeout(timer);
            leaveLine();
        }
        await Promise.race([pause(Math.min(500 * 2 ** attempt, 4000)), happens('online')]);
    }
}

// A long file is several.
const piecesOf = (file) => file.pieces ?? [file];
async function join(coming) {
    const pieces = await Promise.all(coming);
    if (!pieces.every(Boolean)) return null;
    if (pieces.length === 1) return pieces[0];
    const joined = new Uint8Array(pieces.reduce((sum, { length }) => sum + length, 0));
    let at = 0;
    for (const piece of pieces) {
        joined.set(piece, at);
        at += piece.length;
        free(piece);
    }
    return joined;
}
const bringAll = (file) => join(piecesOf(file).map((piece) => bring(piece)));

const whole = async (stream) => new Uint8Array(await new Response(stream).arrayBuffer());
async function unzip(bytes) {
    const packed = new Blob([bytes]);
    free(bytes);
    return whole(packed.stream().pipeThrough(new DecompressionStream('gzip')));
}

// What comes first is packed in a way that no browser opens by itself.
let opener;
function opened(stream) {
    let exports;
    return stream.pipeThrough(
        new TransformStream({
            async start(sink) {
                const Give = (at, size) => sink.enqueue(new Uint8Array(exports.memory.buffer, at, size).slice());
                const env = { Give, emscripten_notify_memory_growth() {} };
                ({ exports } = await WebAssembly.instantiate(await opener, { env }));
                exports._initialize();
            },
            transform(bytes) {
                const { length } = bytes;
                new Uint8Array(exports.memory.buffer).set(bytes, exports.Piece());
                free(bytes);
                if (!exports.Open(length)) throw new Error('what came cannot be opened');
            },
        })
    );
}

// What the game needs before it can begin comes in pieces, several at a time: what has come once is kept by the
// browser, also when he leaves in the middle.
let size = 0;
let shown = 0; // of the bar, which never goes back
const come = new Map();
function showProgress(piece, bytes) {
    come.set(piece, bytes);
    const sum = [...come.values()].reduce((a, b) => a + b, 0);
    shown = Math.max(shown, sum / size);
    part('bar').firstChild.style.width = 100 * shown + '%';
}
function bringPieces(pieces) {
    opener ??= bring(about.opener).then(unzip).then(WebAssembly.compile); // each piece waits for it
    for (const piece of pieces) size += piece.size;
    const coming = pieces.map((piece) => bring(piece, (bytes) => showProgress(piece, bytes)));
    return opened(
        new ReadableStream({
            async pull(sink) {
                const next = coming.shift();
                if (!next) return sink.close();
                const bytes = await next;
                if (bytes) return sink.enqueue(bytes);
                sink.error(new Error('a piece is missing'));
            },
        })
    );
}

// Not every phone's browser has AbortSignal.timeout.
function within(seconds) {
    const patience = new AbortController();
    setTimeout(() => patience.abort(), seconds * 1000);
    return patience.signal;
}

// The host may have a newer game by now. Its page knows its own files, so none is ever taken for another's.
async function renew() {
    const version = await fetch('version.txt', { cache: 'no-store', signal: within(3) })
        .then((answer) => answer.ok && answer.text())
        .catch(() => {}); // a slow line, or a busy phone, has the one that it has
    if (!version || version === about.version || sessionStorage.getItem('renewed') === version) return;
    sessionStorage.setItem('renewed', version);
    await beginAnew();
}
// With all that he has reached by now.
async function beginAnew() {
    if (plays()) Module._Cover(true);
    for (let i = 0; record.isWriting && i < 60; ++i) await pause(50);
    location.reload();
    await new Promise(() => {});
}

// What the game asks for while it runs. Who waits for it goes first.
let list = about.title;
const errands = new Map();
let underWay = 0;
function sendFor(path, need, taker) {
    const errand = errands.get(path) ?? { path, need, takers: [] };
    errand.need = Math.max(errand.need, need);
    if (taker) errand.takers.push(taker);
    errands.set(path, errand);
    if (line.hasGone) findKept(errand);
    goForNext();
}
// While the line is gone, what the browser has kept must not stand in the row behind all that it has not.
async function findKept(errand) {
    const file = list[errand.path];
    if (errand.isUnderWay || !file) return;
    errand.isUnderWay = true;
    const bytes = await join(piecesOf(file).map(keptByBrowser));
    if (bytes) return deliver(errand, bytes);
    errand.isUnderWay = false;
    goForNext();
}
async function keptByBrowser({ name, size }) {
    const answer = await fetch('files/' + name, { cache: 'only-if-cached', mode: 'same-origin' }).catch(() => null);
    const bytes = answer?.ok && new Uint8Array(await answer.arrayBuffer());
    return bytes?.length === size ? bytes : null;
}
async function goForNext() {
    const waiting = [...errands.values()].filter((errand) => !errand.isUnderWay);
    const next = waiting.sort((a, b) => b.need - a.need)[0];
    if (!next || underWay >= Math.floor(mostAtOnce() / (next.need ? 1 : 1.5))) return; // what he waits for finds a line free
    next.isUnderWay = true;
    ++underWay;
    goForNext();
    const file = list[next.path];
    const bytes = file ? await bringAll(file) : null;
    --underWay;
    goForNext();
    deliver(next, bytes);
}
async function deliver(errand, bytes) {
    const file = list[errand.path];
    if (bytes && file.isPacked) bytes = await unzip(bytes);
    // Unpacked it is large: the next one waits until the game has taken some.
    if (file?.isPicture) while (Module.pictures.size > (errand.need ? 2 : 1)) await pause(10);
    errands.delete(errand.path);
    for (const taker of errand.takers) taker(bytes);
}

// He waits for nothing, and the game has asked for nothing new for a while.
async function allCame() {
    for (let quiet = 0; quiet < 10; ++quiet) {
        await pause(1000);
        if (errands.size) quiet = 0;
    }
}

// ---- windows ----

// One plays. Who opens the record last has it; the other one begins anew, and waits until he is touched.
const windows = 'BroadcastChannel' in self ? new BroadcastChannel('game') : null;
let isPlaying = false;
let hasAnother = false;
windows?.addEventListener('message', ({ data }) => {
    if (data === 'who plays?' && isPlaying) windows.postMessage('I do');
    if (data === 'I do') hasAnother = true;
    if (data === 'I do now' && isPlaying) rest('open_elsewhere');
});
record.lost = () => rest('open_elsewhere');

function rest(reason) {
    sessionStorage.setItem('rests', reason);
    location.reload();
}

// ---- the phone ----

const isUpright = matchMedia('(orientation: portrait)');
const isOnHomeScreen = !matchMedia('(display-mode: browser)').matches || navigator.standalone;

// What a browser does with long touches, two fingers and double taps.
for (const thing of ['contextmenu', 'gesturestart', 'dblclick', 'dragstart', 'selectstart'])
    document.addEventListener(thing, (event) => event.target !== field && event.preventDefault());
document.addEventListener('touchmove', (event) => event.preventDefault(), { passive: false });

// Each back takes one entry of the history, and only a touch may add some. So there are more than anyone presses in a row.
const spareBacks = 10;
function stayAtBack() {
    for (let spare = history.state ?? 0; spare < spareBacks; ) history.pushState(++spare, '');
}

// Only a touch allows sound, the whole screen, and a back key that stays in the game.
async function useTouch({ pointerType }) {
    Module.SDL2?.audioContext?.resume();
    stayAtBack();
    const root = document.documentElement;
    if (pointerType !== 'touch' || isOnHomeScreen || document.fullscreenElement || !root.requestFullscreen) return;
    await root.requestFullscreen({ navigationUI: 'hide' }).catch(() => {});
    await screen.orientation?.lock?.('landscape').catch(() => {});
}
addEventListener('pointerup', useTouch, true);
addEventListener('touchend', () => Module.SDL2?.audioContext?.resume(), true);

// The program closes its sound in the background. A browser may go on asking for the next piece, of which nothing is left.
const { disconnect } = AudioNode.prototype;
AudioNode.prototype.disconnect = function () {
    this.onaudioprocess = null;
    disconnect.call(this);
};

// For a texture that comes without pixels some browsers make as many zeros, and keep them for the next one. One that the graphics
// have cleared needs none.
const { texImage2D, clearColor } = WebGLRenderingContext.prototype;
let colour = [0, 0, 0, 0]; // that the game clears with
WebGLRenderingContext.prototype.clearColor = function (...values) {
    colour = values;
    clearColor.apply(this, values);
};
WebGLRenderingContext.prototype.texImage2D = function (...values) {
    texImage2D.apply(this, values);
    if (values[8] !== null) return;
    const before = this.getParameter(this.FRAMEBUFFER_BINDING);
    const target = this.createFramebuffer();
    this.bindFramebuffer(this.FRAMEBUFFER, target);
    const texture = this.getParameter(this.TEXTURE_BINDING_2D);
    this.framebufferTexture2D(this.FRAMEBUFFER, this.COLOR_ATTACHMENT0, this.TEXTURE_2D, texture, 0);
    clearColor.call(this, 0, 0, 0, 0);
    this.clear(this.COLOR_BUFFER_BIT);
    clearColor.apply(this, colour);
    this.bindFramebuffer(this.FRAMEBUFFER, before);
    this.deleteFramebuffer(target);
};

// Before and after the game, a back leaves the page.
const pressBack = () => plays() && Module._Back();
part('back').addEventListener('click', pressBack);
addEventListener('popstate', () => (plays() ? pressBack() : history.state && history.go(-history.state)));

// Where the game fills the screen, a back only ends that; it is meant for the game, too. Looking at another page ends it as
// well, and this one may hear so just before he goes, or when he is here again.
let wentOrCame = -Infinity;
document.addEventListener('visibilitychange', () => (wentOrCame = performance.now()));
document.addEventListener('fullscreenchange', async () => {
    if (document.fullscreenElement) return;
    await pause(200);
    if (!document.hidden && performance.now() - wentOrCame > 1500) pressBack();
});

const plays = () => document.body.classList.contains('plays');
let isDark = false; // the phone has taken away what draws the game
const cover = () => plays() && Module._Cover(document.hidden || isUpright.matches || isDark);
isUpright.addEventListener('change', cover);
document.addEventListener('visibilitychange', () => {
    document.hidden ? cover() : setTimeout(cover, 100); // the game takes it for visible at first
    const sound = Module.SDL2?.audioContext;
    document.hidden ? sound?.suspend() : sound?.resume();
});

// It does so above all in the background, and mostly gives it back: then the game goes on where it was.
part('canvas').addEventListener('webglcontextlost', async (event) => {
    event.preventDefault();
    if (!plays()) return Module.ccall && startAnew(); // the program has begun with it
    isDark = true;
    cover();
    event.target.addEventListener('webglcontextrestored', () => (isDark = false), { once: true });
    for (let seen = 0; isDark && seen < 10; seen += !document.hidden) await pause(500);
    if (isDark) return startAnew();
    Module._RenewScreen();
    cover();
});

// The screen stays on while he looks on. Only a page with a secure address may ask for that, some only when it is touched.
let light;
async function stayLit() {
    if (document.hidden || !plays() || light?.released === false) return;
    light = await navigator.wakeLock?.request('screen').catch(() => {});
}
document.addEventListener('visibilitychange', stayLit);
addEventListener('pointerup', stayLit);

// What the notch and the bar at the lower edge cover.
function tellMargins() {
    const edges = getComputedStyle(part('edges'));
    const [left, top, right, bottom] = ['Left', 'Top', 'Right', 'Bottom'].map((side) => parseFloat(edges['padding' + side]));
    if (plays()) Module._SetMargins(left / innerWidth, top / innerHeight, right / innerWidth, bottom / innerHeight);
}
addEventListener('resize', () => setTimeout(tellMargins, 300)); // the game has the new size by then

// ---- the keyboard ----

// A phone opens it only while the touch of a text field is being answered. So the page has one of its own, in the place of
// the words in the game's field. Both move up together, out from under the keyboard.
const field = part('field');
let place; // of the words, while he writes
let isKeyboardKnown = false;
function liftFromKeyboard() {
    if (!place) return;
    const isShort = visualViewport.height < 0.85 * place.height;
    if (isKeyboardKnown && !isShort) return field.blur(); // he has put it away
    isKeyboardKnown = isShort;
    // Some browsers do not tell how much it covers. None leaves less than this.
    const free = isShort ? visualViewport.height : place.height * (place.isTouched ? 0.42 : 1);
    const lift = Math.max(0, place.bottom + 0.04 * place.height - free);
    Module.canvas.style.transform = `translateY(${-lift}px)`;
    field.style.top = place.top - lift + 'px';
}
visualViewport.addEventListener('resize', liftFromKeyboard);

let hasFinger = false;
addEventListener('pointerdown', () => (hasFinger = true), true);
for (const thing of ['pointerup', 'pointercancel']) addEventListener(thing, () => (hasFinger = false), true);

addEventListener('pointerup', ({ clientX, clientY, target, pointerType }) => {
    if (!plays() || target === field) return;
    const { top, width, height } = Module.canvas.getBoundingClientRect();
    const found = Module._FindField(clientX / width, (clientY - top) / height);
    if (!found) return;
    const [numbers, text] = Module.UTF8ToString(found).split('\n');
    const [x, y, w, h, size] = numbers.split(' ').map(Number);
    place = { top: y * height, bottom: (y + h) * height, height, isTouched: pointerType !== 'mouse' };
    Object.assign(field.style, { left: x * width + 'px', width: w * width + 'px', height: h * height + 'px', fontSize: size * height + 'px' });
    Module.canvas.style.height = height + 'px'; // some browsers make the whole page lower
    field.value = text;
    field.className = 'writes';
    liftFromKeyboard();
    field.focus({ preventScroll: true });
    const watch = setInterval(() => {
        if (!Module._IsWriting() && !hasFinger) field.blur(); // what he touches stays under his finger
        if (document.activeElement !== field) clearInterval(watch);
    }, 200);
});
field.addEventListener('input', ({ isComposing }) => {
    const taken = Module.ccall('Write', 'string', ['string'], [field.value]);
    if (!isComposing && taken !== field.value) field.value = taken;
});
field.addEventListener('blur', () => {
    place = null;
    isKeyboardKnown = false;
    field.className = '';
    Module.canvas.style.transform = Module.canvas.style.height = '';
    Module._EndWriting();
});
for (const thing of ['keydown', 'keypress', 'keyup'])
    field.addEventListener(thing, (event) => {
        event.stopPropagation();
        if (event.key === 'Enter' && !event.isComposing) field.blur();
    });

// ---- the world ----

// A phone's own clock may say anything: a world of the player's own goes by the date of whoever sends the page. The clock that
// goes on from there may rest while the phone sleeps, and its own does not: then nobody knows the date until it is told again.
let told;
const phoneZero = () => Date.now() - performance.now();
const dateOfHost = () => (told && Math.abs(phoneZero() - told.phone) < 60000 ? told.zero + performance.now() : 0);
async function askHost() {
    const answer = await fetch('world', { cache: 'no-store', signal: within(3) }).catch(() => {});
    const date = Date.parse(answer?.headers.get('Date'));
    if (date) told = { zero: date - performance.now(), phone: phoneZero() };
    return answer;
}
addEventListener('online', askHost);
setInterval(() => dateOfHost() || document.hidden || !navigator.onLine || askHost(), 10000);
document.addEventListener('visibilitychange', () => document.hidden || askHost());

// Whoever has sent the page may serve one, too. Where he does not answer, it is as it was the last time.
async function findWorld() {
    const answer = await askHost();
    if (answer?.status === 204) memory.set('world', 'yes');
    if (answer?.ok ? answer.status !== 204 : answer?.status === 404) memory.set('world', '');
    if (memory.get('world')) Module.arguments.push('--cloud', new URL('.', location).href);
}

// ---- the program ----

async function startAnew() {
    await ask('stopped');
    location.reload();
}

var Module = {
    canvas: part('canvas'),
    arguments: ['--data', '/record'],
    file: (path) => files.get(path),
    dateOfHost,
    ask: sendFor,
    isCoarse,
    pictures: new Set(), // that are being unpacked, or wait for the game
    keep: () => record.keep(),
    isRecordReadable: () => record.isReadable,
    recordFault: () => ['', 'full', 'closed'].indexOf(record.fault),
    setLanguage(code) {
        setLanguage(code);
        if (!files.has(textOf(code))) beginAnew(); // it comes with the start
    },
    showHourglass(shows, hasWayBack) {
        part('wait').classList.toggle('shows', shows);
        part('back').classList.toggle('leads', hasWayBack);
    },
    ready() {
        performance.mark('title');
        document.body.className = 'plays';
        for (const place of [part('scene'), part('logo')]) place.replaceChildren();
        dispatchEvent(new Event('plays'));
        cover();
        stayLit();
        tellMargins();
        setInterval(Module.keep, 10000); // what else has come into the folder
    },
    openAgain() {
        Module.ended = null; // he does not leave
        beginAnew();
    },
    ended() {
        sessionStorage.setItem('rests', 'touch_to_play');
        document.body.className = '';
        showPicture();
        beginAnew();
    },
    onAbort: startAnew,
};
addEventListener('unhandledrejection', () => plays() || startAnew()); // it has not even begun
addEventListener('error', ({ error }) => error instanceof WebAssembly.RuntimeError && startAnew());

// The picture stands there already. All else comes at the same time.
async function start() {
    if (typeof WebAssembly !== 'object' || typeof DecompressionStream !== 'function') return tell('too_old');
    const reason = sessionStorage.getItem('rests');
    if (reason) await ask(reason);
    sessionStorage.removeItem('rests');
    windows?.postMessage('who plays?');
    const answered = pause(300);
    const world = findWorld();
    const program = compile(bringPieces(about.program));
    const languages = [...new Set(['en', language])];
    const texts = Promise.all([...languages.map(bringText), bringFont(about.fonts[language])]);
    const first = whole(bringPieces(about.first));
    for (const path in about.title) sendFor(path, 0); // the browser has them when the game asks
    isShown.then(makeReady);
    await renew();

    await answered;
    if (hasAnother && reason !== 'open_elsewhere') await ask('open_elsewhere');
    isPlaying = true;
    windows?.postMessage('I do now');
    await record.open();

    const bytes = await first;
    const headLength = new DataView(bytes.buffer).getUint32(0, true);
    const head = JSON.parse(new TextDecoder().decode(bytes.subarray(4, 4 + headLength)));
    const contents = (name) => {
        const at = 4 + headLength + head.files[name][0];
        return bytes.subarray(at, at + head.files[name][1]);
    };
    list = head.list;
    const unpackerProgram = WebAssembly.compile(contents('unpacker.wasm'));
    for (const name in head.files) if (name.includes('/')) files.set('/' + name, contents(name));
    await texts;
    await world;
    const module = await program;
    Module.preRun = () => {
        FS.mkdirTree('/record');
        for (const [path, data] of record.files) lay(path, data);
        for (const [path, data] of files) if (isOpened(path)) lay(path, data, true);
    };
    Module.instantiateWasm = (imports, done) => {
        WebAssembly.instantiate(module, imports).then((instance) => done(instance, module));
        return {};
    };
    const script = document.createElement('script');
    script.src = addressOf(contents('game.js'));
    const unpacker = addressOf(contents('unpacker.js'));
    const unpackerModule = await unpackerProgram;
    const newUnpacker = () => {
        const worker = new Worker(unpacker);
        worker.postMessage(unpackerModule);
        return worker;
    };
    const ready = [newUnpacker()]; // the first begins beside the program
    Module.newUnpacker = () => ready.pop() ?? newUnpacker();
    // The phone may have taken away what draws the game before it has begun.
    for (let seen = 0; graphics?.isContextLost(); seen += !document.hidden) await (seen < 50 ? pause(100) : startAnew());
    document.body.append(script);
    await happens('plays');
    document.fonts.load('1em Dinner'); // for what the page may have to say
    if (navigator.serviceWorker) keepWhatComes(); // he may be gone in a moment
    await allCame();
    const keeping = navigator.serviceWorker && keepWhatComes();
    for (const code in about.texts) {
        await cheapLine();
        if (!languages.includes(code)) await bringText(code);
    }
    if (!languages.includes('th')) lay(dictionary, files.get(dictionary), true);
    if (!isOnHomeScreen || !keeping) return;
    // There he may play where there is no network.
    await keeping;
    for (const piece of pieces()) {
        await cheapLine();
        if (await isFull()) return;
        free(await bring(piece));
    }
}

// A browser takes a while for what draws the game and what plays its sounds. The program finds both where it looks for them.
let graphics;
function makeReady() {
    graphics = part('canvas').getContext('webgl', { alpha: false, antialias: false, depth: false, stencil: false });
    Module.SDL2 ??= { audioContext: new AudioContext() };
}

// What nobody waits for does not come at his expense.
async function cheapLine() {
    const { connection } = navigator;
    while (connection?.saveData || connection?.type === 'cellular')
        await new Promise((done) => connection.addEventListener('change', done, { once: true }));
}

// What the program reads at once, by path.
const files = new Map();
const textOf = (code) => `/content/texts/${code}.txt`;
const dictionary = '/content/thbrk.tri';
async function bringText(code) {
    // Thai has no spaces: a dictionary tells where its lines may end.
    if (code === 'th') files.set(dictionary, await whole(bringPieces(about.dictionary)));
    files.set(textOf(code), await whole(bringPieces(about.texts[code])));
}
// Else the title would have no letters for a moment.
async function bringFont([path, file] = []) {
    const bytes = path && (await bringAll(file));
    if (bytes) files.set(path, file.isPacked ? await unzip(bytes) : bytes);
}
// Its libraries open these by themselves.
const isOpened = (path) => path.endsWith('.otf') || path === dictionary;
function lay(path, data, canOwn) {
    FS.mkdirTree(path.slice(0, path.lastIndexOf('/')));
    FS.writeFile(path, data, { canOwn });
}

function compile(stream) {
    return WebAssembly.compileStreaming(new Response(stream, { headers: { 'Content-Type': 'application/wasm' } }));
}

// All that this version of the game has.
const pieces = () => {
    const { opener, program, first, dictionary, texts } = about;
    return [opener, program, first, dictionary, Object.values(texts), Object.values(list).map(piecesOf)].flat(2);
};
async function keepWhatComes() {
    await navigator.serviceWorker.register('service.js');
    const { active } = await navigator.serviceWorker.ready;
    const ofThePage = document.documentElement.innerHTML.match(/files\/[\w.]+/g).map((path) => path.slice(6));
    const names = [...ofThePage, ...pieces().map((piece) => piece.name)];
    active.postMessage({ version: about.version, names, come: performance.getEntriesByType('resource').map(({ name }) => name) });
}
start();
