/*
 * Keeps the game's texts in memory and finds them by key. Find reads the files on first use and
 * looks in the translation before the English texts; the public methods pass the found text
 * through TextValue::Fill and, where values are handed in, through Wording::Fill. The name methods
 * build a key from numbers and go the same way. SetLanguage empties the translation and
 * ClearCachedLocalize both maps, so that the next lookup reads again.
 */
#include "data/text/localize_utils.h"

#include <algorithm>
#include <unordered_map>

#include "data/item_type.h"
#include "data/names/loc_keys.h"
#include "data/player_view.h"
#include "data/records/special_item.h"
#include "data/text/text_value.h"
#include "data/text/wording.h"
#include "engine/core/content.h"
#include "engine/core/log.h"
#include "engine/core/machine.h"
#include "engine/core/strings.h"
#include "engine/draw/text.h"

namespace {

// With is_transparent here and equal_to<> in the map, find takes a string_view as it is. Without
// them such a call would not compile, since a string_view does not turn into a std::string by
// itself.
struct KeyHash : std::hash<std::string_view> {
    using is_transparent = void;
};
using Texts = std::unordered_map<std::string, std::string, KeyHash, std::equal_to<>>;

void Read(Texts& texts, LanguageType language) {
    if (!texts.empty()) return;
    // Without this entry a missing file would be looked for, and for English reported, again at
    // each lookup.
    texts.emplace("", "");  // read, also when there is nothing to read
    std::string path = "texts/" + ToText(language) + ".txt";
    auto file = Content::Read(path);
    if (!file) {
        if (language == LanguageType::en) Log::Error(path + " is missing: the game has no texts");
        return;
    }
    const std::vector<std::string_view> lines = Split(*file, '\n');
    texts.reserve(lines.size());
    for (std::string_view line : lines) {
        // The first separator splits the line, so a text may contain one itself: "a = b = c" gives
        // the key "a" and the text "b = c".
        size_t equals = line.find(" = ");
        if (line.starts_with('#') || equals == std::string_view::npos) continue;
        // The last of several lines with one key wins. An entry takes one line of the file, so a
        // break inside its text is written as a backslash and an n.
        texts[std::string(Trim(line.substr(0, equals)))] =
            ReplaceAll(std::string(Trim(line.substr(equals + 3))), "\\n", "\n");
    }
}

LanguageType current = LanguageType::en;
Texts english, translation;

// A translation lies over the English texts, so that what it lacks is still readable.
const std::string* FindAny(std::string_view key) {
    // The pointer leads into one of the maps and is good until that map is cleared.
    for (const Texts* texts : {&translation, &english})
        if (const auto text = texts->find(key); text != texts->end()) return &text->second;
    return nullptr;
}

// Members are never shown a video: "KEY_member" says it without one.
const std::string* Find(std::string_view key) {
    Read(english, LanguageType::en);
    if (current != LanguageType::en) Read(translation, current);
    // The member key is tried in both maps before the plain key, so an English member text comes
    // before a translated plain one.
    const std::string* text =
        PlayerView::Current().HasMembership() ? FindAny(std::string(key) + "_member") : nullptr;
    return text ? text : FindAny(key);
}

std::string Key(std::string_view area, int id) { return std::string(area) + std::to_string(id); }
std::string Key(std::string_view area, int id, int part) {
    return Key(area, id) + "_" + std::to_string(part);
}

}  // namespace

void LocalizeUtils::SetLanguage(LanguageType language) {
    if (language == current) return;
    current = language;
    // Read leaves a filled map alone, so the old texts must go for the new language to be read.
    // The English ones stay.
    translation.clear();
    Fonts::SetLanguage(ToText(language));
    Machine::SetLanguage(ToText(language));
}
void LocalizeUtils::ClearCachedLocalize() { english.clear(), translation.clear(); }
LanguageType LocalizeUtils::Language() { return current; }

std::string LocalizeUtils::GetText(std::string_view key) {
    const std::string* text = Find(key);
    // A missing text gives an empty string without a message, unlike in GetFormattedText.
    return text ? TextValue::Fill(*text) : "";
}

