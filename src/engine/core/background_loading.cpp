/*
 * Unpacks pictures and sounds and reads plain files on a second thread. Load puts an order into a
 * shared list; the thread takes the most urgent one, works on it without the lock and marks it
 * done. Receivers are called only from DeliverLoaded or WaitForAll, on the caller's thread, and
 * get a null pointer for a file that failed. When the last owner lets go of a file, the same
 * thread frees its memory. Close ends the thread and drops what was not delivered.
 */
#include "engine/core/background_loading.h"

#include <SDL_image.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <condition_variable>
#include <cstring>
#include <mutex>
#include <thread>
#include <utility>

#include "engine/core/log.h"

namespace {

using LoadedFile = BackgroundLoading::LoadedFile;
using Priority = BackgroundLoading::Priority;

// The flags change only under the reader's mutex. `loaded` and `fault` are written without it, but
// nobody else looks at them before `isDone` is set.
struct Order {
    std::string path;
    BackgroundLoading::Kind kind;
    Priority priority;
    std::vector<BackgroundLoading::Receiver> receivers;
    bool isBegun = false, isDone = false;
    std::shared_ptr<const LoadedFile> loaded;
    std::string fault;
};

bool UnpackPicture(SDL_RWops* file, LoadedFile& loaded) {
    std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> picture(IMG_Load_RW(file, 1), SDL_FreeSurface);
    if (picture && picture->format->format != SDL_PIXELFORMAT_RGBA32)
        picture.reset(SDL_ConvertSurfaceFormat(picture.get(), SDL_PIXELFORMAT_RGBA32, 0));
    if (!picture) return false;
    loaded.w = picture->w, loaded.h = picture->h;
    const size_t row = static_cast<size_t>(loaded.w) * 4;
    loaded.bytes.resize(row * static_cast<size_t>(loaded.h));
    // Copied row by row, since a surface may pad its rows: at a width of 3 a row here has 12
    // bytes, but `pitch` may be larger.
    for (int y = 0; y < loaded.h; ++y)
        std::memcpy(&loaded.bytes[static_cast<size_t>(y) * row],
                    static_cast<const char*>(picture->pixels) + y * picture->pitch, row);
    return true;
}

bool UnpackSound(SDL_RWops* file, LoadedFile& loaded) {
    Mix_Chunk* chunk = Mix_LoadWAV_RW(file, 1);
    if (!chunk) return false;
    const auto* both = reinterpret_cast<const int16_t*>(chunk->abuf);
    const size_t count = chunk->alen / sizeof(int16_t) / 2;
    // Left and right samples take turns. The first pair that differs makes the sound stereo;
    // otherwise one channel is enough: the pairs (5, 5) and (7, 7) take 4 bytes instead of 8.
    for (size_t i = 0; i < count && !loaded.isStereo; ++i) loaded.isStereo = both[2 * i] != both[2 * i + 1];
    loaded.bytes.resize(count * sizeof(int16_t) * (loaded.isStereo ? 2 : 1));
    auto* samples = reinterpret_cast<int16_t*>(loaded.bytes.data());
    if (loaded.isStereo)
        std::copy_n(both, 2 * count, samples);
    else
        for (size_t i = 0; i < count; ++i) samples[i] = both[2 * i];
    Mix_FreeChunk(chunk);
    return true;
}

bool ReadBytes(SDL_RWops* file, LoadedFile& loaded) {
    const Sint64 size = SDL_RWsize(file);
    // A negative size means that SDL cannot tell it, which counts as a failure; an empty file does
    // not.
    if (size >= 0) loaded.bytes.resize(static_cast<size_t>(size));
    const bool isWhole = size >= 0 && SDL_RWread(file, loaded.bytes.data(), 1, loaded.bytes.size()) ==
                                          static_cast<size_t>(size);
    SDL_RWclose(file);
    return isWhole;
}

void FreeBesideGame(const LoadedFile* loaded);

// Must run without the reader's mutex: after a failure `loaded` is freed on return, and its
// deleter takes that mutex. SDL keeps error texts per thread, so the text is copied here.
void Read(Order& order) {
    const std::shared_ptr<LoadedFile> loaded(new LoadedFile, FreeBesideGame);
    SDL_RWops* file = SDL_RWFromFile(order.path.c_str(), "rb");
    const bool isRead = file && (order.kind == BackgroundLoading::Kind::Picture ? UnpackPicture(file, *loaded)
                                 : order.kind == BackgroundLoading::Kind::Sound ? UnpackSound(file, *loaded)
                                                                                : ReadBytes(file, *loaded));
    if (isRead)
        order.loaded = loaded;
    else
        order.fault = order.path + ": cannot be read: " + SDL_GetError();
}

// Reads beside the game, one file after the other.
class Reader {
  public:
    ~Reader() { Close(); }

