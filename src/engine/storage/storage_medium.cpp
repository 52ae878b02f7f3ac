#include "engine/storage/storage_medium.h"

const bool StorageMedium::isBrowser = false;
bool StorageMedium::IsReadable() { return true; }
void StorageMedium::Flush() {}
DiskState::Fault StorageMedium::Fault() { return DiskState::Fault::None; }
