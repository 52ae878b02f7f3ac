#include "progression/heroes/hero_skins.h"

#include "data/names/analytics_names.h"
#include "data/player_changed.h"
#include "data/records/heroes.h"
#include "data/records/shop.h"
#include "data/text/localize_utils.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/popup_utils.h"
#include "framework/widgets/growing_list.h"
#include "player/base_user.h"
#include "progression/heroes/splash_art.h"
#include "shop/rewards/reward_utils.h"

REGISTER_COMPONENT(SkinItemUI);
REGISTER_COMPONENT(ContentSkinHero);

void SkinItemUI::Describe(Type<SkinItemUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("_selectObject", &SkinItemUI::_selectObject);
    t.Field("equipGo", &SkinItemUI::equipGo);
    t.Field("heroIcon", &SkinItemUI::heroIcon);
    t.Field("frame", &SkinItemUI::frame);
    t.Field("frames", &SkinItemUI::frames);
}

void SkinItemUI::SetData(int heroId, int skinId, int rarity, bool isSelected) {
    Object().name = "SkinItem" + std::to_string(skinId);
    heroIcon->sprite = Sprite::Find(PathUtils::HeroIcon(heroId, skinId));
    frame->sprite =
        frames.at(static_cast<size_t>(std::clamp(rarity, 0, static_cast<int>(frames.size()) - 1)));
    _selectObject->SetActive(isSelected);
    equipGo->SetActive(BaseUser::Instance().Accessories.GetSkinIdCurrent(heroId) == skinId);
}

void ContentSkinHero::Describe(Type<ContentSkinHero>& t) {
    t.Base<ITabContentHeroInfo>();
    t.Field("skinParent", &ContentSkinHero::skinParent);
    t.Field("_splashArtImage", &ContentSkinHero::_splashArtImage);
    t.Field("_skinNameText", &ContentSkinHero::_skinNameText);
    t.Field("skinRarity", &ContentSkinHero::skinRarity);
    t.Field("_bonusStatsUIView", &ContentSkinHero::_bonusStatsUIView);
    t.Field("_equipButton", &ContentSkinHero::_equipButton);
    t.Field("buttonBuyTopaz", &ContentSkinHero::buttonBuyTopaz);
    t.Field("topazPrice", &ContentSkinHero::topazPrice);
    t.Field("status", &ContentSkinHero::status);
    t.Action("Equip", &ContentSkinHero::Equip);
    t.Action("BuyTopaz", &ContentSkinHero::BuyTopaz);
}

// Whoever leaves without buying sees the hero as he is.
void ContentSkinHero::OnDisable() {
    if (heroId >= 0) Show(BaseUser::Instance().Accessories.GetSkinIdCurrent(heroId));
    heroId = -1;
    ITabContentHeroInfo::OnDisable();
}

void ContentSkinHero::Show(int skinId) { _splashArtImage->SetData(heroId, skinId); }

const UnlockHeroSkinItemData* ContentSkinHero::FindBundle(int skinId) const {
    for (const auto* row : BaseData::Instance().GetAllLocalData<LocalDataType::UNLOCK_HERO_SKIN>())
        if (row->skinId == skinId && static_cast<int>(GetHeroType(row->itemSkinType)) == heroId) return row;
    return nullptr;
}
const HeroSkinData* ContentSkinHero::FindSkin() const {
    for (const auto* skin : BaseData::Instance().GetAllLocalData<LocalDataType::HERO_SKIN>())
        if (skin->heroId == heroId && skin->skinId == selected) return skin;
    return nullptr;
}

void ContentSkinHero::SetData(int id) {
    if (id != heroId) selected = BaseUser::Instance().Accessories.GetSkinIdCurrent(id);
    heroId = id;
    std::vector<int> skins;
    for (const auto* skin : BaseData::Instance().GetAllLocalData<LocalDataType::HERO_SKIN>())
        if (skin->heroId == heroId) skins.push_back(skin->skinId);
    std::sort(skins.begin(), skins.end());
    Fill<SkinItemUI>(*skinParent, skins, [this](SkinItemUI& card, int skinId) {
        const auto* bundle = FindBundle(skinId);
        card.SetData(heroId, skinId, bundle ? bundle->skinRarity : 0, skinId == selected);
        card.SetCallbackData({this, &ContentSkinHero::HandleOnClick}, skinId);
    });
    StatusSkinHandle();
}

void ContentSkinHero::HandleOnClick(const Data& skinId) {
    selected = skinId.Get<int>();
    SetData(heroId);
}

