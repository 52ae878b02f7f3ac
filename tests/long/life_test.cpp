// A whole life with the game, by taps alone: somebody starts it for the first time, follows the lessons,
// comes back each day, takes what is free, buys only upgrades and Gale, and wins the last map of the
// campaign. Who is diligent also watches each video, digs in the mine and the cave, and dresses his heroes in
// runes.
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <nlohmann/json.hpp>

#include "battle/flow/base_game_controller.h"
#include "data/build_settings.h"
#include "data/names/scene_names.h"
#include "data/settings.h"
#include "engine/core/app.h"
#include "engine/core/random.h"
#include "engine/draw/draw.h"
#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "engine/storage/preferences.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"
#include "platform/device_clock.h"
#include "platform/local/cloud_world.h"
#include "platform/network_date.h"
#include "player/base_user.h"

namespace life {

namespace Names = SceneNameConstants;

constexpr int kLastMap = 40, kGale = 4;
constexpr std::array kTeam{0, 2, kGale};
constexpr std::array kTrees{"Archer", "Barrack", "Mage", "Golem", "Hero"};

struct Stuck : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class Player {
  public:
    Player(uint64_t seed, bool isDiligent) : isDiligent(isDiligent) {
        App::player = "sensible";  // who fights his battles
        App::seed = seed;
        otherDice.Seed(seed);
        battleDice.Seed(~seed);
        Preferences::Instance().DeleteAll();
        TutorialData::isSwitchedOff = false;
        DeviceClock::UseFrameClock(DeviceClock::kRehearsalStart);
        std::filesystem::create_directories(folder);
    }
    ~Player() {
        Stop();
        std::filesystem::remove_all(folder);
        DeviceClock::run.clear();
        DeviceClock::UseMachineClocks();
        Preferences::Instance().DeleteAll();
        App::player.clear();
    }

    // Answers on which day he has won the last map, or 0. He plays before breakfast and after dinner, and the
    // program is ended each night.
    int Live(int mostDays) {
        for (int day = 1; day <= mostDays; ++day) {
            StartGame();
            if (isDiligent) DigInTheCave();
            for (const int sitting : {4, 3}) {
                if (isDiligent && MapsWon() > 5) {
                    WatchAndDig();
                    DressHeroes();
                }
                for (int i = 0; i < sitting && MapsWon() < kLastMap; ++i) {
                    CollectAndSpend();
                    Fight(ChooseMap());
                }
                CollectAndSpend();
                if (MapsWon() == kLastMap) break;
                Do("later 12 h");
            }
            Report(day);
            if (MapsWon() == kLastMap) return day;
        }
        return 0;
    }

    // Takes all that is free each day and spends his energy, but fights no battle. Answers what he owns in
    // the end, in rubies. The tricks are switches of further starts on each day, at which he takes it all
    // again. "guest" in place of one: as somebody new who signs in for that, and out again. "restart 24": the
    // machine's clock is put so many hours further, and the machine is switched off and on; switches may
    // follow.
    double Collect(int days, const std::vector<std::string>& tricks) {
        TutorialData::isSwitchedOff = true;
        DeviceClock::run = "one that never ends";
        StartGame();
        Do("grant UnlockMapTo 12 3");
        for (int day = 0; day < days; ++day) {
            for (const std::string& trick : tricks) {
                const bool isGuest = trick == "guest", isRestart = trick.starts_with("restart");
                if (isRestart) {
                    clock += std::chrono::hours(std::stoi(trick.substr(7)));
                    DeviceClock::run += "'";
                    DeviceClock::UseFrameClock(DeviceClock::kRehearsalStart + clock);
                }
                const size_t switches = std::min(trick.find("set"), trick.size());
                StartGame(isGuest ? fmt::format("set account Guest of day {}", day) : trick.substr(switches));
                if (!isGuest) {
                    TakeAll();
                    continue;
                }
                const auto own = std::tuple(runesTaken, energyUsed, cavesVisited);
                SignIn();
                TakeAll();
                SignOut();
                std::tie(runesTaken, energyUsed, cavesVisited) = own;  // the guest has a copy of the game
            }
            StartGame();
            TakeAll();
            Do("later 24 h");
        }
        cavesVisited -= VisitsOwed();
        constexpr double kTopaz = 0.25, kRune = 55;  // in rubies
        return Rubies() + Topaz() * kTopaz + static_cast<double>(runesTaken) * kRune;
    }
    int energyUsed = 0, cavesVisited = 0;
    std::chrono::hours clock{};  // by which the machine's is ahead

