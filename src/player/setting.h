// The player's switches: language, sound, battery and the like, and the heroes whom he took into his last
// battles.
#pragma once
#include "data/game_mode.h"
#include "data/language_type.h"
#include "player/saved_record.h"

ENUM(SlotType, SLOT0, SLOT1, SLOT2)

// The heroes of one kind of battle, by slot; -1 where there is none.
struct SettingSelectHeroData {
    int heroIdSlot0 = -1, heroIdSlot1 = -1, heroIdSlot2 = -1;

    int GetSlotHeroId(SlotType slot) const;
    void SetHeroId(SlotType slot, int heroId);
    // The same, but he leaves any other slot.
    void SetSlotHeroId(SlotType slot, int heroId);
    static void Describe(Type<SettingSelectHeroData>& t);
};

class Setting final : public SavedRecord<Setting> {
  public:
    Setting();
    static void Describe(Type<Setting>& t);
    void InitData() override;
    // Makes the device as the player wants it. Loading does it.
    void Apply() const;

    // Each of these also does what it says. All but the language are saved.
    LanguageType Language() const { return language; }
    void SetLanguage(LanguageType value);
    // Takes the language that was chosen last on this device.
    void ApplyLanguage();
    bool IsMusicOn() const { return music > 0; }
    void SetOnMusic(bool isOn);
    bool IsSoundOn() const { return sound > 0; }
    void SetOnSound(bool isOn);
    bool IsShakeOn() const { return shake > 0; }
    void SetOnShake(bool isOn);
    bool BatterySave() const { return batterySave == 1; }
    void SetBatterySave(bool isOn);
    int QualityLevel() const { return qualityLevel; }  // 0 to 2
    void SetQualityLevel(int value);

    // ---- the heroes of each kind of battle; the caller has them saved ----
    SettingSelectHeroData& GetOrCreateSlotHeroData(GameMode gameMode) {
        return slotsByMode[static_cast<int>(gameMode)];
    }
    void SetSlotHeroId(GameMode gameMode, SlotType slot, int heroId) {
        GetOrCreateSlotHeroData(gameMode).SetSlotHeroId(slot, heroId);
    }
    // -1 for a hero whom the player does not own, except where he is lent.
    int GetSlotHeroId(GameMode gameMode, SlotType slot) const;
    std::vector<int> GetAllSlotHeroId(GameMode gameMode) const;  // without empty slots

    bool enableFastClickGameplay = false;
    // Until the game is closed.
    bool autoSkill = false;
    float speedUpCampaign = 1;

  private:
    LanguageType language = LanguageType::en;
    int music = 1, sound = 1, shake = 1, batterySave = 0, qualityLevel = 2;
    int selectedHero = -1;  // older games look for it
    OrderedMap<int, SettingSelectHeroData> slotsByMode;
};
