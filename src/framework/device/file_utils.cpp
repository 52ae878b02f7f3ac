/*
 * Reads, writes, lists and removes files, and keeps downloaded packages on disk. The Safe
 * functions run their work through Guarded, which turns an exception into a log line and a
 * fallback value; listing and folder making let exceptions through. Writes and copies end in
 * Replace, which swaps in a finished file. The package functions look for a stored file first,
 * then download, then store what came, and both name that file through BundleFile.
 */
#include "framework/device/file_utils.h"

#include <fnmatch.h>

#include <filesystem>
#include <fstream>

#include "engine/core/app.h"
#include "engine/core/format.h"
#include "engine/core/log.h"
#include "engine/core/strings.h"
#include "platform/cloud.h"

namespace fs = std::filesystem;

namespace {

// Runs it; a failure goes to the log and gives `otherwise`.
template <class F, class T>
T Guarded(const char* message, std::initializer_list<FormatValue> paths, T otherwise, F run) {
    // The reason is added after the paths, so its place in the message is the number of paths: {1}
    // after one path, {2} after two.
    try {
        return run();
    } catch (const std::exception& e) {
        std::vector<FormatValue> values(paths);
        const std::string reason = e.what();
        values.push_back(reason);
        Log::Error(*TryFormat(message, values));
        return otherwise;
    }
}

// Writes beside the target and renames at the end, so a failed write never leaves half a file
// under the real name. It throws on failure; callers run it inside Guarded.
void Replace(const std::string& path, std::string_view bytes) {
    FileUtils::MakeFolderOfFile(path);
    const std::string fresh = path + ".new";
    std::ofstream file(fresh, std::ios::binary);
    file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    // Closing flushes what is still buffered, so the check must come after it. A file that could
    // not be opened is caught there as well.
    file.close();
    if (!file) throw std::runtime_error("it cannot be written");
    fs::rename(fresh, path);
}

// None means an empty path or no such file, which is not logged; a file that exists but cannot be
// read throws. An empty file gives an empty string, not none.
std::optional<std::string> ReadAll(const std::string& path) {
    if (path.empty() || !fs::exists(path)) return std::nullopt;
    std::ifstream file(path, std::ios::binary);
    std::string bytes(fs::file_size(path), '\0');
    if (!file.read(bytes.data(), static_cast<std::streamsize>(bytes.size())))
        throw std::runtime_error("it cannot be read");
    return bytes;
}

// `equivalent` throws when a file is missing, so `b` is checked first; callers have already
// checked `a`.
bool IsSameFile(const std::string& a, const std::string& b) { return fs::exists(b) && fs::equivalent(a, b); }

template <class F>
FileUtils::Paths Collect(const std::string& path, F fits) {
    FileUtils::Paths found;
    for (const auto& entry : fs::recursive_directory_iterator(path))
        if (fits(entry)) found.push_back(entry.path().string());
    // The iterator promises no order; sorting makes the result the same on every run.
    std::sort(found.begin(), found.end());
    return found;
}

}  // namespace

std::string FileUtils::ToSlashes(std::string path) { return ReplaceAll(std::move(path), "\\", "/"); }
std::string FileUtils::FormatToSysFilePath(std::string path) {
    return ReplaceAll(std::move(path), "/", "\\");
}
std::string FileUtils::GetFileExtension(std::string_view path) {
    // find_last_of gives npos without a folder, and adding 1 wraps it to 0.
    const size_t name = path.find_last_of("/\\") + 1;  // 0 without a folder
    const size_t dot = path.rfind('.');
    // A dot before the name belongs to a folder: "v1.2/map" has no extension, while "shots/A.PNG"
    // gives ".png".
    return Lowercase(dot == path.npos || dot < name ? "" : path.substr(dot));
}