  private:
    // What has come too early is waited for as soon as the network sets the machine's clock.
    int VisitsOwed() {
        DeviceClock::run += "'";
        DeviceClock::UseFrameClock(DeviceClock::kRehearsalStart);
        NetworkDate::told = DeviceClock::MachineTime;
        StartGame();
        NetworkDate::told = nullptr;
        Json day;
        BaseUser::Instance().Daily.ToJson(day);
        constexpr int kVisits = 2;  // on each day
        return kVisits * day["02"]["visits"]["early"].get<int>();
    }
    void SignIn() {
        GoTo(Names::WORLD_MAP);
        Do("tap player\nuntil sign_in\nwait 0.3\ntap sign_in\nwait 2");
        if (Shows("RequirePopupScene")) Do("tap yes\nwait 1");  // so says every guest
        if (Shows("RequirePopupBackupScene")) Do("tap device/go_on\nwait 1");
        if (!Shows("WorldMap")) Do("until touch_to_play 20\ntap touch_to_play");
    }
    void SignOut() {
        GoTo(Names::WORLD_MAP);
        Do("tap player\nuntil sign_out\nwait 0.3\ntap sign_out\nuntil yes\nwait 0.3\ntap yes\nuntil "
           "touch_to_play 20\ntap "
           "touch_to_play");
    }

    void TakeAll() {
        GoTo(Names::WORLD_MAP);
        EnergyUserData& energy = BaseUser::Instance().EnergyUserData;
        auto use = [&energy](EnergyType type) {
            const int had = energy.GetEnergy(type);
            energy.AddEnergy(type, -had);
            return had;
        };
        energyUsed += use(EnergyType::CAMPAIGN);
        cavesVisited += use(EnergyType::DAILY_DUNGEON_TOPAZ);
        WatchAndDig();
        Do("tap BtnMenuShop\nuntil ShopScene\nwait 1\ntap equipment_tab\nwait 0.5");
        for (int i = 0; i < 9 && !Shows("rune_videos_left 0 left today") &&
                        RunTransaction("tap rune_video\nuntil touch_hint 20");
             ++i)
            Do("tap veil\nuntil claim_runes 8\nwait 0.2\ntap claim_runes\nwait 0.5");
        GoTo(Names::WORLD_MAP);
        ClaimQuests();
        GoTo(Names::WORLD_MAP);
        if (RunTransaction(
                "tap EventsButton\nuntil EventScene 3\nwait 0.6\ntap bundles_tab\nwait 0.5"))  // not offline
            for (const char* period : {"daily", "weekly", "monthly"})
                if (RunTransaction(fmt::format("tap {0}_tab\nwait 0.5\ntap {0}_0/claim", period)))
                    CloseGifts();
        GoTo(Names::WORLD_MAP);
        runesTaken += BaseUser::Instance().Accessories.Runes.GetAllRunes().size();
        Do("grant RuneClearAll 0 1");  // or the bag would be full
    }

    void StartGame(const std::string& switches = "") {
        Stop();
        world.emplace();
        world->On(Turn::Draw).Add({nullptr, "Preferences", [] { Preferences::Instance().Write(); }});
        play.emplace([this](int steps) {
            const bool isFighting = BaseGameController::Instance() && !BaseGameController::IsBattleOver();
            world->RunFrame(World::kStep, isFighting ? steps * World::kMostSteps : steps);
        });
        CloudWorld::Instance().Open(folder + "/cloud.db", false);
        Do(switches);
        LoadScene("Boot", world->Root());
        Do("until touch_to_play\ntap touch_to_play");
        if (isDiligent) Do("set ads watch");
    }
    void Stop() {
        play.reset();
        world.reset();
        BaseUser::Forget();
        TimeManager::Reset();
    }

    void Do(const std::string& steps) {
        const std::string reason = play->RunText("life", steps);
        if (!reason.empty()) throw Stuck(reason);
    }
    // Whether it could be done. What the game itself reports as a fault is one all the same.
    bool RunTransaction(const std::string& step) {
        const std::string reason = play->RunText("life", step);
        if (reason.find("the log says") != reason.npos) throw Stuck(reason);
        return reason.empty();
    }
    bool Shows(const std::string& what) { return RunTransaction("expect " + what); }

