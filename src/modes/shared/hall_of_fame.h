// The best players of the season that has ended, in any of the three modes.
#pragma once
#include "framework/scene/scene_controller.h"

struct RankModel;
struct ColosseumUserDataRDB;
struct TrialOfGodUserDataRDB;

// Beside a RankRow.
class HallOfFameItem final : public Component {
  public:
    Ref<SceneObject> goDamage, goScore, goWave;
    Ref<Label> lbDamage, lbScore, lbWave;
    Ref<Image> scoreSign, waveSign;
    static void Describe(Type<HallOfFameItem>& t);

    void SetData(const RankModel& entry);
    void SetData(const ColosseumUserDataRDB& entry);
    void SetData(const TrialOfGodUserDataRDB& entry);

  private:
    template <class Entry>
    void ShowUi(const Entry& entry, const std::string& name, float damage, int64_t score, int wave);
};

class HallOfFameScene final : public SSController {
  public:
    std::vector<Ref<HallOfFameItem>> listRankings;
    static void Describe(Type<HallOfFameScene>& t);
    // A std::vector of one of the three kinds of entry. Rows beyond it are hidden.
    void OnSet(const Data& data) override;

  private:
    template <class Entry>
    void Show(const Data& data);
};
