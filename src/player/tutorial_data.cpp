/*
 * Remembers which tutorial steps are done, as a list of step ids for each group, and a few flags
 * for things unlocked or shown once. Loading ends with a check that completes lessons for players
 * who are already further on. RefreshData then brings the flags in line with the maps won, and
 * skips everything if tutorials are switched off. Step ids are matched to their groups through the
 * tutorial table.
 */
#include "player/tutorial_data.h"

#include "data/names/pref_keys.h"
#include "data/names/tutorial_ids.h"
#include "data/records/colosseum.h"
#include "data/records/tutorial.h"
#include "engine/storage/preferences.h"
#include "player/base_user.h"

static constexpr int kFirstStep = 1000;   // of the first battle
// The loops include this number, so they go through groups 0 to 11.
static constexpr int kLastGroup = 11;     // that a player completes by being further on
static constexpr int kTournamentMap = 5;  // whose victory opens the tournament

TutorialData::TutorialData() : SavedRecord(PlayerPrefsConstants::TUTORIAL_DATA) {}

void TutorialData::Describe(Type<TutorialData>& t) {
    t.Field("skipMap0", &TutorialData::skipMap0).Json("0");
    t.Field("completeTournament", &TutorialData::completeTournament).Json("1");
    t.Field("isCheckCompleteTournament", &TutorialData::isCheckCompleteTournament).Json("2");
    t.Field("completeSelectWorldMapTheme2", &TutorialData::completeSelectWorldMapTheme2).Json("3");
    t.Field("hadShowNotifyMap_25", &TutorialData::hadShowNotifyMap_25).Json("4");
    t.Field("hadShowDialogMap39", &TutorialData::hadShowDialogMap39).Json("5");
    t.Field("dictCompleteStepTutorial", &TutorialData::dictCompleteStepTutorial).Json("6");
    t.Field("SkipAllTutorial", &TutorialData::SkipAllTutorial).Json("7");
    t.Field("HadShowNotifyLimitMap_25", &TutorialData::hadShowNotifyMap_25).WriteOnly();
}

// SkipAllTutorial and the hadShow flags keep their values here.
void TutorialData::InitData() {
    skipMap0 = completeTournament = isCheckCompleteTournament = completeSelectWorldMapTheme2 = 0;
    dictCompleteStepTutorial.Clear();
}
void TutorialData::ClearData() {
    StoredRecord::ClearData();
    InitData();
}

// The stored steps have to be in place first, as the check after it reads them.
void TutorialData::InsertData(const TutorialData& loaded) {
    SavedRecord::InsertData(loaded);
    SpareExperiencedPlayers();
}

// The map must lie beyond the one that opens the colosseum: if that is map 10, winning 10 is not
// enough, but winning 11 is. Without a config row nobody is past it.
static bool IsPastColosseum() {
    const ColosseumConfig* config = BaseData::Instance().GetTableRow<TableKind::ColosseumConfig>(0);
    return config && std::ranges::any_of(BaseUser::Instance().ProgressData.Maps, [&](const MapItem& map) {
               return map.HasBeenWon() && map.id > config->mapUnlock;
           });
}

// Groups that SpareExperiencedPlayers leaves open for a player past the colosseum.
// AddAllTutorialComplete makes no such exception.
static bool LeadsToServer(int group) {
    using namespace AnyTutorialConstants;
    return group == TOURNAMENT_GROUP || group == TOURNAMENT_BATTLE_GROUP || group == COLOSSEUM_GROUP;
}

void TutorialData::SpareExperiencedPlayers() {
    // A player of an older game, whose first battle was another one, has no use for the rest of it; nor has
    // one who is past the map that opens the colosseum. But whoever had no network has not seen the doors
    // that need one.
    const std::vector<int>* first = dictCompleteStepTutorial.Find(0);
    // Nothing done in the first battle means a new player, who gets all lessons.
    if (!first || first->empty()) return;
    // Steps are appended as they are done, so the front is the one done first. CompleteGroup
    // writes them in the table's order instead, so step 1000 has to lead group 0 there for this
    // test to hold at the next load.
    if (first->front() != kFirstStep) return AddAllTutorialComplete();
    if (!IsPastColosseum()) return;
    for (int group = 0; group <= kLastGroup; ++group)
        if (!LeadsToServer(group)) CompleteGroup(group);
    SaveData();
}

void TutorialData::RefreshData() {
    const ProgressRecord& info = BaseUser::Instance().ProgressData;
    // Happens once per record: the next line sets the mark, so finishing the first tutorial later
    // does not complete the tournament by itself.
    if (isCheckCompleteTournament < 1 && IsCompleteFirstTutorial()) completeTournament = 1;
    isCheckCompleteTournament = 1;
    if (info.IsMapWon(kTournamentMap)) completeTournament = 1;
    if (info.IsMapWon(20)) completeSelectWorldMapTheme2 = 1;
    const bool hasTeam = !BaseUser::Instance().SettingData.GetAllSlotHeroId(GameMode::CAMPAIGN).empty();
    // Without the test in brackets everything would be skipped anew at each refresh. A missing
    // team alone is enough to run it again, since SkipAll also fills the slots.
    if (isSwitchedOff && !(SkipAllTutorial && IsCompleteFirstTutorial() && hasTeam)) SkipAll();
    QueueSave();
}

