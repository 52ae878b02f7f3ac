// Files on the device, for pictures of the screen and for tools. What is called Safe never throws: it says in
// the log what went wrong, and answers false or none.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/routine.h"

struct FileUtils {
    using Paths = std::vector<std::string>;

    static std::string GetFileExtension(std::string_view path);  // ".png"; empty when there is none

    // All files below a folder; of these extensions only, or all but these. None for an empty path.
    static std::optional<Paths> GetSpecificFilesInFolder(const std::string& path, const Paths& extensions,
                                                         bool exclude = false);
    // Those whose name fits: "map_*.csv".
    static std::optional<Paths> GetSpecificFilesInFolder(const std::string& path, const std::string& pattern);
    static Paths GetAllDirsInFolder(const std::string& path);

    static void MakeFolderOfFile(const std::string& filePath);
    static void MakeFolder(const std::string& folderPath);

    // These write the whole file or leave the old one.
    static bool SafeWriteAllBytes(const std::string& path, std::string_view bytes);
    static bool SafeWriteAllLines(const std::string& path, const std::vector<std::string>& lines);
    static bool SafeWriteAllText(const std::string& path, std::string_view text);
    static std::optional<std::string> SafeReadAllBytes(const std::string& path);
    static std::optional<std::vector<std::string>> SafeReadAllLines(const std::string& path);
    static std::optional<std::string> SafeReadAllText(const std::string& path);

    static void DeleteDirectory(const std::string& path);
    static bool SafeClearDir(const std::string& path);
    static bool SafeDeleteDir(const std::string& path);
    static bool SafeDeleteFile(const std::string& path);
    // Over whatever stands there.
    static bool SafeRenameFile(const std::string& from, const std::string& to);
    static bool SafeCopyFile(const std::string& from, const std::string& to);

    // Tells the file's bytes, or why there are none.
    using Tell = std::function<void(const std::string&)>;
    static Routine IDownloadFile(std::string address, Tell success, Tell error);
    // Packages of content, as their bytes. One with a version stays on the device and is fetched only once.
    static Routine IDownAssetBundle(int index, std::string address, std::string version,
                                    std::function<void(int)> success, Tell failure);
    // These two hold the game until the package is there; none, with a line in the log, when it does not
    // come.
    static std::optional<std::string> LoadAssetBundle(const std::string& address, const std::string& version);
    static std::optional<std::string> LoadAssetBundle2(const std::string& address);

    // ---- nobody calls these at present ----
    static std::string ToSlashes(std::string path);            // with slashes
    static std::string FormatToSysFilePath(std::string path);  // with backslashes
    static Paths GetAllFilesInFolder(const std::string& path);
};
