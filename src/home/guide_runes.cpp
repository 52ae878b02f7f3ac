/*
 * Shows the kinds of runes and what a chosen one gives at a chosen star and level. An item reports
 * its row through the callback to OnSelect, which keeps it in _currRuneType. The arrows change
 * _star or _level instead; both ways end in ShowRune, which computes the bonuses from these three.
 * Init draws the row of stars and the level text, so it must run after a change of either number.
 */
#include "home/guide_runes.h"

#include "data/build_settings.h"
#include "data/names/loc_keys.h"
#include "data/records/runes.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/content/resource_paths.h"
#include "framework/scene/global_function.h"
#include "progression/runes/rune_utils.h"

REGISTER_COMPONENT(GuideRuneItem);
REGISTER_COMPONENT(GuideContentRune);

namespace RunePage {

REGISTER_COMPONENT(RunePicture);

void RunePicture::Describe(Type<RunePicture>& t) {
    t.Base<BaseButtonUI>();
    t.Field("_levelText", &RunePicture::_levelText);
    t.Field("_iconImage", &RunePicture::_iconImage);
    t.Field("imgType", &RunePicture::imgType);
    t.Field("_starImage", &RunePicture::_starImage);
}

void RunePicture::Init(const RuneItemData& row, int level, int star) {
    _levelText->SetText(*Wording::Fill(LEVEL_FORMAT, {level}));
    // Stars are counted from 0, hence the + 1 on both sides. With a highest star of 5, star 2
    // fills 3 / 6, half the picture, and star 5 fills it whole.
    _starImage->fill =
        static_cast<float>(star + 1) / static_cast<float>(BuildSettings::Instance().LimitMaxStarRune + 1);
    _iconImage->sprite = Sprite::Find(PathUtils::RuneIcon(star));
    imgType->sprite = Sprite::Find(PathUtils::RuneTypeIcon(row.id));
}

}  // namespace RunePage

// ---- one of the list ----

void GuideRuneItem::Describe(Type<GuideRuneItem>& t) {
    t.Base<BaseDataUI>();
    t.Field("_icon", &GuideRuneItem::_icon);
    t.Field("_toggle", &GuideRuneItem::_toggle);
    t.Action("OnChangedToggle", &GuideRuneItem::OnChangedToggle);
}

// The row is kept as a pointer, so it must outlive the item.
void GuideRuneItem::SetData(const Data& row, int index) {
    BaseDataUI::SetData(row, index);
    _model = row.Get<const RuneItemData*>();
    Object().name = "RuneKind" + std::to_string(_model->id);
    _icon->sprite = Sprite::Find(PathUtils::GuideRuneIcon(_model->id));
}

void GuideRuneItem::OnChangedToggle(bool isOn) {
    // Choosing another rune also turns the former toggle off, and that change must not be reported
    // as a choice.
    if (isOn) callback(_model, int(dataIndex));
}

// A choice made by code: it sets the toggle and reports the rune itself, as a click would.
void GuideRuneItem::Select() {
    _toggle->SetOn(true, false);
    OnChangedToggle(true);
}

// ---- the page ----

void GuideContentRune::Describe(Type<GuideContentRune>& t) {
    t.Base<BaseContentUI>();
    t.Field("_targetRune", &GuideContentRune::_targetRune);
    t.Field("_runeNameText", &GuideContentRune::_runeNameText);
    t.Field("_runeLevelText", &GuideContentRune::_runeLevelText);
    t.Field("_bonusValueText", &GuideContentRune::_bonusValueText);
    t.Field("_bonusValueText2", &GuideContentRune::_bonusValueText2);
    t.Field("_bonusSetTitleText", &GuideContentRune::_bonusSetTitleText);
    t.Field("_bonusSetValueText", &GuideContentRune::_bonusSetValueText);
    t.Field("_starsRoot", &GuideContentRune::_starsRoot);
    t.Action("OnClickNextStar", &GuideContentRune::OnClickNextStar);
    t.Action("OnClickPrevStar", &GuideContentRune::OnClickPrevStar);
    t.Action("OnClickNextLevel", &GuideContentRune::OnClickNextLevel);
    t.Action("OnClickPrevLevel", &GuideContentRune::OnClickPrevLevel);
}

