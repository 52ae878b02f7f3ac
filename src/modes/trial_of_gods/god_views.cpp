/*
 * Fills the views of a god from his id or from a stage. A stage gives the halves of the arena and,
 * through the map table, the god whose figure is built from a template. His id then leads to his
 * icons, names and skills. A tap on a skill icon travels back through a callback to the
 * controller, which opens the popup with the god's id and the skill's index.
 */
#include "modes/trial_of_gods/god_views.h"

#include <fmt/format.h>

#include "battle/flow/battle_mode.h"
#include "data/names/animation_names.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/qa_manager.h"
#include "data/records/gods.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/animation/puppet.h"
#include "engine/draw/draw.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "framework/scene/scene_manager.h"
#include "modes/shared/enemy_anim_item.h"

REGISTER_COMPONENT(GodArena);
REGISTER_COMPONENT(GodFigure);
REGISTER_COMPONENT(ItemSkillGodUi);
REGISTER_COMPONENT(SkillGodUiController);
REGISTER_COMPONENT(TrialOfGodSkillDetail);
REGISTER_COMPONENT(TrialOfGodUpcomingScene);

// ---- arena and figure ----

void GodArena::Describe(Type<GodArena>& t) {
    t.Base<Component>();
    t.Field("mapBgr", &GodArena::mapBgr);
    t.Field("left", &GodArena::left);
    t.Field("right", &GodArena::right);
}

// The sprites lie in pairs, so stage 2 takes numbers 4 and 5. With 3 stages, stage 3 falls back to
// numbers 0 and 1. A single sprite left over at the end makes no stage, and a negative stage or an
// empty list gives two null pointers.
std::array<const Sprite*, 2> GodArena::GetBgr(int stageId) const {
    const size_t stages = mapBgr.size() / 2, stage = static_cast<size_t>(stageId);
    if (stageId < 0 || stages == 0) return {};
    const size_t first = stage < stages ? 2 * stage : 0;
    return {mapBgr[first], mapBgr[first + 1]};
}

void GodArena::Show(int stageId) {
    const std::array<const Sprite*, 2> halves = GetBgr(stageId);
    left->sprite = halves[0];
    right->sprite = halves[1];
    // Without a left half the whole arena is hidden.
    Object().SetActive(halves[0] != nullptr);
}

void GodFigure::ShowTeamEnemy(int stageId, int sortingOrder) {
    // The table's first row is the last of its waves.
    const std::optional<MapTable> table = BattleMode::Of(GameMode::TRIALOFGODS).ReadTable(stageId);
    // Takes the first enemy of the last wave, so that wave must hold at least one. A missing table
    // or one without waves gives 0, which is turned away below.
    int id = table && !table->waves.empty() ? table->waves.back().front().id : 0;
    // While testing, the god chosen by hand replaces the one of the stage.
    if (QAManager::IsTesting()) id = ChosenGod::Instance().IDGodSelect;
    // The order matters: an id below 1 returns before the exchange, so shownId still names the god
    // who stands here. The same god is not built twice, and his entrance is not played again by a
    // second call.
    if (id < 1 || std::exchange(shownId, id) == id) return;
    if (god) god->Destroy();
    god = &FindTemplate(TemplatePaths::UIEnemyColosseum(id))->Instantiate(Object());
    EnemyAnimItem& item = *god->Get<EnemyAnimItem>();
    item.SetDataEnemy(sortingOrder);
    // Multiplies the scale that the template brings, and does not replace it.
    god->SetScale(god->Scale() * item.scale);
    // If this object is active already, its own OnEnable may have passed while there was no god,
    // so the entrance is started here. Otherwise it waits for OnEnable.
    if (IsActive()) OnEnable();
}

void GodFigure::OnEnable() {
    if (!god) return;
    // Hidden at once, so that he is not seen standing there before his entrance.
    god->SetActive(false);
    Start(AppearSoon());
}

Routine GodFigure::AppearSoon() {
    co_await RealSeconds(0.3f);
    god->SetActive(true);
    Puppet& figure = *god->Get<EnemyAnimItem>()->animation;
    figure.Play(Anim::APPEAR_NAME, false);
    // The idle waits in the queue until the entrance has ended.
    figure.Queue(Anim::IDLE_NAME, true);
}

// ---- skills ----

void ItemSkillGodUi::Describe(Type<ItemSkillGodUi>& t) {
    t.Base<Component>();
    t.Field("iconSkill", &ItemSkillGodUi::iconSkill);
    t.Action("SkillClick", &ItemSkillGodUi::SkillClick);
}

