// The Blackwood Wardens: archers who now and then shoot a volley of thorns or a barbed bolt in place of an
// arrow.
#include "battle/bullets/tower_shots.h"
#include "battle/effects/skill_kit.h"
#include "battle/towers/shooting_tower.h"
#include "data/names/columns.h"

// Both skills make the player wait for their first cast, and are spent as soon as the bow is drawn.
class BlackwoodWardensSkill : public CastTowerSkill {
  public:
    static constexpr float FLY_TIME = 0.5f;
    void OnUpgrade() override {
        if (IsJustBought()) StartCooldown();
    }
    void OnCastBegin() override {
        PlaySkillSound();
        StartCooldown();
    }
};

// A volley; where it lands, thorns hold everybody and hurt the wounded most.
class BlackwoodWardensSkill0 final : public BlackwoodWardensSkill {
  public:
    float GetDurationSkill() const override { return 1.34f; }

    void Utilize() override {
        BaseUnit* enemy = baseTower->target.Get();
        if (!enemy) return;
        auto* volley = BulletSpawner::Instance()->TakeBullet<BlackwoodWardensBulletSkill0>(
            BulletIdConstants::BLACKWOOD_WARDENS_BULLET_SKILL_0);
        if (!volley) return;
        volley->InitPosition(baseTower->ShootPoint());
        volley->InitBulletSkill(Number(Column::DURATION), Number(Column::DAMAGE), Share(Column::convert_per),
                                Number("time_rooting"), FLY_TIME, &*baseTower, enemy);
    }
};
REGISTER_COMPONENT(BlackwoodWardensSkill0);

// A bolt that turns its victim's strength against him, and leaves him bleeding and weak.
class BlackwoodWardensSkill1 final : public BlackwoodWardensSkill {
  public:
    float GetDurationSkill() const override { return 0.84f; }

    void OnCastBegin() override {
        BlackwoodWardensSkill::OnCastBegin();
        SkillKit::Adorn(EffectIdConstants::BLACKWOOD_WARDEN_SAP_SIGN, baseTower->target.Get());
    }

    void Utilize() override {
        BaseUnit* enemy = baseTower->target.Get();
        if (!enemy) return;
        ShootArrow(BulletIdConstants::BLACKWOOD_WARDENS_BULLET_SKILL_1, GetDamageSkill(*enemy), FLY_TIME,
                   {this, &BlackwoodWardensSkill1::HandleOnArrowImpact});
    }

  private:
    float GetDamageSkill(const BaseUnit& enemy) const {
        return Number(Column::DAMAGE) +
               Share(Column::convert_per) * std::max(enemy.maxDamageInit, enemy.maxRangedDamageInit);
    }
    void HandleOnArrowImpact(BaseUnit* enemy) {
        SkillKit::Bleed(enemy, Number("hp_bleed"), Number("time_bleed"), GetAttacker(),
                        Share(Column::REDUCE_ATK_PERCENT), 0.5f);
    }
};
REGISTER_COMPONENT(BlackwoodWardensSkill1);

// ---- nobody uses these names at present ----
using BlackwoodWardenSkill0Data = TowerSkillTable;
using BlackwoodWardenSkill1Data = TowerSkillTable;
