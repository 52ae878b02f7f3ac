// What is asked before the program has started waits here.
Module.early = [];
onmessage = message => Module.early.push(message);