void ItemSkillGodUi::SetData(int godId, int skillId, Callback<int> onClick) {
    _skillId = skillId;
    _skillOnClick = std::move(onClick);
    iconSkill->sprite = Sprite::Find(PathUtils::SkillGodIcon(godId, skillId));
}

void SkillGodUiController::Describe(Type<SkillGodUiController>& t) {
    t.Base<Component>();
    t.Field("listSkillIcons", &SkillGodUiController::listSkillIcons);
}

void SkillGodUiController::ShowSkillGod(int godId) {
    _godId = godId;
    // The place of an icon in the list is the id of its skill, so the list in the scene must
    // follow the order of the skills.
    for (size_t i = 0; i < listSkillIcons.size(); ++i)
        listSkillIcons[i]->SetData(godId, static_cast<int>(i),
                                   {this, &SkillGodUiController::ShowDetailSkill});
}

void SkillGodUiController::ShowDetailSkill(int skillId) {
    // The popup reads its data as a pair of ints in this order, god first.
    SSSceneManager::Instance().PopUp(SceneNameConstants::TRIAL_OF_GOD_SKILL_INFO, std::pair(_godId, skillId));
}

void TrialOfGodSkillDetail::Describe(Type<TrialOfGodSkillDetail>& t) {
    t.Base<SSController>();
    t.Field("lbContentText", &TrialOfGodSkillDetail::lbContentText);
    t.Field("titleLb", &TrialOfGodSkillDetail::titleLb);
    t.Field("lbCooldown", &TrialOfGodSkillDetail::lbCooldown);
    t.Field("goCooldown", &TrialOfGodSkillDetail::goCooldown);
    t.Field("iconSkill", &TrialOfGodSkillDetail::iconSkill);
}

void TrialOfGodSkillDetail::OnSet(const Data& data) {
    const auto [godId, skillId] = data.Get<std::pair<int, int>>();
    LoadUI(godId, skillId);
}

void TrialOfGodSkillDetail::LoadUI(int godId, int skillId) {
    iconSkill->sprite = Sprite::Find(PathUtils::SkillGodIcon(godId, skillId));
    titleLb->SetText(LocalizeUtils::GetText(fmt::format(LocalizeKey::NAME_SKILL_GOD, godId, skillId)));
    // This call also sets timeCooldown, so it has to come before the two cooldown lines. A skill
    // with no cooldown hides that part of the popup.
    lbContentText->SetText(ReadDetail(godId, skillId));
    goCooldown->SetActive(timeCooldown > 0);
    lbCooldown->SetText(LocalizeUtils::GetFormattedText(LocalizeKey::SECONDS, {timeCooldown}));
}

std::string TrialOfGodSkillDetail::ReadDetail(int godId, int skillId) {
    // Used when the god has no row, so that the cooldown and the text can still be asked for
    // without a null check.
    const GodSkillData none;
    const GodSkillData* skills = &none;
    for (const GodSkillData* row : BaseData::Instance().GetTableRows<TableKind::EnemyGodSkillData>())
        if (row->GodId == godId) skills = row;
    timeCooldown = skills->GetCooldown(skillId);
    return LocalizeUtils::GetNamedText(
               fmt::format(LocalizeKey::DESC_SKILL_GOD, godId, skillId),
               [&](std::string_view column) { return skills->GetDetails(skillId, column); }) +
           "\n";
}

// ---- who comes next ----

void TrialOfGodUpcomingScene::Describe(Type<TrialOfGodUpcomingScene>& t) {
    t.Base<SSController>();
    t.Field("godAvatar", &TrialOfGodUpcomingScene::godAvatar);
    t.Field("txtNameGod", &TrialOfGodUpcomingScene::txtNameGod);
    t.Field("txtStoryGod", &TrialOfGodUpcomingScene::txtStoryGod);
    t.Field("skillGodUi", &TrialOfGodUpcomingScene::skillGodUi);
}

void TrialOfGodUpcomingScene::OnSet(const Data& data) {
    const int godId = data.Get<int>();
    godAvatar->sprite = Sprite::Find(PathUtils::GodIconUpcoming(godId));
    txtNameGod->SetText(LocalizeUtils::GetNameGod(godId));
    txtStoryGod->SetText(LocalizeUtils::GetText(fmt::format(LocalizeKey::STORY_GOD, godId)));
    skillGodUi->ShowSkillGod(godId);
}
