// The folder lies in memory. The page fills it at the start, and keeps what has changed.
#include "engine/storage/storage_medium.h"

#include <emscripten.h>

const bool StorageMedium::isBrowser = true;
bool StorageMedium::IsReadable() {
    return EM_ASM_INT({ return Module.isRecordReadable(); });
}
void StorageMedium::Flush() {
    EM_ASM({ Module.keep(); });
}
DiskState::Fault StorageMedium::Fault() {
    using Fault = DiskState::Fault;
    static constexpr Fault kFaults[] = {Fault::None, Fault::DiskFull, Fault::NoAccess};
    return kFaults[EM_ASM_INT({ return Module.recordFault(); })];
}
