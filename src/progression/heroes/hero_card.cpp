/*
 * Fills the cards of heroes from the player's progress and keeps one of them marked. HeroList
 * makes the cards and routes their clicks through itself: it first tells its owner, then marks the
 * chosen card, which also rereads that hero. Each card holds a copy of its hero's record, so later
 * progress shows only after a refresh. The tab pages at the end swap places with the hero's panel
 * as they are enabled and disabled.
 */
#include "progression/heroes/hero_card.h"

#include "data/text/wording.h"
#include "framework/content/resource_paths.h"
#include "framework/scene/scene_utils.h"
#include "framework/widgets/growing_list.h"
#include "player/base_user.h"
#include "progression/heroes/hero_info.h"
#include "progression/heroes/hero_skills.h"

REGISTER_COMPONENT(HeroItemUI);
REGISTER_COMPONENT(HeroList);

void HeroItemUI::Describe(Type<HeroItemUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("img", &HeroItemUI::img);
    t.Field("lbLevel", &HeroItemUI::lbLevel);
    t.Field("levelGo", &HeroItemUI::levelGo);
    t.Field("imgLock", &HeroItemUI::imgLock);
    t.Field("ImgBadge", &HeroItemUI::ImgBadge);
    t.Field("IsSelectedGo", &HeroItemUI::IsSelectedGo);
    t.Field("isImageLarge", &HeroItemUI::isImageLarge);
}

bool HeroItemUI::Take(const HeroItem* hero, Callback<int> select) {
    // Has to be set before the picture is looked up, since SpriteOf reads the id from it. Null
    // empties the card and leaves the callback and picture as they were.
    data = hero ? std::optional(*hero) : std::nullopt;
    if (!hero) return false;
    OnSelect = std::move(select);
    Object().name = "HeroItem" + std::to_string(hero->id);
    img->sprite = GetHeroSprite();
    if (btn) btn->isInteractable = true;
    // Filling a card clears its dot; RefreshData works out whether it belongs there.
    UpdateBadge(0);
    return true;
}

void HeroItemUI::SetData(const HeroItem* hero, Callback<int> select) {
    if (Take(hero, std::move(select))) ShowLevel();
}

void HeroItemUI::SetSelectData(const HeroItem* hero, bool isSelected, bool isLock, Callback<int> select) {
    img->Object().SetActive(hero != nullptr);
    // Without a hero the lock and the mark also stay as they were.
    if (!Take(hero, std::move(select))) return;
    SetActiveLock(isLock);
    UpdateSelect(isSelected);
}

void HeroItemUI::RefreshData() {
    const HeroItem* hero = data ? BaseUser::Instance().ProgressData.GetHeroItem(data->id) : nullptr;
    if (!hero) return;
    // Takes a fresh copy first, so that a newly chosen skin and level show below.
    data = *hero;
    img->sprite = GetHeroSprite();
    img->isGrey = !hero->IsUnlocked();
    img->color.a = hero->IsUnlocked() ? 1 : 0.5f;
    ShowLevel();
    UpdateBadge(CanLearnAny(*hero) || CanBuyHero(hero->id));
}

void HeroItemUI::ShowLevel() {
    // Level 0 is shown as 1.
    lbLevel->SetText(Wording::Number(std::max(data->level, 1)));
    levelGo->SetActive(data->IsUnlocked());
    SetActiveLock(!data->IsUnlocked());
}

const Sprite* HeroItemUI::SpriteOf(int skinId) const {
    return Sprite::Find(isImageLarge ? PathUtils::HeroInfoIcon(data->id, skinId)
                                     : PathUtils::HeroIcon(data->id, skinId));
}

void HeroItemUI::MarkIfHero(int heroId) {
    if (!data) return;
    UpdateSelect(data->id == heroId);
    if (data->id == heroId) RefreshData();
}

void HeroItemUI::UpdateSelect(bool isSelect) {
    IsSelectedGo->SetActive(isSelect);
    if (isSelect) ScrollExtensions::ShowWhole(Object());
}

