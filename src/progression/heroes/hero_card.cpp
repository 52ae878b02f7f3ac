#include "progression/heroes/hero_card.h"

#include "framework/content/resource_paths.h"
#include "framework/scene/scene_utils.h"
#include "framework/widgets/growing_list.h"
#include "player/base_user.h"

REGISTER_COMPONENT(HeroItemUI);
REGISTER_COMPONENT(RuneListHero);

void HeroItemUI::Describe(Type<HeroItemUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("img", &HeroItemUI::img);
    t.Field("lbLevel", &HeroItemUI::lbLevel);
    t.Field("levelGo", &HeroItemUI::levelGo);
    t.Field("imgLock", &HeroItemUI::imgLock);
    t.Field("ImgBadge", &HeroItemUI::ImgBadge);
    t.Field("IsSelectedGo", &HeroItemUI::IsSelectedGo);
}

void HeroItemUI::SetData(int id, Callback<int> select) {
    heroId = id;
    OnSelect = std::move(select);
    Object().name = "HeroItem" + std::to_string(id);
    RefreshData();
}

void HeroItemUI::RefreshData() {
    const HeroItem* hero = BaseUser::Instance().InfoData.GetHeroItem(heroId);
    if (!hero) return;
    img->sprite = Sprite::Find(PathUtils::HeroIcon(heroId, hero->GetSkinSelectedId()));
    lbLevel->SetText(std::to_string(std::max(hero->level, 1)));
    SetActiveLock(!hero->IsUnlock());
    if (ImgBadge) ImgBadge->SetActive(hero->GetPointSkill() > 0);
}

void HeroItemUI::SetActiveLock(bool isLocked) {
    img->isGrey = isLocked;
    levelGo->SetActive(!isLocked);
    imgLock->SetActive(isLocked);
}

void HeroItemUI::OnClickBtn() {
    BaseButtonUI::OnClickBtn();
    OnSelect(int(heroId));
}

void RuneListHero::Describe(Type<RuneListHero>& t) {
    t.Base<Component>();
    t.Field("scrollRect", &RuneListHero::scrollRect);
    t.Field("content", &RuneListHero::content);
}

void RuneListHero::SetData(Callback<int> onClick) {
    OnClick = std::move(onClick);
    items = Fill<HeroItemUI>(*content, BaseUser::Instance().InfoData.GetListHero(),
                             [this](HeroItemUI& card, int id) {
                                 card.SetData(id, {this, &RuneListHero::SelectHero});
                             });
    content->Get<Grid>()->Arrange();
}

void RuneListHero::RefeshHeroList() {
    for (const Ref<HeroItemUI>& item : items) item->RefreshData();
}
void RuneListHero::SelectHero(int heroId) {
    UpdateActiveSelect(heroId);
    OnClick(int(heroId));
}
void RuneListHero::UpdateActiveSelect(int heroId) {
    for (const Ref<HeroItemUI>& item : items) item->UpdateSelect(item->heroId == heroId);
}
void RuneListHero::ScrollTo(int heroId) {
    for (const Ref<HeroItemUI>& item : items)
        if (item->heroId == heroId) ScrollExtensions::ScrollToCenterHorizontal(*scrollRect, item->Object());
}
void RuneListHero::ScrollToEnd(bool isLast) {
    ScrollExtensions::WaitHorizontalNormalizedPositionSmooth(*scrollRect, isLast ? 1 : 0);
}

void ITabContentHeroInfo::Describe(Type<ITabContentHeroInfo>& t) {
    t.Base<Component>();
    t.Field("heroInfo", &ITabContentHeroInfo::heroInfo);
}
void ITabContentHeroInfo::OnEnable() {
    if (heroInfo) heroInfo->SetActive(false);
}
void ITabContentHeroInfo::OnDisable() {
    if (heroInfo) heroInfo->SetActive(true);
}
