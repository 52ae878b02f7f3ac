/*
 * Counts curses per unit and acts when the count reaches one of two marks. The counts lie in the
 * shared NyxCurses, not in the effect, so they outlast a single curse. InitEffect raises the
 * count, then silences, kills or simply attaches and draws one icon for each curse. End decides
 * whether the count survives: it is cleared when the time has run out or the unit is dead, and
 * kept when the curse is removed earlier.
 */
#include "battle/effects/signature/curse_effect.h"

#include "battle/effects/skill_kit.h"
#include "data/formulas/random_utils.h"
#include "data/names/tags_layers.h"
#include "framework/time/time_manager.h"

REGISTER_COMPONENT(CurseEffect);

void NyxCurses::SetData(float chance, int stackSilence, float timeSilence, int stackDeath, float time) {
    ratioChanceCurse = chance;
    StackSilence = stackSilence;
    TimeEffectSilence = timeSilence;
    StackDeath = stackDeath;
    TimeEffect = time;
}

bool NyxCurses::RollCurse() const { return RandomUtils::RollChance(ratioChanceCurse, battleDice); }

int& NyxCurses::CountOf(BaseUnit* unit) {
    // Entries whose unit is gone are dropped first. This and the adding below can move the others,
    // so a returned reference holds only until the next call.
    std::erase_if(counts, [](const auto& known) { return !known.first; });
    for (auto& [cursed, count] : counts)
        if (cursed == unit) return count;
    return counts.emplace_back(unit, 0).second;
}

void CurseEffect::Describe(Type<CurseEffect>& t) {
    t.Base<DynamicEffect>();
    t.Field("_iconCurse", &CurseEffect::_iconCurse);
    t.Field("_start", &CurseEffect::_start);
    t.Field("_end", &CurseEffect::_end);
}

void CurseEffect::InitEffect(BaseUnit* unit) {
    auto& data = NyxCurses::Instance();
    target = unit;
    liveTime = _countTime = data.TimeEffect;
    const int count = ++data.CountOf(unit);
    // The counts are compared for equality: with marks at 3 and 5, the third curse silences, the
    // fourth only adds an icon and the fifth kills. If both marks were equal, silence would win.
    if (count == data.StackSilence)
        SkillKit::Silence(unit, data.TimeEffectSilence);
    else if (count == data.StackDeath)
        return Kill();
    Init();
    if (isAttached) CreateIconMark(count);
}

void CurseEffect::Kill() {
    const LifeRef<BaseUnit> victim = target;
    // The count is cleared by hand, because a killing curse skips Init and the unit may come back.
    NyxCurses::Instance().CountOf(victim.Get()) = 0;
    victim->EventGetAttacked({victim->health * 2, DamageType::KO, AttackType::OTHER, nullptr, victim.Get()});
    if (auto* soul = dynamic_cast<ICanBeSoul*>(victim.Get())) {
        soul->SetSoul(true);
        victim->RemoveEffect(id);
    }
    ReturnEffect();
}

void CurseEffect::UpdateManually() {
    // Counted down before the base update, which may end the effect; End then reads the time that
    // is really left.
    _countTime -= TimeManager::GetDeltaTime();
    DynamicEffect::UpdateManually();
}

void CurseEffect::End() {
    constexpr float kNearlyOver = 0.05f;
    // Who returns from the dead shows no marks, so he must not bring a count along.
    if (_countTime <= kNearlyOver || target->IsDead()) NyxCurses::Instance().CountOf(target.Get()) = 0;
}

void CurseEffect::CreateIconMark(int count) {
    if (!_start || !_end) return;
    // Icons are added when there are too few and otherwise reused; the loop below hides those
    // beyond the count.
    while (static_cast<int>(_listMark.size()) < count) {
        auto& mark = Object().AddChild("mark").Add<SpriteRenderer>();
        mark.sprite = _iconCurse;
        mark.layer = SortingLayerConstants::EFFECT;
        mark.order = 1;
        mark.Object().SetScale(_start->Scale());
        _listMark.push_back(&mark);
    }
    for (int i = 0; i < static_cast<int>(_listMark.size()); ++i) {
        SceneObject& mark = _listMark[static_cast<size_t>(i)]->Object();
        mark.SetActive(i < count);
        // Spaces the icons evenly with both ends left free: three curses sit at 1/4, 2/4 and 3/4
        // of the way.
        const float part = static_cast<float>(i + 1) / static_cast<float>(count + 1);
        mark.SetPosition(Lerp(_start->Position(), _end->Position(), part));
    }
}
