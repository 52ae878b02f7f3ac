// The Silvan Hunter: archers who work themselves into a rage, and lay traps on the road.
#include "battle/bullets/traps.h"
#include "battle/effects/skill_kit.h"
#include "battle/map/map_controller.h"
#include "battle/towers/shooting_tower.h"
#include "data/base_data.h"
#include "data/formulas/random_utils.h"
#include "data/names/columns.h"
#include "framework/time/timer_service.h"

// The first attack after each cooldown begins a rage: faster arrows, and some of them poisoned.
class SilvanHunterSkill0 final : public TowerSkill {
  public:
    static constexpr float FlyTime = 0.5f;

    // The skill hears of the tower's shots through this one handler, which both starts the rage
    // and picks the poisoned arrows, so a sale has to take it off again.
    void OnUpgrade() override { baseTower->ListenToShots({this, &SilvanHunterSkill0::HandleOnStartAttack}); }
    void OnSell() override {
        baseTower->StopListeningToShots({this, &SilvanHunterSkill0::HandleOnStartAttack});
        // A poisoned shot may have been arranged and not yet loosed when the tower is sold.
        baseTower->KeepNextAttack();
        EndRage();
    }

    void Utilize() override {
        // The dice fall when an attack starts, and the target may be gone by the time the arrow is
        // due; then none flies.
        if (!baseTower->target) return;
        ShootArrow(BulletIdConstants::SILVAN_HUNTER_SKILL0_BULLET, baseTower->RollDamage(), FlyTime,
                   {this, &SilvanHunterSkill0::HandleOnArrowImpact});
    }

  private:
    void HandleOnStartAttack() {
        // This comes before the roll, so the very attack that begins the rage can already be
        // poisoned. Outside a rage no dice are rolled.
        if (IsReady()) AffectSkill();
        if (inAffectedTime && RollPoison())
            baseTower->ReplaceNextAttack({this, &SilvanHunterSkill0::Utilize});
    }

    void AffectSkill() {
        // The bonus and the flag set by ChangeToRageMode take the same duration, so that speed and
        // poison end together. The cooldown starts along with them, not after the rage.
        SkillKit::RaiseByPart(&*baseTower, StatType::ATTACK_SPEED, Share("attack_speed_bonus"),
                              Number(Column::DURATION),
                              {.by = &*baseTower, .effectId = EffectIdConstants::SILVAN_HUNTER_RAGE_EFFECT});
        PlaySkillSound();
        ChangeToRageMode();
        StartCooldown();
    }
    void ChangeToRageMode() {
        inAffectedTime = true;
        TimerService::Instance().Invoke(this, &SilvanHunterSkill0::EndRage, Number(Column::DURATION));
    }
    void EndRage() { inAffectedTime = false; }

    bool RollPoison() const { return RandomUtils::RollChance(Share("poison_rate"), battleDice); }
    void HandleOnArrowImpact(BaseUnit* enemy) {
        // How much the poison slows comes from row 0 of a common table, its damage and time from
        // the skill's own. Without that row there is no poison at all.
        const auto* poison = BaseData::Instance().GetTableRow<TableKind::POISON_AFFECT_STAT_DATA>(0);
        if (!poison) return;
        SkillKit::Poison(
            enemy, Number("poisonous_damage_per_second"), Number(Column::EFFECT_DURATION), GetAttacker(),
            {.slower = poison->reduceMoveSpeedPercent, .slowerAttacks = poison->reduceAttackSpeedPercent});
    }

    bool inAffectedTime = false;
};
REGISTER_COMPONENT(SilvanHunterSkill0);

// A trap for each cooldown, as long as too few lie on the road.
class SilvanHunterSkill1 final : public TowerSkill {
  public:
    void OnUpgrade() override {
        state->RegisterListenReadySkillEvent({this, &SilvanHunterSkill1::CallbackReadyToSummonTrap});
    }
    // Its traps stay where they are, and no longer report to it.
    void OnSell() override {
        state->StopListeningToReady({this, &SilvanHunterSkill1::CallbackReadyToSummonTrap});
        // Each trap holds a callback into this skill. One that reported after the reset below
        // would bring the count to -1.
        for (const LifeRef<Trap>& trap : traps)
            if (trap) trap->ForgetOwner();
        traps.clear();
        trapCount = 0;
        pointsRange = -1;
    }

  private:
    // With a maximum of 3, a count of 2 lets another trap be laid and a count of 3 does not.
    bool CanSummonTrap() const { return IsReady() && static_cast<float>(trapCount) < Number("max_of_trap"); }
    void CallbackReadyToSummonTrap() {
        if (!CanSummonTrap()) return;
        ++trapCount;
        StartCooldown();
        InstantiateTrap();
    }

    void InstantiateTrap() {
        auto* trap =
            BulletSpawner::Instance()->TakeBullet<Trap>(BulletIdConstants::SILVAN_HUNTER_SKILL1_BULLET);
        if (!trap) return;
        trap->Init(ChooseTrapPlace(), Number(Column::EFFECT_DURATION), Share("broken_resistance"),
                   {this, &SilvanHunterSkill1::HandleOnActiveTrap});
        // References to traps that are gone are dropped here, so the list does not grow with each
        // cast. The limit goes by trapCount, not by the length of this list.
        std::erase_if(traps, [](const LifeRef<Trap>& laid) { return !laid; });
        traps.push_back(trap);
        PlaySkillSound();
    }

    Vec2 ChooseTrapPlace() {
        const Vec2 road = baseTower->myPoint->defaultRallyPoint;
        // The road is searched again only when the range has changed: from -1 to 5 it is, from 5
        // to 5 the old points serve. The exchange has already stored the new range for the search.
        if (std::exchange(pointsRange, baseTower->attackRange) != baseTower->attackRange)
            points = MapController::Instance()->RoadPointsNear(road, pointsRange);
        return points.empty() ? road : RandomUtils::Random(points, battleDice);
    }

    void HandleOnActiveTrap() {
        --trapCount;
        // If the cooldown ran out while the road was full, the skill is still ready and a new trap
        // follows at once. Otherwise the ready event lays it later.
        CallbackReadyToSummonTrap();
    }

    int trapCount = 0;  // laid and not sprung
    std::vector<LifeRef<Trap>> traps;
    std::vector<Vec2> points;  // of the road, within `pointsRange`
    float pointsRange = -1;
};
REGISTER_COMPONENT(SilvanHunterSkill1);

// ---- nobody uses these names at present ----
using SilvanHunterSkillData0 = TowerSkillTable;
using SilvanHunterSkillData1 = TowerSkillTable;