    void Ask(const std::string& path, BackgroundLoading::Kind kind, Priority priority,
             BackgroundLoading::Receiver receiver) {
        {
            std::lock_guard lock(mutex);
            // A second request for the same path and kind joins the order, even one already being
            // read, and can only raise its priority.
            auto same = std::find_if(orders.begin(), orders.end(), [&](const auto& order) {
                return order->path == path && order->kind == kind;
            });
            if (same == orders.end())
                same = orders.insert(orders.end(), std::make_unique<Order>(Order{path, kind, priority}));
            (*same)->priority = std::max((*same)->priority, priority);
            (*same)->receivers.push_back(std::move(receiver));
            if (!thread.joinable()) thread = std::thread(&Reader::Run, this);
        }
        changed.notify_all();
    }

    void DeliverLoaded() {
        std::vector<std::unique_ptr<Order>> come;
        {
            std::lock_guard lock(mutex);
            // Stable, so files arrive in the order in which they were first asked for. The
            // receivers run after the lock is released, because they may call Ask, which takes it.
            const auto waiting = std::stable_partition(orders.begin(), orders.end(),
                                                       [](const auto& order) { return order->isDone; });
            come.assign(std::make_move_iterator(orders.begin()), std::make_move_iterator(waiting));
            orders.erase(orders.begin(), waiting);
        }
        for (const auto& order : come) {
            // Of a sound its player tells, if somebody wants to hear it.
            if (!order->fault.empty() && order->kind != BackgroundLoading::Kind::Sound)
                Log::Error(order->fault);
            for (const BackgroundLoading::Receiver& receiver : order->receivers) receiver(order->loaded);
        }
    }

    int CountLoading(Priority least) {
        // An order that is read but not yet delivered still counts.
        std::lock_guard lock(mutex);
        return static_cast<int>(std::count_if(orders.begin(), orders.end(),
                                              [&](const auto& order) { return order->priority >= least; }));
    }

    void WaitForAll() {
        // A receiver may ask for more.
        while (CountLoading(Priority::Later) > 0) {
            {
                std::unique_lock lock(mutex);
                changed.wait(lock, [this] {
                    return std::any_of(orders.begin(), orders.end(),
                                       [](auto& order) { return order->isDone; });
                });
            }
            DeliverLoaded();
        }
    }

    // To give back the room of a large picture takes longer than to draw a frame: that is done beside the
    // game, too.
    void Discard(const LoadedFile* loaded) {
        // Declared before the lock, so that on the early return the memory is freed after
        // unlocking.
        std::unique_ptr<const LoadedFile> last(loaded);
        std::lock_guard lock(mutex);
        if (isClosing || !thread.joinable()) return;
        used.push_back(std::move(last));
        changed.notify_all();
    }

    void Close() {
        {
            std::lock_guard lock(mutex);
            isClosing = true;
        }
        changed.notify_all();
        // Waits for a read under way to end. The lists are then cleared without the lock, since
        // freeing an order's file calls Discard, which takes it and, with `isClosing` still set,
        // frees at once.
        if (thread.joinable()) thread.join();
        orders.clear();
        used.clear();
        // Lets a later Ask start a new thread.
        isClosing = false;
    }

  private:
    void Run() {
        std::unique_lock lock(mutex);
        while (!isClosing) {
            if (!used.empty()) {
                // Taken out under the lock but freed without it, so that Ask and Discard need not
                // wait meanwhile.
                std::vector<std::unique_ptr<const LoadedFile>> gone = std::exchange(used, {});
                lock.unlock();
                gone.clear();
                lock.lock();
                continue;
            }
            Order* next = nullptr;
            // Among equals the earliest request wins: priorities 1, 2, 2 are read as second,
            // third, first.
            for (const auto& order : orders)
                if (!order->isBegun && (!next || order->priority > next->priority)) next = order.get();
            if (!next) {
                changed.wait(lock);
                continue;
            }
            // `next` stays valid while unlocked: the list holds pointers, and DeliverLoaded
            // removes only orders that are done.
            next->isBegun = true;
            lock.unlock();
            ::Read(*next);
            lock.lock();
            next->isDone = true;
            changed.notify_all();
        }
        lock.unlock();
        SDL_TLSCleanup();  // what SDL keeps of this thread's errors
    }

    std::mutex mutex;
    std::condition_variable changed;
    std::vector<std::unique_ptr<Order>> orders;  // in the order in which they were first asked for
    std::vector<std::unique_ptr<const LoadedFile>> used;
    std::thread thread;
    bool isClosing = false;
};
Reader reader;

void FreeBesideGame(const LoadedFile* loaded) { reader.Discard(loaded); }

}  // namespace

void BackgroundLoading::Load(const std::string& path, Kind kind, Priority priority, Receiver receiver) {
    reader.Ask(path, kind, priority, std::move(receiver));
}
void BackgroundLoading::DeliverLoaded() { reader.DeliverLoaded(); }
int BackgroundLoading::CountLoading(Priority least) { return reader.CountLoading(least); }
void BackgroundLoading::WaitForAll() { reader.WaitForAll(); }
void BackgroundLoading::Close() { reader.Close(); }
