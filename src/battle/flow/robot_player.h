// Fights every battle that opens in the user's place, with the same orders, so that balance can be measured
// and long runs need nobody: game --player sensible. After each battle it prints how it went.
#pragma once
#include <map>

#include "engine/core/random.h"
#include "engine/scene/object.h"

class HeroButton;
class TowerPointController;
struct RewardGamePlayData;

class RobotPlayer : public Component {
  public:
    static void Describe(Type<RobotPlayer>& t) { t.Base<Component>(); }
    // When the program was started with a player, he joins the battle that this object leads.
    static void Join(SceneObject& battle);

    void OnEnable() override;
    void OnDestroy() override;
    void Step() override;

  private:
    struct Habits {
        std::string_view name;
        std::string_view towers;  // in the order in which they are built: archer, barrack, mage, golem
        float idle;               // the part of the gold that lies about
        float call;               // the part of the countdown that he does not wait for
        float seconds;            // between two thoughts
        bool choosesPlaces;       // else he builds anywhere
        bool leadsHeroes;         // else they stay where they are, and only cast
    };
    static const Habits* Find(std::string_view name);
    void Spend();
    bool Buy();
    bool BuyAnything();
    void CallWave();
    void LeadHeroes();
    bool Cast(HeroButton& button);
    void Send(HeroButton& button);
    void Report(const RewardGamePlayData& result);

    const Habits* habits = nullptr;
    std::vector<Ref<TowerPointController>> points;  // the best one first
    Random dice;                                    // his own: the battle's belong to its rules
    float timeToThink = 0;
    std::map<int, float> skillWaits;  // by hero: for how many seconds his skill has been ready
};