std::string LocalizeUtils::GetFormattedText(std::string_view key, std::span<const FormatValue> args) {
    const std::string* found = Find(key);
    // No text and too few values both end as nullopt here; the pointer tells them apart in the
    // message.
    auto text = found ? Wording::Fill(TextValue::Fill(*found), args) : std::nullopt;
    if (text) return *text;
    Log::Error("Key: " + std::string(key) + ", Language: " + ToText(current) +
               ", Exception: " + (found ? "the text has places for more values" : "there is no such text"));
    return "";
}

std::string LocalizeUtils::GetNamedText(std::string_view key,
                                        const std::function<std::string(std::string_view)>& tell) {
    // Places with names become numbered ones, because the values are handed to Wording::Fill as a
    // list. "{hero} beat {enemy}, {hero} won" turns into "{0} beat {1}, {0} won", and the value
    // for hero is asked for once.
    const std::string* found = Find(key);
    std::string text = found ? *found : "";
    std::vector<std::string> names, told;
    for (size_t brace = text.find('{'); brace != text.npos; brace = text.find('{', brace + 1)) {
        // A name ends at a bar or a closing brace, and what follows a bar stays as it is. min
        // covers a brace that is not closed, where find_first_of answers npos.
        const size_t length = std::min(text.find_first_of("|}", brace), text.size()) - brace - 1;
        const std::string name = text.substr(brace + 1, length);
        auto place = std::ranges::find(names, name);
        if (place == names.end()) {
            std::string value = tell(name);
            // The text stays unchanged here and the search goes on just behind the opening brace,
            // so places nested inside are still found.
            if (value.empty()) continue;  // a rule's own
            told.push_back(std::move(value));
            // Both lists grow together, so the position of a name is also the number of its value.
            // The iterator that insert returns is needed because growing may make the old one
            // invalid.
            place = names.insert(place, name);
        }
        text.replace(brace + 1, length, std::to_string(place - names.begin()));
    }
    const std::vector<FormatValue> values(told.begin(), told.end());
    if (auto filled = Wording::Fill(TextValue::Fill(std::move(text)), values)) return *filled;
    Log::Error("Key: " + std::string(key) + ", Language: " + ToText(current) +
               ", Exception: the text has places that nothing fills");
    return "";
}

std::string LocalizeUtils::Translate(std::string_view keyOrText) {
    // What is not a key is taken for the text itself and goes through the same filling.
    const std::string* text = Find(keyOrText);
    return TextValue::Fill(text ? *text : std::string(keyOrText));
}

std::string LocalizeUtils::GetHeroName(int id) { return GetText(Key(LocalizeKey::HERO_NAME, id)); }
std::string LocalizeUtils::GetHeroSkinName(int heroId, int skinId) {
    return GetText(Key(LocalizeKey::HERO_SKIN_, heroId, skinId));
}
std::string LocalizeUtils::GetEnemyName(int index) { return GetText(Key(LocalizeKey::ENEMY_NAME, index)); }
std::string LocalizeUtils::GetPowerUpName(int index) {
    return GetText(Key(LocalizeKey::SHOP_ITEM_NAME, index));
}
std::string LocalizeUtils::GetRuneName(int index) { return GetText(Key(LocalizeKey::RUNE_ITEM_NAME, index)); }
std::string LocalizeUtils::GetTowerName(int id, int index) {
    return GetText(Key(LocalizeKey::TOWER_NAME, id, index));
}

std::string LocalizeUtils::GetCustomItemName(int id) {
    const auto special = static_cast<SpecialItemType>(id);
    switch (special) {
        case SpecialItemType::RandomRune3Star:
        case SpecialItemType::RandomRune4Star:
        case SpecialItemType::RandomRune5Star:
        case SpecialItemType::RandomRune6Star:  // a rune of any kind, with its stars
            // The four kinds share one text and differ in the number, which counts from 0 before
            // the 1 is added.
            return GetFormattedText("rune/runename_-1", {SpecialItem::GetStarRune(special) + 1});
        default:
            return GetText(LocalizeKey::GetItemNameKey(ItemType::CustomItem, id));
    }
}

// A god's power bears the name of the power item that it resembles.
std::string LocalizeUtils::GetNameGod(int godId) {
    // The list is ordered by god: 1000 takes item 3, 1001 item 0 and 1004 item 4. Ids outside that
    // range give an empty name.
    constexpr int kItems[] = {3, 0, 1, 2, 4};
    return godId >= 1000 && godId <= 1004 ? GetPowerUpName(kItems[godId - 1000]) : "";
}

