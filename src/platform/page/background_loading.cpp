// The page fetches the files, a worker of this program's unpacks pictures and sounds; what has come is copied
// into the game when it looks for it.
#include "engine/core/background_loading.h"

#include <emscripten.h>

#include <algorithm>

#include "engine/core/log.h"

namespace {

using LoadedFile = BackgroundLoading::LoadedFile;
using Priority = BackgroundLoading::Priority;

struct Order {
    int id;
    std::string path;
    BackgroundLoading::Kind kind;
    Priority priority;
    std::vector<BackgroundLoading::Receiver> receivers;
};
std::vector<Order> orders;

constexpr int64_t kMostHeld = 4 << 20;  // bytes of pictures that the game has taken and not drawn yet
int64_t heldBytes = 0;

std::shared_ptr<LoadedFile> NewLoadedFile(int size, int w, int h, bool isStereo) {
    const int counted = w > 0 ? size : 0;
    heldBytes += counted;
    return {new LoadedFile{std::vector<unsigned char>(static_cast<size_t>(size)), w, h, isStereo},
            [counted](LoadedFile* loaded) {
                heldBytes -= counted;
                delete loaded;
            }};
}

}  // namespace

// clang-format off
EM_JS(void, AskPage, (int id, const char* path, int kind, int priority), {
    const come = Module.come = Module.come || [];
    // It keeps the room of the largest picture that it has unpacked, so it goes when it has nothing to do.
    const unpack = (message, given) => {
        if (!Module.unpacker) {
            const worker = Module.unpacker = Module.newUnpacker();
            const work = Module.unpacking = new Set();
            let rest = 0;
            worker.onmessage = ({data}) => {
                come.push(data);
                work.delete(data.id);
                clearTimeout(rest);
                rest = setTimeout(() => {
                    if (work.size) return;
                    worker.terminate();
                    Module.unpacker = null;
                }, 5000);
            };
        }
        Module.unpacking.add(message.id);
        Module.unpacker.postMessage(message, given);
    };
    Module.ask(UTF8ToString(path), priority, bytes => {
        if (!kind || !bytes) return void come.push({id, bytes});
        const isPicture = kind === 1;
        if (isPicture) Module.pictures.add(id);
        // Pictures are drawn for screens with twice as many lines.
        unpack({id, bytes, isPicture, isCoarse: Module.isCoarse()}, [bytes.buffer]);
    });
});
EM_JS(void, HurryPage, (const char* path, int priority), { Module.ask(UTF8ToString(path), priority); });

// The order that has come first; 0 for none. Its size is -1 when it could not be had.
EM_JS(int, LookAtNext, (int* size, int* w, int* h, int* isStereo), {
    const next = Module.come && Module.come[0];
    if (!next) return 0;
    HEAP32[size >> 2] = next.bytes ? next.bytes.length : -1;
    HEAP32[w >> 2] = next.w;
    HEAP32[h >> 2] = next.h;
    HEAP32[isStereo >> 2] = next.isStereo;
    return next.id;
});
EM_JS(void, TakeNext, (unsigned char* to), {
    const {id, bytes} = Module.come.shift();
    Module.pictures.delete(id);
    if (!bytes) return;
    HEAPU8.set(bytes, to);
    // What was unpacked is large, and a browser would keep it until it has a moment to tidy up.
    if (bytes.buffer.transfer) bytes.buffer.transfer(0);
});
// clang-format on

void BackgroundLoading::Load(const std::string& path, Kind kind, Priority priority, Receiver receiver) {
    auto same = std::find_if(orders.begin(), orders.end(),
                             [&](const Order& order) { return order.path == path && order.kind == kind; });
    if (same != orders.end()) {
        same->receivers.push_back(std::move(receiver));
        if (priority > same->priority) HurryPage(path.c_str(), static_cast<int>(same->priority = priority));
        return;
    }
    static int lastId = 0;
    orders.push_back({++lastId, path, kind, priority, {std::move(receiver)}});
    AskPage(lastId, path.c_str(), static_cast<int>(kind), static_cast<int>(priority));
}

void BackgroundLoading::DeliverLoaded() {
    constexpr int kMostBytesPerFrame = 4 << 20;  // bytes; a single file may have more
    int size = 0, w = 0, h = 0, isStereo = 0;
    for (int given = 0; given < kMostBytesPerFrame; given += size) {
        const int id = LookAtNext(&size, &w, &h, &isStereo);
        if (id == 0 || (w > 0 && heldBytes >= kMostHeld)) return;
        const auto loaded = size < 0 ? nullptr : NewLoadedFile(size, w, h, isStereo);
        TakeNext(loaded ? loaded->bytes.data() : nullptr);
        auto order = std::find_if(orders.begin(), orders.end(), [id](const Order& o) { return o.id == id; });
        if (order == orders.end()) continue;  // dropped meanwhile
        const Order done = std::move(*order);
        orders.erase(order);
        if (!loaded) Log::Error(done.path + ": cannot be had");
        for (const Receiver& receiver : done.receivers) receiver(loaded);
    }
}

int BackgroundLoading::CountLoading(Priority least) {
    return static_cast<int>(std::count_if(orders.begin(), orders.end(),
                                          [least](const Order& order) { return order.priority >= least; }));
}

// Nothing can come while the game stands still.
void BackgroundLoading::WaitForAll() {
    for (int before = -1; before != CountLoading(); DeliverLoaded()) before = CountLoading();
}

void BackgroundLoading::Close() { orders.clear(); }