void HeroItemUI::UpdateBadge(int count) {
    if (ImgBadge) ImgBadge->SetActive(count > 0);
}

void HeroItemUI::OnClickBtn() {
    BaseButtonUI::OnClickBtn();
    // A card without a hero reports 0.
    OnSelect(data ? data->id : 0);
}

void HeroItemUI::OnDisable() {
    // A hidden card loses its mark; the list's OnEnable restores it from the remembered id.
    if (IsSelectedGo) UpdateSelect(false);
}

void HeroList::Describe(Type<HeroList>& t) {
    t.Base<Component>();
    t.Field("scrollRect", &HeroList::scrollRect);
    t.Field("content", &HeroList::content);
}

void HeroList::SetData(Callback<int> onClick) {
    OnClick = std::move(onClick);
    const ProgressRecord& info = BaseUser::Instance().ProgressData;
    items = Fill<HeroItemUI>(*content, info.GetListHero(), [&](HeroItemUI& card, int id) {
        card.SetData(info.GetHeroItem(id), {this, &HeroList::HandleOnSelect});
    });
    // Places the cards before the marked one is scrolled into view.
    content->Get<Grid>()->Arrange();
    UpdateActiveSelect(heroId);
}

void HeroList::RefreshHeroList() {
    for (const Ref<HeroItemUI>& item : items) item->RefreshData();
}
void HeroList::HandleOnSelect(int id) {
    // The owner acts first, so the refresh that comes with the mark already shows what it changed.
    OnClick(int(id));
    UpdateActiveSelect(id);
}
void HeroList::SelectHero(int id) {
    HandleOnSelect(id);
    RefreshHeroList();
}
void HeroList::UpdateActiveSelect(int id) {
    // Remembered even when no card shows this hero, so a later SetData can still mark him.
    heroId = id;
    for (const Ref<HeroItemUI>& item : items) item->MarkIfHero(id);
}
int HeroList::FindDataIndex(int id) const {
    // Searches backwards: of five cards, the one at index 3 gives 1. The last card and a missing
    // hero both give 0.
    auto found = std::find_if(items.rbegin(), items.rend(),
                              [id](const auto& item) { return item->CheckHeroExists(id); });
    return found == items.rend() ? 0 : static_cast<int>(found - items.rbegin());
}
void HeroList::ScrollTo(int id) {
    for (const Ref<HeroItemUI>& item : items)
        if (item->CheckHeroExists(id))
            ScrollExtensions::ScrollToCenterHorizontal(*scrollRect, item->Object());
}
bool HeroList::ScrollToMark() {
    // Goes by the dots as they stand, so the cards need a RefreshHeroList beforehand.
    const auto marked = std::ranges::find_if(items, &HeroItemUI::HasMark);
    if (marked == items.end()) return false;
    ScrollExtensions::ScrollToCenterHorizontal(*scrollRect, (*marked)->Object());
    return true;
}
void HeroList::ScrollToEnd(bool isLast) { ScrollExtensions::ScrollToHorizontal(*scrollRect, isLast ? 1 : 0); }

void ITabContentHeroInfo::Describe(Type<ITabContentHeroInfo>& t) {
    t.Base<Component>();
    t.Field("buttonExit", &ITabContentHeroInfo::buttonExit);
    t.Field("heroInfo", &ITabContentHeroInfo::heroInfo);
    t.Field("parentGo", &ITabContentHeroInfo::parentGo);
}
void ITabContentHeroInfo::OnEnable() {
    if (buttonExit) buttonExit->SetActive(true);
    if (parentGo) parentGo->SetActive(true);
    if (heroInfo) heroInfo->SetActive(false);
}
void ITabContentHeroInfo::OnDisable() {
    if (buttonExit) buttonExit->SetActive(false);
    // When two pages share a panel, the old one must be disabled before the new one is enabled, or
    // this brings the panel back beside the new page.
    if (heroInfo) heroInfo->SetActive(true);
}
