// What faults lead to, out of the way: the browser of iPhones copies short functions into their callers, also
// those that are called only when something has gone wrong, and would fill half of its memory for code with
// them.
#include <cstdlib>
#include <new>

// Ends the program when nothing catches an exception. The library's own way looks for a handler, within a
// handler for its faults. The linker gives this one to whoever calls std::terminate.
[[noreturn]] void EndAtOnce() asm("__wrap__ZSt9terminatev");
void EndAtOnce() { std::abort(); }

// And this one to whoever throws. Where a pointer leads, no compiler knows.
void Throw(void* thrown, void* type, void* destroy) asm("__real___cxa_throw");
static void (*volatile throwIt)(void*, void*, void*) = Throw;
[[noreturn]] void ThrowFromAfar(void* thrown, void* type, void* destroy) asm("__wrap___cxa_throw");
void ThrowFromAfar(void* thrown, void* type, void* destroy) {
    throwIt(thrown, type, destroy);
    std::abort();
}

// Everything calls this, and it nearly never throws.
static void (*volatile tellNoRoom)() = [] { throw std::bad_alloc(); };
void* operator new(std::size_t size) {
    void* room = std::malloc(size);
    if (!room) tellNoRoom();
    return room;
}
