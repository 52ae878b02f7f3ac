// Ends the program when nothing catches an exception. The library's own way looks for a handler, within a
// handler for its faults; and the browser of iPhones, which copies short functions into their callers, would
// fill half of its memory for code with that.
#include <cstdlib>

// The linker gives it to whoever calls std::terminate.
[[noreturn]] void EndAtOnce() asm("__wrap__ZSt9terminatev");
void EndAtOnce() { std::abort(); }