// The callbacks are set before Select, because the first choice reaches ShowRune through them.
void GuideContentRune::SetData(const std::vector<Data>& list) {
    BaseContentUI::SetData(list);
    // The first visit starts at the highest star and level. Later calls find isInit true and keep
    // what the player chose.
    if (!std::exchange(isInit, true)) {
        _star = BuildSettings::Instance().LimitMaxStarRune;
        _level = BuildSettings::Instance().LimitMaxEnhanceRune;
    }
    for (const Ref<BaseDataUI>& item : listItemUI) item->callback = {this, &GuideContentRune::OnSelect};
    Init();
    Select(0, false, 0);
}

void GuideContentRune::OnSelect(const Data& row, int) {
    _currRuneType = row.Get<const RuneItemData*>();
    ShowRune();
}

// Steps through 0 to highest and round the ends. Adding highest + 1 keeps the sum from going
// negative: with highest 5, back from 0 is (0 - 1 + 6) % 6 = 5, and on from 5 is (5 + 1 + 6) % 6 =
// 0. The offset must not go below -(highest + 1).
static int GoRound(int value, int offset, int highest) {
    return (value + offset + highest + 1) % (highest + 1);
}

void GuideContentRune::ChangeStarBy(int offset) {
    ChangeRuneStar(GoRound(_star, offset, BuildSettings::Instance().LimitMaxStarRune));
}

void GuideContentRune::OnAddRuneLevelButtonClick(int offset) {
    _level = GoRound(_level, offset, BuildSettings::Instance().LimitMaxEnhanceRune);
    Init();
    ShowRune();
}

void GuideContentRune::ChangeRuneStar(int star) {
    _star = star;
    Init();
    ShowRune();
}

void GuideContentRune::Init() {
    // Star 2 lights children 0, 1 and 2, so the lowest star still shows one.
    for (int i = 0; i < _starsRoot->ChildCount(); ++i) _starsRoot->Child(i).SetActive(_star >= i);
    _runeLevelText->SetText(
        *Wording::Fill(RUNE_LEVEL_FORMAT, {LocalizeUtils::GetText(LocalizeKey::GAMEPLAY_LEVEL), _level}));
}

void GuideContentRune::ShowRune() {
    if (!_currRuneType) return;  // the table has none
    const RuneItemData& rune = *_currRuneType;
    const std::vector<StatValueItem> bonus = rune.GetBonus(_star, _level);
    if (!bonus.empty())
        _bonusValueText->SetText(bonus[0].type == StatValueType::BONUS_FROM_PASSIVE
                                     ? RuneUtils::GetDetailsCodexRunePassive(rune.id, bonus[0])
                                     : RuneUtils::GetDetails(bonus[0]));
    // The second line is hidden for a rune with a single bonus, so the text of the rune before it
    // does not stay.
    _bonusValueText2->Object().SetActive(bonus.size() >= 2);
    if (bonus.size() >= 2) _bonusValueText2->SetText(RuneUtils::GetDetails(bonus[1]));

    const std::vector<StatValueItem> sets = rune.GetBonusDataSetRune();
    // Entry i is the bonus for i + 2 runes of the set, so the first title speaks of 2. Blocks
    // without an entry are hidden with their parent. Titles and values are paired by index, so the
    // scene must give both lists the same length.
    for (size_t i = 0; i < _bonusSetTitleText.size(); ++i) {
        _bonusSetTitleText[i]->Object().Parent()->SetActive(i < sets.size());
        if (i >= sets.size()) continue;
        _bonusSetTitleText[i]->SetText(
            LocalizeUtils::GetFormattedText(LocalizeKey::RUNE_SET_OF, {static_cast<int>(i) + 2}));
        _bonusSetValueText[i]->SetText(RuneUtils::GetDetailsSet(sets[i]));
    }
    _targetRune->Init(rune, _level, _star);
    _runeNameText->SetText(rune.MyName());
}