    static ProgressRecord& PlayerProgress() { return BaseUser::Instance().ProgressData; }
    static int Rubies() { return static_cast<int>(BaseUser::Instance().MoneyData.Ruby()); }
    static double Topaz() { return BaseUser::Instance().MoneyData.Topaz(); }
    static int Stars() { return BaseUser::Instance().MoneyData.Star(); }
    static int MapsWon() { return std::max(PlayerProgress().LastMapWon(), 0); }

    // Follows the hand, lets a battle end and closes what opens by itself, until nothing more comes there.
    void GoTo(std::string_view place) {
        constexpr int kQuiet = 12, kPatience = 5000;  // half seconds: what he has won comes first
        const SSSceneManager& scenes = SSSceneManager::Instance();
        for (int turn = 0, quiet = 0; quiet < kQuiet; ++turn) {
            const std::string screen = scenes.GetCurrentScreen();
            if (turn == kPatience) throw Stuck(fmt::format("no way from {} to {}", screen, place));
            const bool isBusy = scenes.IsBusy() || scenes.IsShowLoading();
            quiet = !isBusy && screen == place ? quiet + 1 : 0;
            if (Shows("hand")) {
                Do("tap hand");
                quiet = 0;
            } else if (!isBusy && Shows("hint_sheet")) {
                Do("tap hint_sheet");
                quiet = 0;
            } else if (isBusy || screen == place || screen == Names::GAME_PLAY ||
                       screen == Names::NOTIFY_POPUP || scenes.tutorialUi->IsInTutorial()) {
                Do("wait 0.5");  // a notice goes by itself, and the back key means what lies under it
            } else if (screen == Names::REWARD_POPUP) {
                Do("wait 3");
                if (isDiligent && MapsWon() > 5 && Shows("VideoButton")) {
                    Do("tap VideoButton");
                    CloseGifts();
                }
                if (!Shows("hand")) Do("tap RewardPopupScene/HomeButton");
            } else if (screen == Names::GIFT_CALENDAR) {
                TakeDailyGift();
            } else {
                Do("back");
            }
        }
    }

    // ---- what is free ----

    void TakeDailyGift() {
        Do("wait 1");
        for (int day = 1; day <= 7; ++day)
            if (Shows(fmt::format("day_{}/dot", day))) {
                Do(fmt::format("tap day_{}", day));
                AcceptGifts();
                break;
            }
        Do("back");
    }
    // A video would double some of them.
    void AcceptGifts() {
        if (Shows("RequirePopupAdsIngameScene"))
            Do(isDiligent ? "tap RequirePopupAdsIngameScene/yes" : "tap RequirePopupAdsIngameScene/no");
        CloseGifts();
    }
    void CloseGifts() {
        Do("wait 0.5");
        if (Shows("RewardGiftPopupScene")) Do("wait 0.5\nback");
    }

    // The wheel, the gifts for videos, the topaz mine and the free rune.
    void WatchAndDig() {
        GoTo(Names::WORLD_MAP);
        OpenFolded("SpinButton", "SpinScene");
        if (Shows("spins_left 1") &&
            RunTransaction("tap spin\nuntil glow 10")) {  // without a network there are no videos
            Do("back");
            CloseGifts();
        }
        GoTo(Names::WORLD_MAP);
        for (int video = 1; video <= 3; ++video) {
            OpenFolded("VideosButton", "RewardVideoScene");
            // A question may lie over it first.
            if (Shows(fmt::format("video_{}/next", video)) &&
                !RunTransaction(fmt::format("wait 1.5\ntap video_{}/watch", video)))
                RunTransaction(fmt::format("back\nwait 0.5\ntap video_{}/watch", video));
            GoTo(Names::WORLD_MAP);
        }
        OpenFolded("MineButton", "CrystalMinePopup");
        if (!RunTransaction("tap double")) RunTransaction("tap collect");
        CloseGifts();
        GoTo(Names::WORLD_MAP);

        Do("tap BtnMenuShop\nuntil ShopScene\nwait 1\ntap equipment_tab\nwait 0.5");
        if (Shows("summon_one/buy/label Free") && RunTransaction("tap summon_one/buy\nuntil touch_hint 8"))
            Do("tap veil\nuntil claim_runes 8\nwait 0.2\ntap "
               "claim_runes");
        GoTo(Names::WORLD_MAP);
    }
    void OpenHeroRoom() {
        constexpr const char* kOpen = "tap BtnMenuHero\nuntil HeroScene\nwait 0.5";
        Do(kOpen);
        if (!Shows("hint_sheet")) return;
        GoTo(Names::WORLD_MAP);  // by way of his first skill
        Do(kOpen);
    }
    void DressHeroes() {
        OpenHeroRoom();
        for (const int hero : kTeam)
            if (PlayerProgress().HasHero(hero)) WearRunes(hero);
        GoTo(Names::WORLD_MAP);
    }
    void OpenFolded(std::string_view button, std::string_view scene) {
        if (!Shows(std::string(button))) Do("tap MoreButton\nwait 0.5");
        Do(fmt::format("tap {}\nuntil {}\nwait 1", button, scene));
    }

