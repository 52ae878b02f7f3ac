// The player's fights of this season, a row for each: what every hero and every kind of tower has done.
#pragma once
#include "framework/scene/scene_controller.h"
#include "player/trial_of_gods_user_data.h"

class ItemUnitLogUi final : public Component {
  public:
    Ref<Image> icon;
    Ref<Label> lbInfo;  // a hero's level, or how many such towers stood
    Ref<Label> lbTotalDamage;
    static void Describe(Type<ItemUnitLogUi>& t);

    void SetDataHero(const FighterDamage& entry);
    void SetDataTower(const FighterDamage& entry);
    void HideIcon() { Object().SetActive(false); }

  private:
    void Show(const std::string& picture, int info, float damage);
};

class ItemChallengeLogUi final : public Component {
  public:
    std::vector<Ref<ItemUnitLogUi>> listHeroes, listTowers;
    Ref<Label> lbTotalDamage;  // also of those who have no cell
    static void Describe(Type<ItemChallengeLogUi>& t);

    using Entries = std::vector<FighterDamage>;
    void SetData(const Entries& heroes, const Entries& towers);
};

class TrialOfGodChallengeLogScene final : public SSController {
  public:
    Ref<SceneObject> itemLogTemplate, itemLogPanel;
    Ref<SceneObject> emptyGo;  // in place of rows
    static void Describe(Type<TrialOfGodChallengeLogScene>& t);
    void OnSet(const Data&) override { ShowUi(ParseData()); }

  private:
    static std::vector<TrialOfGodsFightLog> ParseData();
    void ShowUi(const std::vector<TrialOfGodsFightLog>& fights);
};