std::string LocalizeUtils::GetDifficultyText(DifficultyType difficulty) {
    return GetText(difficulty == DifficultyType::HELL        ? LocalizeKey::MODE_CHALLENGE
                   : difficulty == DifficultyType::NIGHTMARE ? LocalizeKey::MODE_NIGHTMARE
                                                             : LocalizeKey::MODE_NORMAL);
}

std::string LocalizeUtils::GetStatName(StatType stat) {
    switch (stat) {
        case StatType::HEALTH:
            return GetText(LocalizeKey::health);
        case StatType::MOVE_SPEED:
            return GetText(LocalizeKey::move_speed);
        case StatType::ATTACK_SPEED:
            return GetText(LocalizeKey::attack_speed);
        case StatType::ARMOR:
            return GetText(LocalizeKey::armor);
        case StatType::RESISTANCE:
            return GetText(LocalizeKey::resistance);
        case StatType::DAMAGE:
            return GetText(LocalizeKey::damageStat);
        case StatType::CRIT_RATE:
            return GetText(LocalizeKey::crit_rate);
        case StatType::CRIT_DAMAGE:
            return GetText(LocalizeKey::crit_damage);
        case StatType::LIFE_STEAL:
            return GetText(LocalizeKey::life_steal);
        case StatType::ATTACK_RANGE:
            return GetText(LocalizeKey::attack_range);
        case StatType::HP_REGEN:
            return GetText(LocalizeKey::hp_regen);
        case StatType::TIME_RESPAWN:
            return GetText(LocalizeKey::time_respawn);
        case StatType::SKILL_COOLDOWN:
            return GetText(LocalizeKey::skill_cooldown);
        default:
            return "";
    }
}

std::string LocalizeUtils::GetRuneValueName(StatValueType runeType) {
    // Bonus damage from armor or resistance bears the plain name of that stat. Kinds that are not
    // listed give an empty string without a message.
    switch (runeType) {
        case StatValueType::ATTACK_DAMAGE:
            return GetStatName(StatType::DAMAGE);
        case StatValueType::DEFENSE:
        case StatValueType::BONUS_DAMAGE_FROM_ARMOR:
            return GetStatName(StatType::ARMOR);
        case StatValueType::RESISTANCE:
        case StatValueType::BONUS_DAMAGE_FROM_RESISTANCE:
            return GetStatName(StatType::RESISTANCE);
        case StatValueType::HP:
            return GetStatName(StatType::HEALTH);
        case StatValueType::ATTACK_SPEED:
            return GetStatName(StatType::ATTACK_SPEED);
        case StatValueType::CRIT_RATE:
            return GetStatName(StatType::CRIT_RATE);
        case StatValueType::CRIT_DAMAGE:
            return GetStatName(StatType::CRIT_DAMAGE);
        case StatValueType::LIFE_STEAL:
            return GetStatName(StatType::LIFE_STEAL);
        case StatValueType::HP_REGEN:
            return GetStatName(StatType::HP_REGEN);
        case StatValueType::RESPAWN_TIME:
            return GetStatName(StatType::TIME_RESPAWN);
        case StatValueType::SKILL_COOLDOWN:
            return GetStatName(StatType::SKILL_COOLDOWN);
        case StatValueType::ATTACK_RANGE:
            return GetStatName(StatType::ATTACK_RANGE);
        case StatValueType::MOVE_SPEED:
            return GetStatName(StatType::MOVE_SPEED);
        default:
            return "";
    }
}

std::string LocalizeUtils::GetNameOfDay(int day) {
    return GetFormattedText(LocalizeKey::FIX_FORMAT_DAY, {GetText(LocalizeKey::DAY_NAME), day});
}

std::string LocalizeUtils::GetDateFormat(std::string_view key, int day) {
    constexpr std::string_view PHONOGRAM_FORMAT = "{0} {1}", HIEROGLYPHICS_FORMAT = "{1} {0}";
    const std::string word = GetText(key);
    // Japanese puts the number first: day 3 gives "3" and then the word, other languages the word
    // and then "3". Both patterns keep to the two values given, as the result is used without a
    // test.
    return *Wording::Fill(current == LanguageType::ja ? HIEROGLYPHICS_FORMAT : PHONOGRAM_FORMAT, {word, day});
}
