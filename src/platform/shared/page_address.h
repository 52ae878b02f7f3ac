// The address of a page whose server keeps a world, as a browser understands it: https://dinner.example.org
#pragma once
#include <optional>
#include <string>
#include <string_view>

struct PageAddress {
    static constexpr std::string_view kWorld = "/world";  // where a page's server answers for it
    static std::optional<PageAddress> Of(std::string_view text);
    // "dinner.example.org", "10.0.0.1:8080": a browser keeps a record for each.
    std::string Name() const;

    bool isSecure = false;
    std::string host, port;
    std::string world;  // its path on the server
};
