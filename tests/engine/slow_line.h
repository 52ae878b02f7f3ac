// As on a slow line: what is asked for from now on comes when this ends.
#pragma once
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/core/background_loading.h"

class SlowLine {
  public:
    SlowLine() {
        std::filesystem::remove(pipe);
        mkfifo(pipe.c_str(), 0600);
        // Files come one after the other, and this one when something is written into it.
        BackgroundLoading::Load(pipe, BackgroundLoading::Kind::Bytes, BackgroundLoading::Priority::Now,
                                [](auto) {});
    }
    ~SlowLine() {
        std::ofstream(pipe).close();
        BackgroundLoading::WaitForAll();
        std::filesystem::remove(pipe);
    }

  private:
    const std::string pipe =
        std::filesystem::temp_directory_path() / ("slow_line" + std::to_string(getpid()));
};
