// A god as the screens of the trial show him: his figure in his arena, his skills, and the popups that tell
// of one skill and of the god who comes next.
#pragma once
#include "framework/scene/scene_controller.h"

class SpriteRenderer;

// The arena behind him, which is painted in two halves.
class GodArena final : public Component {
  public:
    std::vector<const Sprite*> mapBgr;  // left and right, for each stage
    Ref<SpriteRenderer> left, right;
    static void Describe(Type<GodArena>& t);

    // Past the last stage it is the first one's; none before it.
    std::array<const Sprite*, 2> GetBgr(int stageId) const;
    void Show(int stageId);
};

// Where he stands. He makes his entrance a moment after the screen has made its own.
class GodFigure final : public Component {
  public:
    static void Describe(Type<GodFigure>& t) { t.Base<Component>(); }
    void ShowTeamEnemy(int stageId, int sortingOrder);
    void OnEnable() override;

  private:
    Routine AppearSoon();
    Ref<SceneObject> god;
    int shownId = 0;
};

class ItemSkillGodUi final : public Component {
  public:
    Ref<Image> iconSkill;
    static void Describe(Type<ItemSkillGodUi>& t);
    void SetData(int godId, int skillId, Callback<int> onClick);
    void SkillClick() { _skillOnClick(_skillId); }

  private:
    int _skillId = 0;
    Callback<int> _skillOnClick;
};

class SkillGodUiController final : public Component {
  public:
    std::vector<Ref<ItemSkillGodUi>> listSkillIcons;
    static void Describe(Type<SkillGodUiController>& t);
    void ShowSkillGod(int godId);
    void ShowDetailSkill(int skillId);

  private:
    int _godId = 0;
};

// Opened with a pair: the god's id and the index of his skill.
class TrialOfGodSkillDetail final : public SSController {
  public:
    Ref<Label> lbContentText, titleLb, lbCooldown;
    Ref<SceneObject> goCooldown;
    Ref<Image> iconSkill;
    static void Describe(Type<TrialOfGodSkillDetail>& t);
    void OnSet(const Data& data) override;

  private:
    void LoadUI(int godId, int skillId);
    std::string ReadDetail(int godId, int skillId);
    float timeCooldown = 0;
};

// Opened with his id.
class TrialOfGodUpcomingScene final : public SSController {
  public:
    Ref<Image> godAvatar;
    Ref<Label> txtNameGod, txtStoryGod;
    Ref<SkillGodUiController> skillGodUi;
    static void Describe(Type<TrialOfGodUpcomingScene>& t);
    void OnSet(const Data& data) override;
};
