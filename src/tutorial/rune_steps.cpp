// The lessons of the runes: the player summons some in the shop, lets two heroes wear them, and enhances one.
#include "data/hero_type.h"
#include "data/names/scene_names.h"
#include "progression/heroes/hero_scene.h"
#include "progression/runes/rune_bag.h"
#include "progression/runes/rune_enhance.h"
#include "progression/runes/rune_menu.h"
#include "progression/runes/rune_page.h"
#include "progression/runes/rune_slots.h"
#include "shop/screen/rune_chest.h"
#include "shop/screen/rune_summon.h"
#include "shop/screen/shop_scene.h"
#include "shop/screen/shop_tabs.h"
#include "tutorial/finding_objects.h"
#include "tutorial/tutorial_manager.h"
#include "tutorial/tutorial_step.h"
#include "tutorial/tutorial_ui.h"

using namespace AnyTutorialConstants;

// Compares the tab's own index, not its place in the bar, so the bar may list its tabs in another
// order. A bar without that index gives nullptr.
static SceneObject* TabOf(const TabBar& bar, int index) {
    for (const Ref<TabBarTab>& tab : bar.tabs)
        if (tab->index == index) return &tab->button->Object();
    return nullptr;
}

// ---- in the shop ----

static constexpr int kRuneGroup = static_cast<int>(ShopTabMainType::Equipment);

// Takes a plain function pointer, so the lambdas handed in cannot capture anything; what they need
// has to come from the shop they are given.
static auto InShop(SceneObject* (*find)(ShopScene&)) {
    return On(FindingObjects::FindShopSceneController, find);
}

// With the price that his new keys make.
static void OpenSummons() {
    if (ShopScene* shop = FindingObjects::FindShopSceneController())
        shop->SelectTab(kRuneGroup, static_cast<int>(SubTabEquipment::Rune));
}

// The chest's own veil leaves the way out of the shop open, so the layer takes the touch and passes it on.
static void TurnCards() {
    if (ShopScene* shop = FindingObjects::FindShopSceneController()) shop->runePage->veil->button->click();
}

// The delay belongs to the manager, and Cancel drops the manager's timers. A step that starts
// within these 0.3 seconds therefore takes the place of the wearing lesson instead of being cut
// off by it.
static void BeginWearLesson() {
    TutorialManager& manager = TutorialManager::Instance();
    manager.InvokeDelay({&manager, "dress up", [&manager] { manager.ExecuteStepTutorial(DIALOG_LUCIUS_6); }},
                        0.3f);
}

// ---- in the hero room ----

static auto InRoom(SceneObject* (*find)(HeroScene&)) {
    return On(FindingObjects::FindHeroSceneController, find);
}

static StepRow RuneTabStep(int id, float wait) {
    return {.id = id, .wait = wait, .target = InRoom([](HeroScene& room) { return TabOf(*room.tabBar, 2); })};
}

// Used for Lucius and again for Daena with different ids, since the factory keeps one step per id
// and a second row with the same id would replace the first.
static StepRow AutoEquipStep(int id) {
    return {.id = id, .target = InRoom([](HeroScene& room) {
                          return &room._runeSceneContent->runeContent->autoEquip->Object();
                      })};
}

static StepRow ClosePageStep(int id) {
    return {.id = id,
            .target = InRoom([](HeroScene& room) { return room._runeSceneContent->buttonExit.Get(); })};
}

// Not a mere search: it also takes the lock image off the card it finds, and does so again
// whenever the target is asked for. Without a matching card it gives nullptr and changes nothing.
static SceneObject* DaenasCard(HeroScene& room) {
    for (const Ref<HeroItemUI>& card : room._heroList->items) {
        if (!card->CheckHeroExists(static_cast<int>(HeroType::Daena))) continue;
        card->SetActiveImageLock(false);
        return &card->Object();
    }
    return nullptr;
}

static SceneObject* FirstRuneSlot(HeroScene& room) {
    return &room._runeSceneContent->runePanels->runeHeroContent->RunesUI.at(0)->Object();
}

// One number picks both the button in the left menu and the panel it belongs to, so both lists
// have to keep the order of RuneReport. If one were reordered alone, the hand would point into a
// panel other than the one opened.
static constexpr auto kEnhancing = static_cast<size_t>(RuneReport::Enhance);

static SceneObject* EnhanceButton(HeroScene& room) {
    return &room._runeSceneContent->menuLeft->buttons.at(kEnhancing)->Object();
}

