/*
 * Keeps small JSON files in the data folder, writing each new text beside the old file and
 * renaming it only when complete, so that a failed write leaves the old one whole.
 */
#include "platform/local/device_file.h"

#include <filesystem>
#include <fstream>

#include "engine/core/app.h"
#include "engine/core/log.h"
#include "engine/storage/disk_state.h"
#include "engine/storage/storage_medium.h"

Json DeviceFile::Read(const std::string& file, const std::function<bool(const Json&)>& isValid) {
    const std::string name = App::dataFolder + "/" + file;
    std::error_code error;
    if (App::dataFolder.empty() || !std::filesystem::is_regular_file(name, error)) return Json::object();
    // Broken text gives a discarded value here and no exception, so isValid has to turn that down.
    Json state = Json::parse(std::ifstream(name), nullptr, false);
    if (isValid(state)) return state;
    DiskState::MoveAside(name);
    return Json::object();
}

bool DeviceFile::Write(const std::string& file, const Json& state) {
    if (App::dataFolder.empty()) return true;
    const std::string name = App::dataFolder + "/" + file, fresh = name + ".new";
    std::error_code error;
    std::ofstream stream(fresh);
    // Narrowed before the text goes in, so that others cannot open the file once it has content.
    std::filesystem::permissions(
        fresh, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write, error);
    stream << state.dump(1, ' ', false, Json::error_handler_t::replace);
    stream.close();
    if (stream && !error) std::filesystem::rename(fresh, name, error);
    if (stream && !error) return StorageMedium::Flush(), true;
    Log::Error(name + " cannot be written");
    return false;
}
