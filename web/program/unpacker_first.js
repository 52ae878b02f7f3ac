// The page compiles the program once for all its workers, and gives it first. What is asked before it has started waits here.
Module.early = [];
Module.instantiateWasm = (imports, done) => {
    onmessage = ({data}) => {
        onmessage = message => Module.early.push(message);
        WebAssembly.instantiate(data, imports).then(done);
    };
    return {};
};
