// What each god of the trial asks for beyond the season: visits, damage, towers and chests.
#include <fmt/format.h>

#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/content/resource_paths.h"
#include "framework/widgets/badge.h"
#include "framework/widgets/growing_list.h"
#include "framework/widgets/tab_bar.h"
#include "modes/trial_of_gods/trial_season.h"
#include "player/base_user.h"
#include "quests/quest_manager.h"
#include "quests/quest_scene.h"
#include "rewards/hud_text.h"
#include "rewards/reward_utils.h"

// Fills the achievement list of one god at a time and pays out what is claimed from it. The scene
// picks the quests of the chosen tab's god, keeps their ids, and gives each row its quest, the
// god's name and a way to call back. A tap on a row claims the quest and gives its gifts, then
// calls the scene, which fills the rows again, queues the save and posts the badges. Both classes
// look quests up by id in this one shared list. A quest's first subject is its god, and a further
// one names the tower or the chest.
static QuestList& TrialAchievements() {
    return QuestManager::Instance().ListOf(QuestType::TrialOfGodAchievement);
}

// Beside the QuestItemUI of a row, which it tells what such a quest is about.
class TrialOfGodsItemAchievementUi final : public Component {
  public:
    static void Describe(Type<TrialOfGodsItemAchievementUi>& t) { t.Base<Component>(); }

    void SetData(const BaseQuest& quest, const std::string& nameGod, Action claimCb) {
        _claimCb = std::move(claimCb);
        Object().name = "quest_" + std::to_string(quest.id);
        QuestItemUI& row = *Get<QuestItemUI>();
        row.SetData(quest, {this, &TrialOfGodsItemAchievementUi::ClaimOnClick});
        // The description, the progress word and the sign are set after the shared row has been
        // filled, so what is set here has the last word.
        row.detailsLb->SetText(GetDesc(quest, nameGod));
        if (quest.IsReceived()) row.progressLb->SetText(LocalizeUtils::GetText(LocalizeKey::SUCCESS));
        row.sign->sprite = SignOf(quest);
    }

  private:
    struct TowerKind {
        std::string_view name, icon;
    };
    // Empty for any other.
    static TowerKind TowerOf(const BaseQuest& quest) {
        // The subject's number is the index, so the order matters: 0 is the archer, 3 the golem.
        // Another kind has to stand at the place of its own number.
        static constexpr TowerKind kTowers[] = {{LocalizeKey::ARCHER_NAME, "Towers/archer_2_icon"},
                                                {LocalizeKey::BARRACK_NAME, "Towers/barrack_2_icon"},
                                                {LocalizeKey::MAGE_NAME, "Towers/mage_2_icon"},
                                                {LocalizeKey::GOLEM_NAME, "Towers/golem_2_icon"}};
        // back() needs at least one subject, which GetDataQuest has made sure of. A negative
        // number becomes huge in the cast, so it fails the same bound test as a 4 does.
        const auto type = static_cast<size_t>(quest.subjects.back());
        return type < std::size(kTowers) ? kTowers[type] : TowerKind{};
    }

    static std::string GetDesc(const BaseQuest& quest, const std::string& god) {
        // For the texts that take the goal first and the god second. The order of the values has
        // to fit the places in the localized text.
        auto counted = [&](std::string_view key) {
            return LocalizeUtils::GetFormattedText(key, {quest.Goal(), god});
        };
        if (quest.questType == QUEST_TYPE::BUILD)
            return LocalizeUtils::GetFormattedText(
                LocalizeKey::TRIAL_OF_GODS_QUEST_BUILD_TOWER,
                {quest.Goal(), LocalizeUtils::Translate(TowerOf(quest).name), god});
        // Here the god comes before the goal, unlike in the other texts.
        if (quest.questType == QUEST_TYPE::PLAY)
            return LocalizeUtils::GetFormattedText(LocalizeKey::TRIAL_OF_GOD_QUEST_ATTACK,
                                                   {god, quest.Goal()});
        if (quest.questType != QUEST_TYPE::COUNT) return "";
        // With the god as its only subject, the quest counts damage. Otherwise the second subject
        // is the chest to be claimed, and one that is none of the three leaves the text empty.
        if (quest.subjects.size() == 1) return counted(LocalizeKey::TRIAL_OF_GOD_QUEST_DEAL_DAMAGE);
        switch (static_cast<ItemType>(quest.subjects[1])) {
            case ItemType::BronzeChest:
                return counted(LocalizeKey::TRIAL_OF_GOD_QUEST_CLAIM_BRONZE_CHEST);
            case ItemType::SilverChest:
                return counted(LocalizeKey::TRIAL_OF_GOD_QUEST_CLAIM_SILVER_CHEST);
            case ItemType::GoldChest:
                return counted(LocalizeKey::TRIAL_OF_GOD_QUEST_CLAIM_GOD_CHEST);
            default:
                return "";
        }
    }