// Ids that the table does not know are ignored, and so are repeated ones: a duplicate would upset
// the count by which a group is judged complete.
void TutorialData::AddCompletedStep(int tutorialId) {
    const StepTutorialData* step = GetStepTutorialData(tutorialId);
    if (step && !CheckStepComplete(tutorialId)) dictCompleteStepTutorial[step->groupId].push_back(tutorialId);
}
bool TutorialData::CheckStepComplete(int stepId) const {
    const StepTutorialData* step = GetStepTutorialData(stepId);
    const std::vector<int>* done = step ? dictCompleteStepTutorial.Find(step->groupId) : nullptr;
    return done && std::find(done->begin(), done->end(), stepId) != done->end();
}
// Compares numbers, not ids: a group of 3 steps is complete with exactly 3 entries. If the table
// gains a step, a finished group counts as open again.
bool TutorialData::CheckCompleteGroupTutorial(int groupId) const {
    const std::vector<int>* done = dictCompleteStepTutorial.Find(groupId);
    return done && static_cast<int>(done->size()) == CalculateCountTutorialInGroup(groupId);
}
bool TutorialData::HasDoneFirstLessons() const {
    return CheckCompleteGroupTutorial(0) && CheckCompleteGroupTutorial(1) && CheckCompleteGroupTutorial(2);
}
// Replaces the list rather than adding to it, so a half-done group ends up without duplicates. A
// group number without steps gets no entry.
void TutorialData::CompleteGroup(int groupId) {
    std::vector<int> steps;
    for (const StepTutorialData* step : GetAllStepInGroupData(groupId)) steps.push_back(step->tutorialId);
    if (!steps.empty()) dictCompleteStepTutorial[groupId] = std::move(steps);
}
void TutorialData::AddAllTutorialComplete() {
    for (int group = 0; group <= kLastGroup; ++group) CompleteGroup(group);
    SaveData();
}

void TutorialData::SkipAll() {
    // Set before the call below, which saves the record with it.
    SkipAllTutorial = true;
    AddAllTutorialComplete();
    Setting& setting = BaseUser::Instance().SettingData;
    // Who has won a battle has a team of his own.
    if (BaseUser::Instance().ProgressData.IsMapWon(1) &&
        !setting.GetAllSlotHeroId(GameMode::CAMPAIGN).empty())
        return;
    // Everyone else gets these two heroes in the first two slots, even over a choice already made
    // there. The settings are a record of their own and need their own save.
    setting.SetSlotHeroId(GameMode::CAMPAIGN, SlotType::SLOT0, static_cast<int>(HeroType::Lucius));
    setting.SetSlotHeroId(GameMode::CAMPAIGN, SlotType::SLOT1, static_cast<int>(HeroType::Daena));
    setting.SaveData();
}

// Only the prologue of map 0 is noted; for other maps the flag stays as it is.
void TutorialData::NotePrologueSkipped(int mapId) {
    if (mapId == 0) skipMap0 = 1;
    QueueSave();
}
void TutorialData::SetCompleteTournament() {
    completeTournament = 1;
    QueueSave();
}
void TutorialData::SetCompleteWorldMap1() {
    completeSelectWorldMapTheme2 = 1;
    QueueSave();
}
void TutorialData::SetHadShowNotifyLimitMap_25(bool value) {
    hadShowNotifyMap_25 = value;
    QueueSave();
}

// Looks only at the first hero in the list, and only until the preference is set. He must be above
// level 1 with a point to spend and skill 1 still at level 0, so putting a point into that skill
// ends it.
bool TutorialData::CanShowHeroRoomTutorial() const {
    if (Preferences::Instance().GetInt(PlayerPrefsConstants::TUTORIAL_HERO_ROOM) != 0) return false;
    const ProgressRecord& info = BaseUser::Instance().ProgressData;
    if (info.Heroes.empty() || !info.IsMapWon(1)) return false;
    const HeroItem& hero = info.Heroes[0];
    const Skill* skill = hero.GetSkill(1);
    return hero.level > 1 && skill && skill->level == 0 && hero.SkillPointsLeft() > 0;
}

// RefreshData marks the tournament complete after the same victory, so this is to be asked before
// the next refresh.
bool TutorialData::CanShowTournamentTutorial() const {
    return !IsCompleteTournament() && BaseUser::Instance().ProgressData.IsMapWon(kTournamentMap);
}