std::optional<FileUtils::Paths> FileUtils::GetSpecificFilesInFolder(const std::string& path,
                                                                    const Paths& extensions, bool exclude) {
    if (path.empty()) return std::nullopt;
    return Collect(path, [&](const fs::directory_entry& entry) {
        // The found extension is lower case with its dot, so the list must be written that way:
        // ".png", not "PNG".
        const bool isListed =
            std::count(extensions.begin(), extensions.end(), GetFileExtension(entry.path().string())) > 0;
        // With {".png"}, `exclude` false keeps the pictures and true keeps the rest. An empty list
        // keeps every regular file, whatever `exclude` says.
        return entry.is_regular_file() && (extensions.empty() || isListed != exclude);
    });
}
std::optional<FileUtils::Paths> FileUtils::GetSpecificFilesInFolder(const std::string& path,
                                                                    const std::string& pattern) {
    if (path.empty()) return std::nullopt;
    return Collect(path, [&](const fs::directory_entry& entry) {
        // "*.*" stands for every file here; fnmatch alone would demand a dot and drop a name such
        // as "README".
        return entry.is_regular_file() &&
               (pattern == "*.*" || fnmatch(pattern.c_str(), entry.path().filename().c_str(), 0) == 0);
    });
}
FileUtils::Paths FileUtils::GetAllFilesInFolder(const std::string& path) {
    return Collect(path, [](const fs::directory_entry& entry) { return entry.is_regular_file(); });
}
FileUtils::Paths FileUtils::GetAllDirsInFolder(const std::string& path) {
    return Collect(path, [](const fs::directory_entry& entry) { return entry.is_directory(); });
}

void FileUtils::MakeFolderOfFile(const std::string& filePath) {
    MakeFolder(fs::path(filePath).parent_path().string());
}
void FileUtils::MakeFolder(const std::string& folderPath) {
    // A bare file name has an empty parent path, and there is no folder to make for it. Folders
    // that already exist are no error.
    if (!folderPath.empty()) fs::create_directories(folderPath);
}

static bool Write(const char* message, const std::string& path, std::string_view bytes) {
    if (path.empty()) return false;
    return Guarded(message, {path}, false, [&] { return Replace(path, bytes), true; });
}
bool FileUtils::SafeWriteAllBytes(const std::string& path, std::string_view bytes) {
    return Write("SafeWriteAllBytes failed! path = {0} with err = {1}", path, bytes);
}
bool FileUtils::SafeWriteAllLines(const std::string& path, const std::vector<std::string>& lines) {
    std::string text;
    // The last line gets its end too: {"a", "b"} becomes "a\nb\n", and SafeReadAllLines drops the
    // empty piece this leaves.
    for (const std::string& line : lines) text += line + "\n";
    return Write("SafeWriteAllLines failed! path = {0} with err = {1}", path, text);
}
bool FileUtils::SafeWriteAllText(const std::string& path, std::string_view text) {
    return Write("SafeWriteAllText failed! path = {0} with err = {1}", path, text);
}

static std::optional<std::string> Read(const char* message, const std::string& path) {
    return Guarded(message, {path}, std::optional<std::string>(), [&] { return ReadAll(path); });
}
std::optional<std::string> FileUtils::SafeReadAllBytes(const std::string& path) {
    return Read("SafeReadAllBytes failed! path = {0} with err = {1}", path);
}
std::optional<std::vector<std::string>> FileUtils::SafeReadAllLines(const std::string& path) {
    std::optional<std::string> text = Read("SafeReadAllLines failed! path = {0} with err = {1}", path);
    if (!text) return std::nullopt;
    std::vector<std::string> lines;
    // Accepts both kinds of line end: "a\r\nb\n" splits into "a\r", "b" and "", and ends as "a"
    // and "b".
    for (std::string_view line : Split(*text, '\n'))
        lines.emplace_back(line.ends_with('\r') ? line.substr(0, line.size() - 1) : line);
    if (lines.back().empty()) lines.pop_back();  // behind the last line's end
    return lines;
}
std::optional<std::string> FileUtils::SafeReadAllText(const std::string& path) {
    return Read("SafeReadAllText failed! path = {0} with err = {1}", path);
}

