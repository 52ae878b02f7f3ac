/*
 * Holds the player's switches and passes each change on at once: the setters store the value, tell
 * the sound manager or the device where there is something to tell, and queue a save. Apply hands
 * the stored values over again. The language takes another way: SetLanguage puts it into
 * Preferences under a key of its own, and ApplyLanguage reads it from there. Chosen heroes are
 * stored per game mode as they are given; whether he owns them is checked on reading.
 */
#include "player/setting.h"

#include "data/build_settings.h"
#include "data/names/pref_keys.h"
#include "data/text/localize_utils.h"
#include "engine/play/play.h"
#include "engine/storage/preferences.h"
#include "framework/device/device.h"
#include "framework/events/event_manager.h"
#include "framework/sound/sound_manager.h"
#include "player/base_user.h"

void SettingSelectHeroData::Describe(Type<SettingSelectHeroData>& t) {
    t.Field("heroIdSlot0", &SettingSelectHeroData::heroIdSlot0).Json("00");
    t.Field("heroIdSlot1", &SettingSelectHeroData::heroIdSlot1).Json("01");
    t.Field("heroIdSlot2", &SettingSelectHeroData::heroIdSlot2).Json("02");
}
int SettingSelectHeroData::GetSlotHeroId(SlotType slot) const {
    switch (slot) {
        case SlotType::SLOT0:
            return heroIdSlot0;
        case SlotType::SLOT1:
            return heroIdSlot1;
        case SlotType::SLOT2:
            return heroIdSlot2;
    }
    return -1;
}
void SettingSelectHeroData::SetHeroId(SlotType slot, int heroId) {
    if (slot == SlotType::SLOT0) heroIdSlot0 = heroId;
    if (slot == SlotType::SLOT1) heroIdSlot1 = heroId;
    if (slot == SlotType::SLOT2) heroIdSlot2 = heroId;
}
void SettingSelectHeroData::SetSlotHeroId(SlotType slot, int heroId) {
    // With 5, 7 and -1 in the slots, a call for SLOT1 with 5 first turns slot 0 into -1, then puts
    // 5 into slot 1. The write has to follow the loop, which would otherwise empty the slot just
    // filled.
    for (int* other : {&heroIdSlot0, &heroIdSlot1, &heroIdSlot2})
        if (heroId >= 0 && *other == heroId) *other = -1;
    SetHeroId(slot, heroId);
}

Setting::Setting() : SavedRecord(PlayerPrefsConstants::SETTING) {}

void Setting::Describe(Type<Setting>& t) {
    t.Field("language", &Setting::language).Json("l");
    t.Field("music", &Setting::music).Json("m");
    t.Field("sound", &Setting::sound).Json("s");
    t.Field("shake", &Setting::shake).Json("sh");
    t.Field("batterySave", &Setting::batterySave).Json("b");
    t.Field("qualityLevel", &Setting::qualityLevel).Json("q");
    // Three keys share one field that nothing here moves from -1, so each of them is written as an
    // empty slot.
    t.Field("selectedHero_0", &Setting::selectedHero).Json("h0").WriteOnly();
    t.Field("selectedHero_1", &Setting::selectedHero).Json("h1").WriteOnly();
    t.Field("selectedHero_2", &Setting::selectedHero).Json("h2").WriteOnly();
    // The map's key is the number of the game mode: renumbering GameMode would hand stored slots
    // to another mode.
    t.Field("mapSelectHeroId", &Setting::slotsByMode).Json("00");
    t.Field("enableFastClickGameplay", &Setting::enableFastClickGameplay).Json("03");
    t.Field("GetLanguageType", &Setting::language).WriteOnly();
}

void Setting::InitData() {
    language = BuildSettings::Instance().DefaultLanguage;
    music = sound = shake = 1;
    batterySave = DeviceUtils::IsLowEndDevice();
    qualityLevel = 2;
}

