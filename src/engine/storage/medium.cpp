#include "engine/storage/medium.h"

const bool Medium::isBrowser = false;
bool Medium::IsReadable() { return true; }
void Medium::Flush() {}
DiskState::Fault Medium::Fault() { return DiskState::Fault::None; }