    static const Sprite* SignOf(const BaseQuest& quest) {
        // Towers have to be tested first: a quest with a god and a tower has two subjects as well,
        // and the next line would take the tower's number for an item.
        if (quest.questType == QUEST_TYPE::BUILD) return Sprite::Find(TowerOf(quest).icon);
        if (quest.subjects.size() > 1)
            return PathUtils::GetIcon(static_cast<ItemType>(quest.subjects[1]), 0, 0, true);
        return Sprite::Find(quest.questType == QUEST_TYPE::PLAY ? "UI/trial" : "UI/sword");
    }

    void ClaimOnClick(QuestItemUI& row) {
        BaseQuest& quest = *TrialAchievements().Find(row.id);
        // A second tap on a row whose quest has been claimed ends here, before anything is rolled
        // or given.
        if (!quest.CanReceive()) return;
        // Rolled once and kept, so that the gifts given and the gifts shown are the same ones.
        const std::vector<GiftItem> gifts = RewardUtils::RollGifts(quest.RawGifts());
        // Marked before the gifts go out, so whatever reacts to them finds the quest already
        // claimed.
        quest.SetClaimed();
        RewardUtils::GiveGifts(gifts, true, AnalyticsConstants::trial_of_god_achievement);
        HudTextManager::Instance().ShowGifts(gifts);
        // The refill runs SetData on this row, which assigns _claimCb while the call is still
        // under way. The local copy keeps the running action alive.
        const Action claimed = _claimCb;  // it fills this row anew
        claimed();
    }

    Action _claimCb;
};
REGISTER_COMPONENT(TrialOfGodsItemAchievementUi);

// Opened with the index of a god's tab.
class TrialOfGodsAchievementScene final : public SSController {
  public:
    Ref<TabBar> tabBar;
    Ref<SceneObject> achievementContent;  // its first child is the model of a row
    Ref<ScrollView> scrollRect;

    static void Describe(Type<TrialOfGodsAchievementScene>& t) {
        t.Base<SSController>();
        t.Field("tabBar", &TrialOfGodsAchievementScene::tabBar);
        t.Field("achievementContent", &TrialOfGodsAchievementScene::achievementContent);
        t.Field("scrollRect", &TrialOfGodsAchievementScene::scrollRect);
        t.Action("OnTabBarChanged", &TrialOfGodsAchievementScene::OnTabBarChanged);
    }

    void OnSet(const Data& data) override {
        for (const auto& tab : tabBar->tabs)
            tab->Object().ForEach<Label>([&](Label& word) { word.SetText(NameOfTab(tab->index)); }, true);
        // No rows are filled here. They come with OnTabBarChanged, which the scene offers as an
        // action.
        tabBar->SetSelected(data.Get<int>());
    }

  private:
    static std::string NameOfTab(int index) {
        return LocalizeUtils::GetNameGod(TrialSeason::GetGodIdByStageId(index));
    }
    std::string GetCurrTabName() const { return NameOfTab(_tabIndex); }

    static std::vector<BaseQuest*> GetDataQuest(int tab) {
        // A vector of its own, so dropping the other gods' quests leaves the shared list whole.
        std::vector<BaseQuest*> quests = TrialAchievements().All();
        std::erase_if(quests, [tab](const BaseQuest* quest) {
            // The test for empty has to come first, because the next one reads subjects[0]. A
            // quest without subjects shows up under no god.
            return quest->subjects.empty() || quest->subjects[0] != TrialSeason::GetGodIdByStageId(tab);
        });
        return QuestScene::SortedQuests(std::move(quests));
    }

    void OnTabBarChanged(int index) {
        // Set before the rows are filled, since each row takes the god's name from it through
        // GetCurrTabName.
        _tabIndex = index;
        _listQuest.clear();
        // The sorting is done only here, on a change of tab. A claim fills the rows from the same
        // ids again, so their order holds until then.
        for (const BaseQuest* quest : GetDataQuest(index)) _listQuest.push_back(quest->id);
        FillAchievements();
        // Stopped before it is moved back, or a list still gliding would drift away from the top
        // again.
        scrollRect->StopMoving();
        scrollRect->SetOffset({});
    }

    // In the order in which he has found them: what he claims stays under his finger.
    void FillAchievements() {
        Fill<TrialOfGodsItemAchievementUi>(
            *achievementContent, _listQuest, [this](TrialOfGodsItemAchievementUi& row, int quest) {
                row.SetData(*TrialAchievements().Find(quest), GetCurrTabName(),
                            {this, &TrialOfGodsAchievementScene::ClaimItemCallback});
            });
        // The lobby's dot counts all gods, so each tab tells whether it is meant.
        for (const auto& tab : tabBar->tabs)
            tab->Object().GetInChildren<BadgeUI>()->UpdateBadge(
                std::ranges::any_of(GetDataQuest(tab->index), &BaseQuest::CanReceive));
    }

    // Runs from the row's claim, when the quest is already marked and the gifts are given, so the
    // rows and the tabs' badges show the new state.
    void ClaimItemCallback() {
        FillAchievements();
        BaseUser::Instance().TrialOfGodsUserData.QueueSave();
        TrialSeason::PostTrialBadges();
    }

    int _tabIndex = 0;
    std::vector<int> _listQuest;  // their ids, in the order of the rows
};
REGISTER_COMPONENT(TrialOfGodsAchievementScene);
