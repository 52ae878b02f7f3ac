// node play.js GAME.js [options of the game]: the page's program without a page, so that it can play scripts.
const fs = require('fs'), path = require('path');
const [, , program, ...words] = process.argv;
const root = path.resolve(__dirname, '../..');

globalThis.navigator = {language: 'en', userAgent: ''};
globalThis.Module = {
    arguments: words,
    // Files are where the desktop's game has them; plays and records where they are named.
    preRun: [() => {
        const {FS} = Module;
        for (const [name, folder] of [['/content', 'content'], ['/build/content', 'build/content']]) {
            FS.mkdirTree(name);
            FS.mount(FS.filesystems.NODEFS, {root: path.join(root, folder)}, name);
        }
        FS.mkdirTree('/here');
        FS.mount(FS.filesystems.NODEFS, {root: '.'}, '/here');
        FS.chdir('/here');
    }],
    // All is there at once.
    ask(name, need, done) {
        if (!done) return;
        const file = path.join(root, name);
        done(fs.existsSync(file) ? new Uint8Array(fs.readFileSync(file)) : null);
    },
    onExit: code => void (process.exitCode = code),
};
require(path.resolve(program));
