// Fights every battle that opens in the user's place, with the same orders, so that balance can be measured
// and long runs need nobody: game --player sensible. After each battle it prints how it went.
//
// Words after his name change his habits: "sensible,towers=AG,buysBestValue=1" builds archers and golems in
// turn, and buys what gives most for its gold. What he did by such habits is counted, so that one knows it
// was done.
#pragma once
#include <map>

#include "engine/core/random.h"
#include "engine/scene/object.h"

class BaseTower;
class HeroButton;
class TowerPointController;
struct BattleResult;

class RobotPlayer : public Component {
  public:
    // How he plays. Towers and their types are letters: archer, barrack, mage, golem, dragon.
    struct Habits {
        std::string name;
        std::string towers = "ABMAGAMBAGMAAM";  // in the order in which they are built; empty for any
        float idle = 0.08f;                     // the part of the gold that lies about
        float call = 0.3f;                      // so much of the countdown he waits before he calls; 0: all
        float seconds = 1;                      // between two thoughts
        bool choosesPlaces = true;              // else he builds anywhere
        bool leadsHeroes = true;                // else they stay where they are, and only cast

        bool dragons = true;         // whoever has them gives them every fifth plot
        bool buysBestValue = false;  // buys what gives most for its gold, and saves for it; else the cheapest
        std::string branches;        // "A2M0": which one a type gets; the others take theirs in turn
        std::string skills = "A01B01M01G01D01";  // which of them he buys
        float skillWorth = 0.12f;  // what he thinks that one level of them adds to a finished tower
        bool movesFlags = false;   // troops wait where most towers reach
        int early = 0;             // so many enemies may be about when he calls the next wave
        std::string gods;          // "034": whom he calls upon crowds
        static void Describe(Type<Habits>& t);
    };
    // What he did that a sensible player leaves.
    struct Deeds {
        int finished = 0, skills = 0, flags = 0, early = 0, gods = 0;
    };

    static void Describe(Type<RobotPlayer>& t) { t.Base<Component>(); }
    // Answers what is wrong with the words, or nothing.
    static std::string Read(Habits& habits, std::string_view words);
    // When the program was started with a player, he joins the battle that this object leads.
    static void AddToBattle(SceneObject& battle);

    Deeds deeds;

    void OnEnable() override;
    void OnDestroy() override;
    void Step() override;

  private:
    struct Offer;
    void SpendGold();
    bool IsTooExpensive(int price) const;
    bool Buy();
    bool BuildNext(size_t built);  // while there is a free place
    bool UpgradeTower();           // the best tower, or one of its skills
    bool ActAtRandom();
    int ChooseNext(const BaseTower& tower, size_t plot) const;
    float ValueForGold(const Offer& offer) const;
    void MoveFlags();
    void CallNextWave();
    void CallGods();
    void LeadHeroes();
    bool Cast(HeroButton& button);
    void Send(HeroButton& button);
    void Report(const BattleResult& result);

    std::optional<Habits> habits;
    std::vector<Ref<TowerPointController>> points;  // the best one first
    Random dice;                                    // his own: the battle's belong to its rules
    float timeToThink = 0;
    std::map<int, float> skillWaits;  // by hero: for how many seconds his skill has been ready
};