    // The best he has. Half of his topaz makes the weakest of them stronger, the rest is for the next hero.
    void WearRunes(int hero) {
        constexpr int kDearestTry = 120, kMostTries = 200;
        Do(fmt::format("tap HeroItem{}\ntap runes_tab\nwait 0.3", hero));
        RunTransaction("tap AutoEquipButton");
        const double kept = Topaz() / 2;
        for (int i = 0; i < kMostTries && Topaz() - kept > kDearestTry; ++i) {
            const int slot = WeakestRune(hero);
            if (slot < 0) break;
            if (!RunTransaction(
                    fmt::format("tap RuneSlot{}\ntap EnhanceButton\ntap EnhanceOnceButton", slot))) {
                GoTo(Names::HERO_ROOM);  // a finished rune is celebrated first
                Do("tap runes_tab");
            }
            Do("wait 0.3");
        }
        GoTo(Names::HERO_ROOM);
    }
    static int WeakestRune(int hero) {
        const RuneData& runes = BaseUser::Instance().Accessories.Runes;
        int weakest = -1, least = BuildSettings::Instance().LimitMaxEnhanceRune;
        for (int slot = 0; slot < 6; ++slot)
            if (const RuneItem* rune = runes.GetHeroRune(hero, slot); rune && rune->level < least) {
                least = rune->level;
                weakest = slot;
            }
        return weakest;
    }

    void DigInTheCave() {
        GoTo(Names::WORLD_MAP);
        if (MapsWon() <= 5) return;
        for (int battle = 0; battle < 2; ++battle) {
            Do("tap DungeonButton\nuntil DailyDungeonScene\nwait 0.5");
            Do("tap dungeon_tab/enter\nwait 0.3");
            const char* door = MapsWon() >= 35 && !Shows("challenge/lock")   ? "challenge"
                               : MapsWon() >= 15 && !Shows("nightmare/lock") ? "nightmare"
                                                                             : "normal";
            if (!RunTransaction(fmt::format("tap {}/go\nuntil SelectHeroScene/title 3\nwait 0.5", door)))
                break;  // tired
            for (int slot = 0; slot < static_cast<int>(kTeam.size());
                 ++slot)  // the first time nobody is chosen
                if (const int hero = kTeam[slot];
                    PlayerProgress().HasHero(hero) && !Shows(fmt::format("HeroSlot{}", slot)))
                    Do(fmt::format("tap HeroItem{}", hero));
            Do("tap StartButton\nuntil GoldLabel 20");
            GoTo(Names::REWARD_POPUP);
            GoTo(Names::WORLD_MAP);
        }
        GoTo(Names::WORLD_MAP);
    }

    void ClaimQuests() {
        if (!Shows("QuestButton/dot")) return;
        Do("tap QuestButton\nuntil QuestScene\nwait 0.5");
        for (const char* page : {"daily", "weekly", "achievements"}) {
            Do(fmt::format("tap {}_tab", page));
            while (ClaimQuest(page)) AcceptGifts();
        }
        Do("back");
    }
    // What is done stands first in the list.
    bool ClaimQuest(std::string_view page) {
        constexpr int kQuests = 36;
        for (int quest = 0; quest < kQuests; ++quest)
            if (const std::string row = fmt::format("{}/quest_{}", page, quest);
                Shows(row + "/full") && Shows(row + "/claim") && RunTransaction("tap " + row + "/claim"))
                return true;
        return false;
    }

    // ---- what he buys ----

