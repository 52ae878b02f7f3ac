// A browser tells little of the phone that it runs on.
#include "engine/core/machine.h"

#include <emscripten.h>

#include <algorithm>
#include <cstdlib>

// clang-format off
EM_JS(char*, LanguageOfBrowser, (), { return allocateUTF8(navigator.language || ""); });
// allocateUTF8 puts the words into the program's own heap, and whoever calls this must free them;
// Taken() does so.
EM_JS(char*, KindOfPhone, (), {
    const kind = /iPhone|iPad|Android/.exec(navigator.userAgent || "");
    return allocateUTF8(kind ? kind[0] : "Browser");
});
// The browser counts in gigabytes and this answers in megabytes, so 0.5 becomes 512. Where the
// browser says nothing, the answer is 0, and Memory() puts its usual value in place of that.
EM_JS(int, MemoryOfBrowser, (), { return (navigator.deviceMemory || 0) * 1024; });
EM_JS(void, VibratePhone, (), { if (navigator.vibrate) navigator.vibrate(300); });
// Only a page with a secure address has a clipboard of its own.
EM_JS(bool, CopyToClipboard, (const char* words), {
    const text = UTF8ToString(words);
    if (navigator.clipboard) return navigator.clipboard.writeText(text), true;
    const field = document.body.appendChild(document.createElement("textarea"));
    field.value = text;
    field.select();
    const isCopied = document.execCommand("copy");
    field.remove();
    return isCopied;
});
EM_JS(void, TellPageLanguage, (const char* code), {
    if (Module.setLanguage) Module.setLanguage(UTF8ToString(code));
});
EM_JS(void, TellPageOpened, (), { if (Module.ready) Module.ready(); });
EM_JS(void, OpenPageAgain, (), { Module.openAgain(); });
// clang-format on

static std::string Taken(char* text) {
    // The copy has to come before the free, and the text must be one that the page allocated for
    // us.
    std::string copy = text;
    std::free(text);
    return copy;
}

std::string Machine::Name() { return Model(); }
std::string Machine::Model() { return Taken(KindOfPhone()); }

std::string Machine::Language() {
    const std::string all = Taken(LanguageOfBrowser());
    // "en-US" becomes "en". Without a hyphen find() gives npos, and substr() then keeps the whole.
    const std::string language = all.substr(0, all.find('-'));
    // Only Chinese with something after the hyphen goes on to the choice of script; a bare "zh" is
    // returned as it is.
    if (language != "zh" || language == all) return language;
    const char* const traditional[] = {"Hant", "TW", "HK", "MO"};
    // One matching part is enough: "zh-TW" gives "zh-Hant", while "zh-CN" matches none and gives
    // "zh-Hans".
    const bool isTraditional = std::any_of(std::begin(traditional), std::end(traditional),
                                           [&](const char* part) { return all.find(part) != all.npos; });
    return isTraditional ? "zh-Hant" : "zh-Hans";
}

// Some browsers do not say it, among them those of all iPhones; whoever runs the game there has so much.
int Machine::Memory() {
    constexpr int kUsual = 4096;
    const int told = MemoryOfBrowser();
    return told > 0 ? told : kUsual;
}

void Machine::Vibrate() { VibratePhone(); }
std::string Machine::CopyText(const std::string& text) {
    return CopyToClipboard(text.c_str()) ? "" : "the browser does not allow it";
}

// A string_view need not end with a zero, which UTF8ToString looks for, hence the string that
// lives until the call is over.
void Machine::SetLanguage(std::string_view code) { TellPageLanguage(std::string(code).c_str()); }
double Machine::SecondsWaited() { return emscripten_get_now() / 1000; }
void Machine::NotifyOpened() { TellPageOpened(); }
bool Machine::ReloadLatestVersion() { return OpenPageAgain(), true; }
