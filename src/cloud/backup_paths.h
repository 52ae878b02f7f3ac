// Where a player's games lie in the cloud's database.
#pragma once
#include <string>

inline std::string BackupPath(const std::string& id) { return "/users-backup/" + id; }
// What was replaced and lives on nowhere else: packed, one behind the other, the latest first.
inline std::string KeptBackupPath(const std::string& id) { return "/users-backup-kept/" + id; }