void Setting::Apply() const {
    SoundManager::Instance().SetCanPlayMusic(IsMusicOn());
    SoundManager::Instance().SetCanPlaySound(IsSoundOn());
    DeviceUtils::SetUpBatterySave(BatterySave());
    DeviceUtils::SetUpQualityLevel(qualityLevel);
}

void Setting::SetOnMusic(bool isOn) {
    music = isOn;
    SoundManager::Instance().SetCanPlayMusic(isOn);
    QueueSave();
}
void Setting::SetOnSound(bool isOn) {
    sound = isOn;
    SoundManager::Instance().SetCanPlaySound(isOn);
    QueueSave();
}
void Setting::SetOnShake(bool isOn) {
    shake = isOn;
    QueueSave();
}
void Setting::SetBatterySave(bool isOn) {
    batterySave = isOn;
    DeviceUtils::SetUpBatterySave(isOn);
    QueueSave();
}
void Setting::SetQualityLevel(int value) {
    qualityLevel = value;
    DeviceUtils::SetUpQualityLevel(value);
    QueueSave();
}

// The field is set before the comparison, so the record follows even if the texts already have
// this language. In that case neither Preferences nor the listeners hear of it.
void Setting::SetLanguage(LanguageType value) {
    language = value;
    if (value == LocalizeUtils::Language()) return;
    Log::Info("Set language: " + ToText(value));
    LocalizeUtils::SetLanguage(value);
    Preferences::Instance().SetInt(PlayerPrefsConstants::LANGUAGE_LOCAL, static_cast<int>(value));
    // Comes last, so that listeners find the new texts and the stored choice.
    EventManager::OnLanguageChanged();
}
void Setting::ApplyLanguage() {
    const auto otherwise = static_cast<int>(BuildSettings::Instance().DefaultLanguage);
    SetLanguage(static_cast<LanguageType>(
        Preferences::Instance().GetInt(PlayerPrefsConstants::LANGUAGE_LOCAL, otherwise)));
    Log::Info("Apply language: " + ToText(language));
}

int Setting::GetSlotHeroId(GameMode gameMode, SlotType slot) const {
    const SettingSelectHeroData* slots = slotsByMode.Find(static_cast<int>(gameMode));
    const int heroId = slots ? slots->GetSlotHeroId(slot) : -1;
    // In these modes a slot's hero counts without being owned. A stored hero 7 whom he lacks gives
    // 7 in HERO_TRIAL and -1 outside these four; an empty slot gives -1 either way.
    const bool isLent = gameMode == GameMode::HERO_TRIAL || gameMode == GameMode::HALLOWEEN ||
                        gameMode == GameMode::CHRISTMAS || gameMode == GameMode::NEWYEAR;
    return isLent || BaseUser::Instance().ProgressData.HasHero(heroId) ? heroId : -1;
}
// Places in the result are not slot numbers: 4, -1 and 9 give {4, 9}. Lent modes get no exception
// here, unlike in GetSlotHeroId.
std::vector<int> Setting::GetAllSlotHeroId(GameMode gameMode) const {
    std::vector<int> ids;
    if (const SettingSelectHeroData* slots = slotsByMode.Find(static_cast<int>(gameMode)))
        ids = {slots->heroIdSlot0, slots->heroIdSlot1, slots->heroIdSlot2};
    // He may have taken one along with a later version of the game.
    std::erase_if(ids, [](int id) { return !BaseUser::Instance().ProgressData.GetHeroItem(id); });
    return ids;
}

// "set language de", before the game starts. The words that a play expects are English.
PLAY_SWITCH(language) {
    int language = 0;
    if (!NamesOf(LanguageType{}).Find(words[0], language)) return "is a code such as de";
    // Goes straight into Preferences, where ApplyLanguage picks it up; SetLanguage would switch
    // the texts and call the listeners at once.
    Preferences::Instance().SetInt(PlayerPrefsConstants::LANGUAGE_LOCAL, language);
    Play::readsWords = static_cast<LanguageType>(language) == LanguageType::en;
    return "";
}
