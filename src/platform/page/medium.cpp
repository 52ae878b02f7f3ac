// The folder lies in memory. The page fills it at the start, and keeps what has changed.
#include "engine/storage/medium.h"

#include <emscripten.h>

const bool Medium::isBrowser = true;
bool Medium::IsReadable() {
    return EM_ASM_INT({ return Module.isRecordReadable(); });
}
void Medium::Flush() {
    EM_ASM({ Module.keep(); });
}
DiskState::Fault Medium::Fault() {
    using Fault = DiskState::Fault;
    static constexpr Fault kFaults[] = {Fault::None, Fault::DiskFull, Fault::NoAccess};
    return kFaults[EM_ASM_INT({ return Module.recordFault(); })];
}
