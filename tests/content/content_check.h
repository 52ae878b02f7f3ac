// Checks of the files in content/. Each tells all faults at once, with file and line:
//
//     CONTENT_CHECK(Shops) { ReadShops(faults); }
#pragma once
#include <gtest/gtest.h>

#include <string>
#include <vector>

// The files of a folder of content/ and of those in it, by their paths below content/.
std::vector<std::string> ContentFiles(const std::string& folder, std::string_view ending);
void TellFaults(void (*check)(std::vector<std::string>& faults));

#define CONTENT_CHECK(Name)                             \
    static void Check##Name(std::vector<std::string>&); \
    TEST(Content, Name) { TellFaults(&Check##Name); }   \
    static void Check##Name(std::vector<std::string>& faults)
