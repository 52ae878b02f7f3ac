#include "platform/shared/page_address.h"

#include <algorithm>

#include "engine/core/strings.h"

static std::string UsualPort(bool isSecure) { return isSecure ? "443" : "80"; }

std::optional<PageAddress> PageAddress::Of(std::string_view text) {
    PageAddress page;
    page.isSecure = text.starts_with("https://");
    const auto isPlain = [](char c) { return c > ' ' && c <= '~'; };
    if (!std::all_of(text.begin(), text.end(), isPlain) || !(page.isSecure || text.starts_with("http://")))
        return std::nullopt;
    text.remove_prefix(text.find("//") + 2);
    text = text.substr(0, text.find_first_of("?#"));

    std::string_view place = text.substr(0, text.find('/'));
    page.world = text.substr(place.size());
    if (page.world.ends_with('/')) page.world.pop_back();
    page.world += kWorld;

    // An address of the sixth version has colons itself, and stands in brackets.
    const bool isNumber = place.starts_with('[');
    const size_t end = place.find(isNumber ? ']' : ':');
    // isNumber counts as 0 or 1 and steps over the brackets: in [::1]:8080 the end is 4, so the
    // host is ::1 and :8080 is left for the port.
    page.host = Lowercase(place.substr(isNumber, end - isNumber));
    constexpr std::string_view kNumbers = "0123456789abcdef.:",
                               kNames = "0123456789abcdefghijklmnopqrstuvwxyz.-_";
    if (page.host.empty() || page.host.find_first_not_of(isNumber ? kNumbers : kNames) != page.host.npos)
        return std::nullopt;

    place = end == place.npos ? "" : place.substr(end + isNumber);
    int port = 0;
    if (!place.empty() &&
        (place[0] != ':' || !ParseNumber(place.substr(1), port) || port < 1 || port > 65535))
        return std::nullopt;
    page.port = port ? std::to_string(port) : UsualPort(page.isSecure);
    return page;
}

std::string PageAddress::Name() const {
    const std::string name = host.find(':') == host.npos ? host : "[" + host + "]";
    return port == UsualPort(isSecure) ? name : name + ":" + port;
}
