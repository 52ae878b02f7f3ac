// node play.js GAME.js [the game's options]: plays scripts with the page's program, without a page.
const fs = require('fs'), path = require('path'), vm = require('vm');
const [, , program, ...words] = process.argv;
const root = path.resolve(__dirname, '../..');

// Files are where the desktop's game has them, and this machine's below /machine.
const onMachine = name => '/machine' + path.resolve(name);
const options = words.map((word, i) => ['--data', '--cloud', '--script'].includes(words[i - 1]) ? onMachine(word) : word);
const script = words[words.indexOf('--script') + 1];

globalThis.navigator = {language: 'en', userAgent: ''};
globalThis.Module = {
    arguments: options,
    preRun: [() => {
        const {FS} = Module;
        const show = (folder, name) => {
            FS.mkdirTree(name);
            FS.mount(FS.filesystems.NODEFS, {root: folder}, name);
        };
        show(root + '/content', '/content');
        show(root + '/build/content', '/build/content');
        show('/', '/machine');
        FS.chdir(onMachine('.'));
        // Here nothing can be drawn.
        const steps = fs.readFileSync(script, 'utf8').replace(/^(shot|draws) .*$/gm, '');
        FS.writeFile('/script.play', steps);
        options[options.indexOf('--script') + 1] = '/script.play';
    }],
    file: name => fs.existsSync(root + name) ? new Uint8Array(fs.readFileSync(root + name)) : null,
    ask(name, need, done) {
        if (done) done(Module.file(name));
    },
    pictures: new Set(),
    keep() {},
    isRecordReadable: () => true,
    recordFault: () => 0,
    dateOfHost: () => 0,
};
// It looks for these, and for Module, where a page has them.
Object.assign(globalThis, {require, __dirname: path.dirname(path.resolve(program)), __filename: path.resolve(program)});
vm.runInThisContext(fs.readFileSync(program, 'utf8'), {filename: program});