static SceneObject* EnhanceOnceButton(HeroScene& room) {
    const RuneContentUI& panel = *room._runeSceneContent->runePanels->Items.at(kEnhancing);
    return &panel.Get<RuneEnhanceContent>()->enhanceOnceBtn->Object();
}

// The rows stand in playing order for the reader, but the order does not lead the player. The
// factory files them by id, and GoToNextStep takes the id plus one unless the step's data names
// another. A new row therefore needs a fitting id, not just a fitting place.
std::vector<StepRow> RuneSteps() {
    using enum StepThen;
    // The runes come off at this door, so both heroes enter the room with empty slots and each of
    // the two auto-equip steps has something to put on.
    StepRow visitHeroes = DoorStep(FOCUS_HERO_ROOM, FindingObjects::FindButtonHero);
    visitHeroes.end = TutorialManager::UnequipRunesOfLuciusAndDaena;
    // Leaving completes the summoning group, after which kSummonLesson is no longer due.
    // BeginWearLesson then goes straight on to the wearing; if that is broken off, kWearLesson
    // takes it up at the next visit to the map.
    StepRow leaveShop = ExitStep(FOCUS_BUTTON_BACK_SHOP, SceneNameConstants::SHOP, SUMMON_RUNES_GROUP);
    leaveShop.end = BeginWearLesson;
    // The enhancing group is completed at the confirm button, not at the exit as with the other
    // two lessons, so the last exit passes -1. A player who breaks off after enhancing is not
    // asked to enhance again.
    return {
        // ---- summoning ----
        {.id = DIALOG_DAENA_2},
        {.id = DIALOG_LUCIUS_4},
        {.id = DIALOG_DAENA_3},
        {.id = DIALOG_LUCIUS_5},
        DoorStep(FOCUS_SHOP_TAB, FindingObjects::FindButtonShop),
        {.id = FOCUS_EQUIP_TAB,
         .begin = TutorialManager::ReplaceRunesByKeys,
         .wait = 0.3f,
         .target = InShop([](ShopScene& shop) { return TabOf(*shop.tabBar, kRuneGroup); })},
        {.id = FOCUS_GACHA_10,
         .begin = OpenSummons,
         .target = InShop([](ShopScene& shop) { return &shop.runePage->Items.at(1)->buttonUI->Object(); }),
         .then = Awaits},
        {.id = FOCUS_OPEN_CARD,
         .wait = 0.65f,
         .target = [] { return TutorialUi::Instance().blockRegion.Get(); },
         .offset = {300, -40},
         .end = TurnCards,
         .then = Awaits},
        {.id = FOCUS_CONFIRM_BUTTON,
         .target = InShop([](ShopScene& shop) { return &shop.runePage->claimButton->Object(); })},
        leaveShop,

        // ---- wearing ----
        {.id = DIALOG_LUCIUS_6},
        visitHeroes,
        RuneTabStep(FOCUS_RUNE_TAB, 1),
        AutoEquipStep(FOCUS_AUTO_EQUIP_RUNE),
        ClosePageStep(FOCUS_BUTTON_BACK),
        {.id = FOCUS_TAB_HERO_DAENA, .wait = 0.5f, .target = InRoom(DaenasCard)},
        RuneTabStep(FOCUS_RUNE_TAB_1, 0),
        AutoEquipStep(FOCUS_AUTO_EQUIP_RUNE_1),
        ClosePageStep(FOCUS_BUTTON_BACK_1),
        ExitStep(FOCUS_BUTTON_CLOSE_HERO_ROOM, SceneNameConstants::HERO_ROOM, WEAR_RUNES_GROUP),

        // ---- enhancing ----
        DoorStep(FOCUS_HERO_ROOM_1, FindingObjects::FindButtonHero),
        RuneTabStep(FOCUS_RUNE_TAB_2, 0.5f),
        {.id = FOCUS_RUNE_ENHANCE, .target = InRoom(FirstRuneSlot)},
        {.id = FOCUS_BUTTON_ENHANCE, .target = InRoom(EnhanceButton), .clicksItselfAfter = 5},
        {.id = FOCUS_BUTTON_CONFIRM_ENHANCE,
         .target = InRoom(EnhanceOnceButton),
         .clicksItselfAfter = 5,
         .lingers = 3,
         .completesGroup = ENHANCE_RUNE_GROUP},
        ClosePageStep(FOCUS_BUTTON_BACK_2),
        ExitStep(FOCUS_BUTTON_CLOSE_HERO_ROOM_1, SceneNameConstants::HERO_ROOM, -1),
    };
}