void FileUtils::DeleteDirectory(const std::string& path) { fs::remove_all(path); }
bool FileUtils::SafeClearDir(const std::string& path) {
    if (path.empty()) return true;
    // The folder is removed and made anew, so it exists afterwards even if it did not before.
    return Guarded("SafeClearDir failed! path = {0} with err = {1}", {path}, false,
                   [&] { return DeleteDirectory(path), fs::create_directories(path), true; });
}
bool FileUtils::SafeDeleteDir(const std::string& path) {
    if (path.empty()) return true;
    return Guarded("SafeDeleteDir failed! path = {0} with err: {1}", {path}, false,
                   [&] { return DeleteDirectory(path), true; });
}
bool FileUtils::SafeDeleteFile(const std::string& path) {
    if (path.empty()) return true;
    return Guarded("SafeDeleteFile failed! path = {0} with err: {1}", {path}, false, [&] {
        // fs::remove would also delete an empty folder, so folders are refused first. A file that
        // is already gone counts as success.
        if (fs::is_directory(path)) throw std::runtime_error("it is a folder");
        return fs::remove(path), true;
    });
}
bool FileUtils::SafeRenameFile(const std::string& from, const std::string& to) {
    if (from.empty()) return false;
    return Guarded("SafeRenameFile failed! path = {0} with err: {1}", {from}, false, [&] {
        // A missing source, or two names for the same file, changes nothing and still answers
        // true.
        if (fs::exists(from) && !IsSameFile(from, to)) fs::rename(from, to);
        return true;
    });
}
bool FileUtils::SafeCopyFile(const std::string& from, const std::string& to) {
    return Guarded("SafeCopyFile failed! formFile = {0}, toFile = {1}, with err = {2}", {from, to}, false,
                   [&] {
                       // Unlike a rename, a copy without a source answers false, though without a
                       // log line.
                       if (from.empty() || !fs::exists(from)) return false;
                       // Copying through Replace also makes the target's folder. Should the source
                       // vanish after the check, value() throws and Guarded reports it.
                       if (!IsSameFile(from, to)) Replace(to, ReadAll(from).value());
                       return true;
                   });
}

Routine FileUtils::IDownloadFile(std::string address, Tell success, Tell error) {
    // Shared with the callback, so the answer has a place to go even if this routine has ended by
    // then.
    auto result = std::make_shared<std::optional<Downloads::Result>>();
    Callback<const Downloads::Result&> heard(nullptr, "download", [result](const auto& r) { *result = r; });
    Downloads::Instance().Get(address, heard);
    while (!*result) co_await NextFrame();
    std::string fault = (*result)->error;
    if ((*result)->isDone) {
        try {
            success((*result)->bytes);
            co_return;
        } catch (const std::exception& e) {
            // An exception from `success` is told to `error` like a failed download.
            fault = e.what();
        }
    }
    if (error) error(fault);
}

// Empty, and so no file, in a run that keeps nothing.
static std::string BundleFile(const std::string& address, const std::string& version) {
    // Without a data folder the empty name makes reading give none and writing do nothing, so each
    // call downloads again.
    if (App::dataFolder.empty()) return "";
    // The version is part of the hash, so a new version gets a new file. The line break keeps "a"
    // with "bc" apart from "ab" with "c".
    return App::dataFolder + "/bundles/" + std::to_string(std::hash<std::string>()(address + "\n" + version));
}

Routine FileUtils::IDownAssetBundle(int index, std::string address, std::string version,
                                    std::function<void(int)> success, Tell failure) {
    const std::string file = BundleFile(address, version);
    std::optional<std::string> bundle = SafeReadAllBytes(file);
    if (!bundle) {
        // The lambda may refer to the local `bundle` because this routine waits for the download
        // before going on.
        Routine download = IDownloadFile(
            address, [&](const std::string& bytes) { bundle = bytes; }, nullptr);
        co_await download;
        if (!bundle) co_return failure("Download Error: " + address);
        // The result is not checked: if storing fails, the package is merely downloaded again next
        // time.
        SafeWriteAllBytes(file, *bundle);
    }
    try {
        // Only the index is passed on; the bytes can be had from LoadAssetBundle with the same
        // address and version.
        success(index);
    } catch (const std::exception& e) {
        failure(e.what());
    }
}

std::optional<std::string> FileUtils::LoadAssetBundle(const std::string& address,
                                                      const std::string& version) {
    const std::string file = BundleFile(address, version);
    std::optional<std::string> bundle = SafeReadAllBytes(file);
    // The assignment runs only when no stored file was found, so a package read from disk is not
    // written back.
    if (!bundle && (bundle = LoadAssetBundle2(address))) SafeWriteAllBytes(file, *bundle);
    return bundle;
}

std::optional<std::string> FileUtils::LoadAssetBundle2(const std::string& address) {
    Downloads::Result result = Downloads::Instance().GetNow(address);
    if (result.isDone) return std::move(result.bytes);
    Log::Error("Load asset bundle " + address + " failed: " + result.error);
    return std::nullopt;
}