// One line for each number that the look adds to.
static std::string GetBonusStats(const HeroSkinData& skin) {
    struct Bonus {
        StatType stat;
        float value;
        const char* format;
    };
    const Bonus bonuses[] = {{StatType::ARMOR, skin.armor, "+{0:0.##}"},
                             {StatType::ATTACK_RANGE, skin.range * 100, "+{0:0.##}%"},
                             {StatType::ATTACK_SPEED, skin.attackSpeed * 100, "+{0:0.##}%"},
                             {StatType::CRIT_DAMAGE, skin.critDamage * 100, "+{0:0.##}%"},
                             {StatType::CRIT_RATE, skin.critRate * 100, "+{0:0.##}%"},
                             {StatType::DAMAGE, skin.damage, "+{0:0.##}"},
                             {StatType::HEALTH, skin.health, "+{0:0.##}"},
                             {StatType::HP_REGEN, skin.healthRegen, "+{0:0.##}"},
                             {StatType::LIFE_STEAL, skin.lifeSteal * 100, "+{0:0.##}%"},
                             {StatType::MOVE_SPEED, skin.movementSpeed * 100, "+{0:0.##}%"},
                             {StatType::RESISTANCE, skin.magicResistance, "+{0:0.##}"},
                             {StatType::SKILL_COOLDOWN, skin.skillCooldown * 100, "-{0:0.##}%"},
                             {StatType::TIME_RESPAWN, std::abs(skin.respawnTime), "-{0:0.##}s"}};
    std::string text;
    for (const Bonus& bonus : bonuses) {
        if (bonus.value <= 0) continue;
        text += (text.empty() ? "" : "\n") + LocalizeUtils::GetStatName(bonus.stat) + ": " +
                TryFormat(bonus.format, {bonus.value}).value_or("");
    }
    return text;
}

void ContentSkinHero::StatusSkinHandle() {
    const BaseUser& user = BaseUser::Instance();
    const auto* skin = FindSkin();
    const auto* bundle = FindBundle(selected);
    Show(selected);
    _skinNameText->SetText(LocalizeUtils::GetHeroSkinName(heroId, selected));
    _bonusStatsUIView->SetText(skin ? GetBonusStats(*skin) : "");
    _bonusStatsUIView->Object().SetActive(!_bonusStatsUIView->Text().empty());

    // The colours that the frames have, darker.
    static constexpr const char* kRarities[] = {
        "hero/default_skin", "<color='#108C00'>hero/rare_skin", "<color='#8200DB'>hero/epic_skin",
        "<color='#CF6A32'>hero/legend_skin", "<color='#AA0000'>hero/special_skin"};
    const int rarity = bundle ? std::clamp(bundle->skinRarity, 0, 4) : 0;
    const std::string_view word = kRarities[rarity];
    const size_t key = word.find("hero/");
    skinRarity->SetText(std::string(word.substr(0, key)) + LocalizeUtils::GetText(word.substr(key)) +
                        (key > 0 ? "</color>" : ""));

    const bool isOwned = user.Accessories.CheckSkinOwner(heroId, selected);
    const bool isWorn = user.Accessories.GetSkinIdCurrent(heroId) == selected;
    const bool isHeroThere = user.InfoData.CheckUnlockHero(heroId);
    const bool isForSale = !isOwned && bundle && !bundle->isLock && bundle->topazPrice > 0;
    _equipButton->SetActive(isOwned && !isWorn && isHeroThere);
    buttonBuyTopaz->SetActive(isForSale);
    if (isForSale) topazPrice->SetText(std::to_string(bundle->topazPrice));
    status->SetText(isWorn                                  ? LocalizeUtils::GetText("hero/equipped")
                    : isForSale || (isOwned && isHeroThere) ? ""
                    : isOwned                               ? LocalizeUtils::GetText("hero/require_unlock")
                                                            : LocalizeUtils::GetText("popup/event_only"));
}

void ContentSkinHero::Equip() {
    Accessory& accessories = BaseUser::Instance().Accessories;
    if (!accessories.SetSkinIdCurrent(heroId, selected)) return;
    accessories.AddStackSaveData();
    PlayerChanged::Run();
    SetData(heroId);
    PostEvent(this, EventID::HeroChangeSkin, heroId);
}

void ContentSkinHero::BuyTopaz() {
    const auto* bundle = FindBundle(selected);
    if (!bundle) return;
    const BaseItem price(0, bundle->topazPrice, ItemType::Topaz);
    if (!BaseUser::Instance().MoneyData.CheckCanBuyItem(price, true)) return;
    auto answer = [this, price, skin = BaseItem(bundle->id, 1, bundle->itemSkinType)](bool isSure) {
        if (!isSure) return;
        RewardUtils::AddSpentData(price, true, AnalyticsConstants::skin);
        RewardUtils::AddData(skin, true, AnalyticsConstants::skin);
        Equip();
    };
    PopUpUtils::ShowRequirePopup(LocalizeUtils::GetText("popup/require_buy_skin"),
                                 {this, "BuyTopaz", answer});
}