    void CollectAndSpend() {
        constexpr int kGalePrice = 400, kFirstUpgrades = 5;  // the maps won with them alone
        GoTo(Names::WORLD_MAP);
        ClaimQuests();
        const bool wantsGale = !PlayerProgress().HasHero(kGale) && MapsWon() >= 2;
        if (wantsGale && MapsWon() >= kFirstUpgrades && Rubies() < kGalePrice) return;

        OpenHeroRoom();
        if (wantsGale && Rubies() >= kGalePrice) {
            Buy(fmt::format("tap HeroItem{}\ntap UnlockButton\ntap RequirePopupScene/yes", kGale));
            GoTo(Names::HERO_ROOM);
        }
        for (const int hero : kTeam)
            if (PlayerProgress().HasHero(hero)) Train(hero);
        Do("back");
        GoTo(Names::WORLD_MAP);

        if (NextUpgrade().empty()) return;
        Do("tap BtnMenuUpgrade\nuntil UpgradeScene\nwait 0.5");
        for (std::string node; !(node = NextUpgrade()).empty();)
            Buy("tap " + node + "\ntap BuyUpgradeButton");
        Do("back");
        GoTo(Names::WORLD_MAP);
    }

    void Buy(const std::string& steps) {
        const int before = Rubies();
        Do(steps);
        if (Play::FindShown("RequirePopupScene/yes")) Do("tap RequirePopupScene/yes");  // it costs much
        spent += before - Rubies();
        ++bought;
    }

    // Buys his next level when he is nearly there, and learns his skills.
    void Train(int hero) {
        constexpr int kBargain = 40;
        Do(fmt::format("tap HeroItem{}", hero));
        while (Shows("LevelUpButton") &&
               Shows(fmt::format("level_price <= {}", std::min(Rubies(), kBargain)))) {
            Buy("tap LevelUpButton\ntap RequirePopupScene/yes");
            GoTo(Names::HERO_ROOM);
        }
        if (SkillToLearn(hero) < 0) return;
        Do("tap skills_tab");
        while (SkillToLearn(hero) >= 0) Do(fmt::format("tap train_{}\ntap TrainButton", SkillToLearn(hero)));
        Do("back");
    }
    // The least trained one, when he has a point for it and his level allows more; else -1.
    static int SkillToLearn(int hero) {
        const HeroItem& item = *PlayerProgress().GetHeroItem(hero);
        int least = 0;
        for (int i = 1; i < 4; ++i)
            if (item.GetSkill(i)->level < item.GetSkill(least)->level) least = i;
        const int level = item.GetSkill(least)->level;
        const bool isOpen = level < BuildSettings::Instance().LimitMaxSkillHero && item.level >= 5 * level;
        return item.SkillPointsLeft() > 0 && isOpen ? least : -1;
    }

    // The cheapest one that his stars allow, if he can pay it.
    static std::string NextUpgrade() {
        const auto& prices = Settings<UpgradeSettings>();
        for (int level = 0; level < 5 && prices.GetCost(StarType::NORMAL, level + 1) <= Rubies(); ++level)
            for (int node = 0; node < 5; ++node)
                for (size_t tree = 0; tree < kTrees.size(); ++tree) {
                    const Upgrade& upgrade = PlayerProgress().TowerUpgrades[tree];
                    if (node <= upgrade.level && upgrade.GetItemLevel(node) == level &&
                        Stars() >= prices.GetStar(StarType::NORMAL, node, level))
                        return fmt::format("{}Upgrades/node_{}", kTrees[tree], node);
                }
        return "";
    }

    // ---- his battles ----

    // The next one. The more often he has lost there, the more he buys before he tries again, but he does not
    // stay away for days; he earns it on the last map that he wins safely.
    int ChooseMap() {
        constexpr int kSafely = 2;  // stars
        constexpr int kPatience = 3;
        const int next = MapsWon() + 1;
        if (bought >= std::min(defeats, kPatience)) return next;
        int map = MapsWon();
        while (map > 1 && PlayerProgress().GetMap(map)->star < kSafely) --map;
        return map;
    }

    void Fight(int map) {
        const int won = MapsWon();
        TapStage(map);
        Do("wait 0.5\ntap Difficulty0");
        if (PlayerProgress().HasHero(kGale) && !Shows("HeroSlot2")) Do(fmt::format("tap HeroItem{}", kGale));
        Do("tap StartButton\nuntil GoldLabel 20");
        GoTo(Names::REWARD_POPUP);
        ++battles;
        if (map <= won) return;
        defeats = MapsWon() > won ? 0 : defeats + 1;
        bought = 0;
    }

    // Draws the world along until the stage can be touched.
    void TapStage(int map) {
        const std::string flag = fmt::format("Stage{}", map);
        for (int turn = 0; turn < 40; ++turn) {
            if (RunTransaction("tap " + flag) && RunTransaction("until SelectHeroScene 2")) return;
            Vec2 place;
            Play::PlaceToTap(*world->Find(flag), place);
            Do(place.x < Screen::Size().x / 2 ? "drag 490 400 790 400" : "drag 790 400 490 400");
            Do("wait 0.5");
        }
        throw Stuck("there is no way to " + flag);
    }

