// The testers' switch, as the game sees it. Only their own program, game_qa, can turn it on (src/dev/).
#pragma once
#include "engine/scene/singleton.h"

class QAManager final : public SingletonMonoDontDestroy<QAManager> {
  public:
    static void Describe(Type<QAManager>& t) { t.Base<Component>(); }
    // Off at every start. While it is on, no fight of the colosseum or the trial is ranked.
    static bool IsTesting() { return !IsNull() && Instance()._enableTest; }
    // Defined among the tools: a call from anywhere else keeps the players' program from linking.
    static void SetEnableTest(bool isOn);

  private:
    bool _enableTest = false;
};

// The god whom a tester wants to meet in the trial.
class ChosenGod final : public Referable {
  public:
    static ChosenGod& Instance() { return World::Instance().Service<ChosenGod>(); }
    ChosenGod();
    int IDGodSelect;
    // His stage.
    int IDMap() const;
    // Takes what was typed: a god's number from 2, or his id. Anything else is the first god.
    int ChooseGod(std::string_view input);
};