    void Report(int day) const {
        int upgrades = 0;
        for (const Upgrade& tree : PlayerProgress().TowerUpgrades)
            for (int node = 0; node < 5; ++node) upgrades += tree.GetItemLevel(node);
        std::string levels;
        for (const int hero : kTeam) levels += fmt::format(" {}", PlayerProgress().GetLevelHero(hero));
        fmt::print(
            "day {}: map {}, {} stars, {} battles, {} rubies earned, {} spent, {} upgrades, heroes{}\n", day,
            MapsWon(), Stars(), battles, spent + Rubies(), spent, upgrades, levels);
        std::fflush(stdout);
    }

    // The cloud's, between two starts.
    const std::string folder = std::filesystem::temp_directory_path() / fmt::format("life{}", getpid());
    const bool isDiligent;
    std::optional<World> world;
    std::optional<Play> play;
    int battles = 0, spent = 0;
    int defeats = 0;  // on the next map
    int bought = 0;   // since the last of them
    size_t runesTaken = 0;
};

// Luck makes a life up to four days shorter or longer, so five of them count.
float AverageDay(bool isDiligent) {
    constexpr int kLives = 5, kMostDays = 40;
    int days = 0;
    for (int seed = 1; seed <= kLives; ++seed) {
        try {
            const int day = Player(static_cast<uint64_t>(seed), isDiligent).Live(kMostDays);
            days += day > 0 ? day : kMostDays;
        } catch (const Stuck& stuck) {
            ADD_FAILURE() << stuck.what();
        }
    }
    return static_cast<float>(days) / kLives;
}

TEST(LongLife, WhoBuysOnlyUpgradesAndGaleNeedsThreeToFourWeeks) {
    const float day = AverageDay(false);
    EXPECT_GE(day, 18);
    EXPECT_LE(day, 28);
}

TEST(LongLife, WhoTurnsClockNetworkAndAccountsGetsNoMoreThanWhoComesByEachDay) {
    constexpr int kDays = 30;
    auto live = [&](const std::vector<std::string>& tricks) {
        Player player(1, true);
        const double free = player.Collect(kDays, tricks);
        return std::tuple(free, player.energyUsed, player.cavesVisited);
    };
    const auto [free, energy, caves] = live({});
    const std::vector<std::string> kTricks[] = {
        {"restart 24", "restart 24", "restart 24"},
        {"restart 12", "restart -12", "restart 12", "restart -12"},
        {"restart 13", "restart 2", "restart -2", "restart 2", "restart -2", "restart -13"},  // midnight
        {"restart 2400", "restart -2400"},
        {"restart 744", "restart 744", "restart 744"},
        {"set machine +1d", "set machine +2d", "set machine +9d"},
        {"set machine +15h", "set machine +0h", "set machine +15h", "set machine +0h"},
        {"set machine +30h", "set machine -30h", "set machine +30h", "set machine -30h"},
        {"set network off\nset clock +3h", "set network off\nset clock +1d",
         "set network off\nset clock +0h"},
        {"restart 48 set network off", "restart -48", "restart 48 set network off", "restart -48"},
        {"restart -3 set network off", "restart 2 set network off", "restart 1"},
        {"guest", "set network off", "guest"},
    };
    for (const std::vector<std::string>& tricks : kTricks) {
        const auto [freeOfTricks, energyOfTricks, cavesOfTricks] = live(tricks);
        fmt::print("a month of what is free: {} rubies; with {}: {}, {} energy, {} visits to the cave\n",
                   free, tricks[0], freeOfTricks, energyOfTricks, cavesOfTricks);
        EXPECT_LT(freeOfTricks, 1.1 * free) << tricks[0];
        EXPECT_LT(cavesOfTricks, 1.1 * caves) << tricks[0];
        // Somebody honest who comes as often, with hours in between, finds it full each time. Without a
        // network nobody can tell the two apart, and neither gets more than time brings.
        const int visits = static_cast<int>(tricks.size()) + 1;
        EXPECT_LE(energyOfTricks, visits * energy) << tricks[0];
    }
}

TEST(LongLife, WhoTakesAllThatIsFreeNeedsMoreThanTwo) { EXPECT_GE(AverageDay(true), 16); }

}  // namespace life
