/*
 * Does the separate jobs of a hero, such as walking, choosing fights, playing clips and sounds,
 * keeping skills and loading numbers, in components that work on one shared BaseHero. Numbers flow
 * from the tables and the player's progress through the data module into the hero, his range
 * circles and his skills. Skills must be sorted into their lists before levels are given to them,
 * and the hero's level must be set before his stats. During battle the movement module reports the
 * end of a walk through a callback, while the attack module reads what the range circles have
 * detected. An experience circle at the end passes the deaths of nearby enemies back to the hero.
 */
#include "battle/heroes/hero_modules.h"

#include "battle/enemies/base_enemy.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/chosen_battle.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/geometry.h"
#include "battle/units/range_detectors.h"
#include "data/build_settings.h"
#include "data/formulas/random_utils.h"
#include "data/formulas/stats_utils.h"
#include "data/records/heroes.h"
#include "engine/animation/puppet.h"
#include "engine/physics/path_agent.h"
#include "framework/events/event_manager.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"

REGISTER_COMPONENT(BaseHeroMovementModule);
REGISTER_COMPONENT(BaseHeroAttackModule);
REGISTER_COMPONENT(BaseHeroDataModule);
REGISTER_COMPONENT(BaseHeroAnimationModule);
REGISTER_COMPONENT(BaseHeroSoundModule);
REGISTER_COMPONENT(HeroSkinComponent);
REGISTER_COMPONENT(BaseHeroSkillModule);
REGISTER_COMPONENT(HeroSkillModule);

// ---- movement ----

void BaseHeroMovementModule::Describe(Type<BaseHeroMovementModule>& t) {
    t.Base<Component>();
    t.Field("agent", &BaseHeroMovementModule::agent);
    t.Field("myHero", &BaseHeroMovementModule::myHero);
}

void BaseHeroMovementModule::OnWake() {
    if (!myHero) myHero = Get<BaseHero>();
    if (!agent) agent = Get<PathAgent>();
    // Without an agent he gets no handlers, and the methods that use it must not be called.
    if (!agent) return Log::Error("[Hero] " + PlaceOf(this) + " has no PathAgent");
    agent->started += {this, &BaseHeroMovementModule::HandleStarted};
    agent->cornerReached += {this, &BaseHeroMovementModule::HandleCorner};
    agent->reached += {this, &BaseHeroMovementModule::HandleReached};
    agent->invalid += {this, &BaseHeroMovementModule::HandleInvalid};
}

void BaseHeroMovementModule::Move(Vec2 position, float moveSpeed, HeroMoveType type,
                                  Callback<Vec2> onComplete) {
    // A stunned, dead or held hero ignores the order, and its callback is dropped without being
    // called.
    if (!CheckCanMove()) return;
    // A new order replaces the callback of the walk before it, which then never runs.
    onMoveComplete = std::move(onComplete);
    NextPoint = position;
    SetMoveSpeed(moveSpeed);
    type == HeroMoveType::AROUND ? MoveAround(position) : MoveStraight(position);
    IsMoving = true;
}

void BaseHeroMovementModule::MoveStraight(Vec2 position) {
    moveType = MoveType::NORMAL;
    heroMoveType = HeroMoveType::STRAIGHT;
    // A path the agent still follows would pull him off the straight line on which UpdateMove
    // leads him.
    agent->Stop();
    destination = position;
    TurnTo(position);
}

void BaseHeroMovementModule::MoveAround(Vec2 position) {
    // Borrowed for its reset: it stops the old path, stores the goal and turns him. The kind of
    // walk it sets is corrected right after.
    MoveStraight(position);
    heroMoveType = HeroMoveType::AROUND;
    agent->SetDestination(position);
}

void BaseHeroMovementModule::UpdateMove() {
    if (!IsMoving) return;
    BaseHero& hero = *myHero;
    // What slows him or gives him wings on his way counts at once.
    agent->maxSpeed = MoveSpeed = hero.moveSpeed * speedFactor;
    // On a path around obstacles the agent moves him, and here he just gets his depth from his
    // height on the map: y 3 gives 0.3.
    if (heroMoveType == HeroMoveType::AROUND) return hero.Object().SetDepth(hero.Position().y / 10);
    // A stun pauses the straight walk without ending it; IsMoving and the callback stay for later.
    if (!CheckCanMove()) return;
    const Vec2 way = destination - hero.Position();
    const float step = TimeManager::GetDeltaTime() * MoveSpeed;
    const float wayLeft = way.Length();
    // With 2 units left, speed 1.5 and a frame of 0.02 s the step is 0.03, so he covers 0.015 of
    // the way. Being further off than a step also rules out a division by zero.
    if (wayLeft > step) return hero.SetPosition(hero.Position() + way * (step / wayLeft));
    // The rest is shorter than one step, so he is set on the goal itself and cannot overshoot it.
    hero.SetPosition(destination);
    MoveComplete(destination);
}

void BaseHeroMovementModule::MoveComplete(Vec2 position) {
    IsMoving = false;
    // The callback is taken out of its field before it runs, because it may order the next walk
    // and store a new one there. An empty one is called too, which StopMoveIgnoreCallback relies
    // on.
    std::exchange(onMoveComplete, Callback<Vec2>{})(position);
}

// Stopping counts as arriving: whoever waits for the walk is called with the place where he stands
// now.
void BaseHeroMovementModule::StopMove() {
    agent->Stop();
    MoveComplete(myHero->Position());
}

void BaseHeroMovementModule::StopMoveIgnoreCallback() {
    // Must come before StopMove, which would otherwise run the callback.
    onMoveComplete = {};
    StopMove();
}

void BaseHeroMovementModule::HandleCorner(Vec2) { TurnTo(agent->NextCorner()); }

void BaseHeroMovementModule::HandleReached() { MoveComplete(myHero->Position()); }

void BaseHeroMovementModule::SetDirection(Vec2 value) {
    direction = value;
    // A direction with no sideways part, including the zero vector, turns him to the right.
    myHero->SetFacingRight(value.x >= 0);
}

void BaseHeroMovementModule::TurnTo(Vec2 position) {
    const Vec2 way = position - myHero->Position();
    // A way of almost no length has no direction to normalize, so it becomes the zero vector.
    SetDirection(way.Length() > 1e-5f ? way.Normalized() : Vec2{});
}

bool BaseHeroMovementModule::CheckCanMove() const { return !myHero->isStunned && !myHero->isDead && canMove; }

// Being within 0.3 of his rally point counts as being there, which spares him tiny walks back.
bool BaseHeroMovementModule::CheckCanMoveBack() const {
    return !BattleMode::Current().heroesFightAlone && !isMoveWaiting &&
           Distance(myHero->Position(), RallyPoint) >= 0.3f;
}

bool BaseHeroMovementModule::IsOffMap(Vec2 position) const {
    return !VisibleField::Shows(position) || MathUtils::IsOffMap(position, LimitWidth, LimitHeight);
}

// Keeps the ratio to his normal speed, so that UpdateMove can follow later changes. Ordered to
// walk at 3 with a moveSpeed of 2 he gets the factor 1.5; slowed to 1 on the way, he goes on at
// 1.5. A moveSpeed of 0 gives the factor 1.
void BaseHeroMovementModule::SetMoveSpeed(float speed) {
    agent->maxSpeed = MoveSpeed = speed;
    speedFactor = myHero->moveSpeed > 0 ? speed / myHero->moveSpeed : 1;
}

// Seconds until he arrives, measured along the agent's path or on the straight line: 3 units at
// speed 1.5 take 2. Without speed the answer is infinity, so callers must not count on a finite
// number.
float BaseHeroMovementModule::TimeMove() const {
    if (!IsMoving) return 0;
    const float way =
        heroMoveType == HeroMoveType::AROUND ? agent->WayLeft() : Distance(myHero->Position(), destination);
    return MoveSpeed > 0 ? way / MoveSpeed : std::numeric_limits<float>::infinity();
}

// ---- fighting ----

void BaseHeroAttackModule::Describe(Type<BaseHeroAttackModule>& t) {
    t.Base<Component>();
    t.Field("strikingCircle", &BaseHeroAttackModule::strikingCircle);
    t.Field("shootingCircle", &BaseHeroAttackModule::shootingCircle);
    t.Field("attackAnimationDuration", &BaseHeroAttackModule::attackAnimationDuration);
}

void BaseHeroAttackModule::OnWake() {
    if (!_owner) _owner = Get<BaseHero>();
}

bool BaseHeroAttackModule::ChooseAttackKind(bool canHeroAttack, bool isDead, bool isSkillFinish,
                                            StateUnit state) {
    if (state == StateUnit::SKILL || !canAttack || !canHeroAttack || isDead || !isSkillFinish) return false;
    // An enemy within reach of his blows comes before one he could shoot. If there is neither,
    // AttackTypeUnit keeps its last value, so it means something new just when this returns true.
    const bool isNear = strikingCircle->First();
    if (!isNear && !(shootingCircle && shootingCircle->IsActive() && shootingCircle->First())) return false;
    AttackTypeUnit = isNear ? AttackType::MELEE : AttackType::RANGED;
    return true;
}

float BaseHeroAttackModule::FightingDistance(const BaseUnit& enemy) const {
    // The two reaches are added but kept 0.05 inside his striking circle: 0.3 and 0.4 with a range
    // of 0.6 give 0.55, not 0.7. The inner max keeps the upper bound from falling below 0, for
    // which std::clamp has no defined result.
    return std::clamp(enemy.meleeDistance + _owner->meleeDistance, 0.0f,
                      std::max(strikingCircle->GetRange() - 0.05f, 0.0f));
}

Vec2 BaseHeroAttackModule::ChooseFightingPlace(BaseUnit* unit) {
    isHelping = false;
    const auto* enemy = dynamic_cast<BaseEnemy*>(unit);
    // An enemy taunted onto him needs no approach, and for a unit that is no BaseEnemy there is no
    // place to work out; he stays where he is.
    if (!enemy || (enemy->isTaunted && enemy->target == _owner.Get())) return _owner->Position();
    const float distance = FightingDistance(*enemy);
    // The sign follows the enemy's heading, so its own opponent stands in front of it. With a
    // distance of 0.5 and an enemy heading right, he asks for 0.5 beside it; a helper asks for
    // somewhere from -0.6 to -0.4, behind it.
    const float side = enemy->Direction().x >= 0 ? distance : -distance;
    if (!enemy->target || enemy->target == _owner.Get()) return VisibleField::Beside(enemy->Position(), side);
    // The enemy is busy with someone else, so he joins from the other side. The small random
    // shifts keep several helpers from standing on one spot.
    isHelping = true;
    // Rolled in a statement of its own, so it always comes before the roll for the height; inside
    // one sum the order of the two would not be fixed.
    const float x = RandomUtils::RangeFloat(-0.1f, 0.1f, battleDice);
    return VisibleField::Beside(enemy->Position(), x - side) +
           Vec2{0, RandomUtils::RangeFloat(-0.1f, 0.1f, battleDice)};
}

bool BaseHeroAttackModule::ArriveIfNear(Vec2 point, float moveSpeed) {
    // Close enough means that this frame's step would reach the point: at speed 2 and 0.02 s,
    // within 0.04.
    if (Distance(_owner->Position(), point) > TimeManager::GetDeltaTime() * moveSpeed) return false;
    _owner->SetPosition(point);
    return true;
}

bool BaseHeroAttackModule::IsInShootingRange(const BaseUnit* target) const {
    if (!target || !shootingCircle) return false;
    const auto& seen = shootingCircle->listUnitDetect;
    return std::any_of(seen.begin(), seen.end(), [&](const auto& unit) { return unit == target; });
}

BaseUnit* BaseHeroAttackModule::ChooseEnemyToStrike() {
    // Sorting first makes First() the nearest enemy for a hero who can shoot as well.
    SortTarget();
    return strikingCircle->First();
}

BaseUnit* BaseHeroAttackModule::EnemyToShoot() { return shootingCircle ? shootingCircle->First() : nullptr; }

// Who only fights hand to hand keeps to the enemy that came first.
void BaseHeroAttackModule::SortTarget() {
    if (!shootingCircle) return;
    // A reference to the circle's own list, so the new order is also what later calls of First()
    // see.
    auto& near = strikingCircle->listUnitDetect;
    // Empty entries have to go before the sort, which reads the position of each one left.
    std::erase_if(near, [](const auto& unit) { return !unit; });
    const Vec2 place = _owner->Position();
    // By insertion: it keeps the order of equals, needs no memory, and the list is short.
    for (size_t i = 1; i < near.size(); ++i)
        for (size_t j = i; j > 0 && (near[j]->Position() - place).SqrLength() <
                                        (near[j - 1]->Position() - place).SqrLength();
             --j)
            std::swap(near[j], near[j - 1]);
}

// Lists the living units of both circles, those of the striking circle first. A unit that is in
// both comes twice, which matters to whoever counts them.
std::vector<BaseUnit*> BaseHeroAttackModule::GetEnemiesInSight() const {
    std::vector<BaseUnit*> units;
    for (const Ref<RangeCircle>& circle : {strikingCircle, shootingCircle}) {
        if (!circle) continue;
        for (const auto& unit : circle->listUnitDetect)
            if (unit && !unit->IsDead()) units.push_back(unit.Get());
    }
    return units;
}

void BaseHeroAttackModule::SetActiveRangedDetect(bool isActive) {
    // ChooseAttackKind asks whether the circle is active, so switching it off stops the shooting
    // even while its list still holds someone.
    if (shootingCircle) shootingCircle->Object().SetActive(isActive);
}

void BaseHeroAttackModule::WidenShootingCircle(float ratio) {
    // The ratio is added to the present range, so calls build on each other: 0.2 turns 3 into 3.6,
    // and a second time into 4.32.
    if (shootingCircle) shootingCircle->SetRange(shootingCircle->GetRange() * (1 + ratio));
}

// ---- figure, look and voice ----

void BaseHeroAnimationModule::Describe(Type<BaseHeroAnimationModule>& t) {
    t.Base<Component>();
    t.Field("skeletonAnimation", &BaseHeroAnimationModule::skeletonAnimation);
}

void BaseHeroAnimationModule::OnWake() {
    if (!skeletonAnimation) skeletonAnimation = Object().GetInChildren<Puppet>(true);
    if (!skeletonAnimation) return Log::Error("[Hero] " + PlaceOf(this) + " has no figure");
    skeletonAnimation->event += {this, &BaseHeroAnimationModule::HandleEvent};
}

// Starts a clip on a track and, if addIdle is given, lines up a looping one after it at the same
// time scale. The figure must have been found in OnWake.
void BaseHeroAnimationModule::SetAnimation(std::string_view name, bool loop, std::string_view addIdle,
                                           int track, Action complete, float timeScale) {
    Puppet::Playback& playback = skeletonAnimation->Play(name, loop, track);
    playback.timeScale = timeScale;
    if (complete) playback.OnComplete({this, &BaseHeroAnimationModule::NotifyClipEnded});
    // There is one callback for all tracks. A clip on track 0 without a callback clears the
    // waiting one, since it replaces the clip that was waited for; a clip on another track without
    // one leaves it alone.
    if (complete || track == 0) onComplete = std::move(complete);
    if (!addIdle.empty()) skeletonAnimation->Queue(addIdle, true, track).timeScale = timeScale;
}

float BaseHeroAnimationModule::GetDurationAnim(std::string_view name) const {
    return skeletonAnimation->Duration(name);
}
std::string_view BaseHeroAnimationModule::GetAnimationNameCurrent() const {
    return skeletonAnimation->Current();
}
float BaseHeroAnimationModule::GetAnimationCurrentTime() const { return skeletonAnimation->TrackTime(); }
void BaseHeroAnimationModule::StopClips() { skeletonAnimation->Clear(0); }
// Looks for a part of the name, so a clip with a prefix such as "Dragon/" is found by its plain
// name too. An empty part matches whatever is playing.
bool BaseHeroAnimationModule::IsPlayingClipWith(std::string_view part) const {
    return GetAnimationNameCurrent().find(part) != std::string_view::npos;
}

void BaseHeroSoundModule::Describe(Type<BaseHeroSoundModule>& t) {
    t.Base<Component>();
    t.Field("AttackSound", &BaseHeroSoundModule::AttackSound);
    t.Field("AttackRangeSound", &BaseHeroSoundModule::AttackRangeSound);
    t.Field("DieSound", &BaseHeroSoundModule::DieSound);
    t.Field("TakeDamageSound", &BaseHeroSoundModule::TakeDamageSound);
    t.Field("SkillSound0", &BaseHeroSoundModule::SkillSound0);
    t.Field("SkillSound1", &BaseHeroSoundModule::SkillSound1);
    t.Field("SkillSound2", &BaseHeroSoundModule::SkillSound2);
    t.Field("SkillSound3", &BaseHeroSoundModule::SkillSound3);
    t.Field("MoveSound", &BaseHeroSoundModule::MoveSound);
    t.Field("SkillVoice0", &BaseHeroSoundModule::SkillVoice0);
    t.Field("VoiceSounds", &BaseHeroSoundModule::VoiceSounds);
}

void BaseHeroSoundModule::PlaySound(SoundType type, int index) {
    SoundManager& sounds = SoundManager::Instance();
    // The order has to match the values of SoundType from 0 up to DIE, because the type is used as
    // the index. A new type before DIE needs its entry at the same place here.
    const HeroSound* const effects[] = {&AttackSound, &AttackRangeSound, &SkillSound0,     &SkillSound1,
                                        &SkillSound2, &SkillSound3,      &TakeDamageSound, &DieSound};
    if (type <= SoundType::DIE) return sounds.PlaySound(effects[static_cast<int>(type)]->DrawSound(index));
    if (type == SoundType::VOICE_SKILL0) return sounds.PlayVoiceSound(SkillVoice0.DrawSound(index));
    // Also guards the remainder below, which is undefined for an empty list.
    if (type != SoundType::VOICE_HERO || VoiceSounds.empty()) return;
    // The voices take turns: of three, number 2 is followed by number 0.
    _indexVoice = (_indexVoice + 1) % VoiceSounds.size();
    sounds.PlayVoiceSound(VoiceSounds[_indexVoice]);
}

void HeroSkinComponent::Describe(Type<HeroSkinComponent>& t) {
    t.Base<Component>();
    t.Field("skins", &HeroSkinComponent::skins);
}

// An id outside the list, such as 5 with three skins, falls back to 0 and is stored so. For an
// empty list it is 0 as well, so check the list before using it as an index.
int HeroSkinComponent::Id() {
    if (_id < 0 || _id >= static_cast<int>(skins.size())) _id = 0;
    return _id;
}

void HeroSkinComponent::SetId(int id) {
    // Stored unchecked; Id() puts it right when Init reads it.
    _id = id;
    Init();
}

void HeroSkinComponent::Init() {
    if (skins.empty()) return;
    skinNameCurrent = skins[static_cast<size_t>(Id())];
    if (auto* figure = Object().GetInChildren<Puppet>(true)) figure->SetSkin(skinNameCurrent);
}

// ---- skills ----

void BaseHeroSkillModule::LoadSkill() {
    // Emptied first, so that loading again does not list a skill twice.
    orderedSkills.clear();
    ownSkills.clear();
    // Skills of the CONTROL type go to the ordered list, the rest to his own. Their places in
    // these lists matter later: SetLevelSkillHero finds table rows and learned levels by them.
    Object().ForEach<BaseSkillHero>([&](BaseSkillHero& skill) {
        (skill.typeSkill == SkillType::CONTROL ? orderedSkills : ownSkills).push_back(&skill);
    });
}

BaseSkillHero* BaseHeroSkillModule::ChooseOwnSkill(SkillType type) const {
    if (type != SkillType::AUTO) return nullptr;
    // The first skill that is ready wins, so the order of the list is also their priority.
    for (const Ref<BaseSkillHero>& skill : ownSkills)
        if (skill && skill->myType == AutoSkillType::ACTIVE && DecidesOn(*skill)) return skill.Get();
    return nullptr;
}

// Index 0 and below mean the ordered skill, 1 the first of his own. With two of his own, index 3
// gives null.
BaseSkillHero* BaseHeroSkillModule::GetSkill(int index) const {
    if (index <= 0) return OrderedSkill();
    const auto place = static_cast<size_t>(index - 1);
    return place < ownSkills.size() ? ownSkills[place].Get() : nullptr;
}

std::vector<SkillButtonData> BaseHeroSkillModule::GetInfoSkillsActive() const {
    std::vector<SkillButtonData> buttons;
    for (const Ref<BaseSkillHero>& skill : orderedSkills) buttons.push_back(skill->GetSkillButtonData());
    return buttons;
}

bool BaseHeroSkillModule::ReachesWithSkill(Vec2 position) const {
    const BaseSkillHero* skill = OrderedSkill();
    // Without an ordered skill, or with one of range 0, the whole map counts as within reach.
    return !skill || skill->range == 0 || Distance(Object().WorldPosition(), position) <= skill->range;
}

Vec2 BaseHeroSkillModule::PlaceToCastFrom(Vec2 position) const {
    const Vec2 place = Object().WorldPosition();
    const BaseSkillHero* skill = OrderedSkill();
    if (!skill) return place;
    const Vec2 way = position - place;
    // He goes just as far as he must: a target 5 away and a range of 3 move him 2 towards it. Ask
    // this when ReachesWithSkill says no; for a nearer target the difference is negative and the
    // place lies behind him.
    return place + way.Normalized() * (way.Length() - skill->range);
}

void BaseHeroSkillModule::ShortenLaterCooldowns(float valueReduce) {
    ForEachSkill([&](BaseSkillHero& skill) { skill.ShortenLaterCooldowns(valueReduce); });
}

void HeroSkillModule::Describe(Type<HeroSkillModule>& t) {
    t.Base<BaseHeroSkillModule>();
    t.Field("listSkillHeroes", &HeroSkillModule::_listSkillHeroes);
}

// Takes the skills from its listed field instead of searching the object, so that list sets their
// order. Its entries must be filled, as they are read without a check.
void HeroSkillModule::LoadSkill() {
    orderedSkills.clear();
    ownSkills.clear();
    for (const Ref<BaseSkillHero>& skill : _listSkillHeroes)
        (skill->typeSkill == SkillType::CONTROL ? orderedSkills : ownSkills).push_back(skill);
}

bool HeroSkillModule::DecidesOn(BaseSkillHero& skill) const {
    const auto* state = dynamic_cast<IStateSkillPending*>(&skill);
    // A skill that is still pending is not chosen again; one without that interface goes straight
    // to the base rule.
    return !(state && state->isPending()) && BaseHeroSkillModule::DecidesOn(skill);
}

std::vector<BaseHero*> FallenHeroList::FallenHeroes(const BaseHero* heroIgnore) {
    std::vector<BaseHero*> fallen;
    if (!HeroSpawner::Instance()) return fallen;
    const auto& skipped = ConfigStatics::LIST_HERO_ID_SKIP;
    HeroSpawner::Instance()->Object().ForEach<BaseHero>(
        [&](BaseHero& hero) {
            // Besides the living and the hero to ignore, this leaves out those whose ids are on
            // the skip list.
            if (hero.isDead && &hero != heroIgnore &&
                std::find(skipped.begin(), skipped.end(), hero.id) == skipped.end())
                fallen.push_back(&hero);
        },
        true);
    return fallen;
}

std::vector<BaseHero*> FallenHeroList::ListHeroRevive(int numHeroRevive) {
    std::vector<BaseHero*> fallen = FallenHeroes();
    // At least one is allowed, so 0 or a negative number still gives one hero if any has fallen.
    // Beyond the limit the first ones found are kept.
    const auto most = static_cast<size_t>(std::max(numHeroRevive, 1));
    if (fallen.size() > most) fallen.resize(most);
    return fallen;
}

// ---- numbers ----

// How strong a hero is whom the battle lends to the player; none for the player's own.
static const TrialHeroData* TrialRowFor(int heroId) {
    const std::optional<int> row = BattleMode::Current().TrialRow(static_cast<HeroType>(heroId));
    // Null means that the battle does not lend this hero, and callers then use the player's own
    // progress.
    if (!row) return nullptr;
    // Without a row he is as strong as heroes get.
    static const TrialHeroData strongest = [] {
        TrialHeroData data;
        data.heroLevel = BuildSettings::Instance().LimitMaxLevelHero;
        data.skillLevel = BuildSettings::Instance().LimitMaxSkillHero;
        return data;
    }();
    // A row number that is missing from the table gives the strongest data instead of null, so a
    // lent hero is still recognised as lent. That fallback is static, so the pointer to it stays
    // valid.
    const auto* found = BaseData::Instance().GetTableRow<TableKind::TrialHero>(*row);
    return found ? found : &strongest;
}

void BaseHeroDataModule::LoadBaseData(BaseHero& hero) {
    // The level has to come first, because LoadHeroBase works out the stats from hero.level.
    SetLevelExp(BaseUser::Instance().ProgressData.GetHeroItem(hero.id), hero);
    SetBaseData(BaseData::Instance().GetTableRow<TableKind::Hero>(hero.id), hero);
}

void BaseHeroDataModule::SetLevelExp(const HeroItem* saved, BaseHero& hero) {
    if (const TrialHeroData* trial = TrialRowFor(hero.id)) {
        hero.experience = hero.expForNextLevel = 0;
        hero.level = trial->heroLevel;
        return;
    }
    // Without a saved record his level and experience stay as they were.
    if (!saved) return;
    hero.experience = saved->exp;
    hero.level = saved->level;
    if (ChosenBattle::IsPrologue())
        hero.level = BuildSettings::Instance().LimitMaxLevelHero;
    else
        hero.expForNextLevel = StatsUtils::GetExpHeroUpLevel(hero.level);
}

void BaseHeroDataModule::SetBaseData(const BaseHeroData* record, BaseHero& hero) {
    if (!record) return Log::Error("[Hero] no table for hero " + std::to_string(hero.id));
    // A hero who is lent, in the prologue or fighting bare gets the base stats of his level;
    // otherwise the record's total counts. His bonuses follow the same choice.
    const bool isLent =
        TrialRowFor(hero.id) || ChosenBattle::IsPrologue() || BattleMode::Current().heroesFightBare;
    isLent ? LoadHeroBase(*record, hero) : LoadHero(*record, hero);
    record->ShortenCooldowns(0);
    baseHeroData = record;
}

void BaseHeroDataModule::LoadHero(const BaseHeroData& record, BaseHero& hero) {
    GiveStats(record, record.Total(), hero);
    LoadTotalBonuses(record);
}

void BaseHeroDataModule::LoadHeroBase(const BaseHeroData& record, BaseHero& hero) {
    GiveStats(record, record.CalculateBaseStats(hero.level), hero);
    LoadBaseBonuses(record);
}

void BaseHeroDataModule::LoadTotalBonuses(const BaseHeroData& record) { LoadBonuses(record.Total()); }
void BaseHeroDataModule::LoadBaseBonuses(const BaseHeroData& record) {
    LoadBonuses(record.Layer(StatsLayer::Base));
}

// The damage bonuses kept here are read again with his hits, in GetModifyDealDamage and
// StealLifeAndDealBonus.
void BaseHeroDataModule::LoadBonuses(const HeroStatsLayer& bonus) {
    BonusDamageBaseOnArmor = bonus.bonusDamageArmor;
    BonusDamageBaseOnResistance = bonus.bonusDamageResistance;
    ReduceTimeDebuff = bonus.reduceTimeDebuff;
    DamageIgnoreArmor = bonus.damageIgnoreArmor;
    DamageIgnoreResistance = bonus.damageIgnoreResistance;
    BonusReduceTakenDamageWhenRespawn = bonus.bonusReduceTakenDamageWhenRespawn;
    AntiDebuffWhenRespawn = bonus.antiDebuffWhenRespawn;
}

void BaseHeroDataModule::GiveStats(const BaseHeroData& record, const HeroStatsLayer& stats, BaseHero& hero) {
    BaseUnitData row;
    // Copies just the part that the layer shares with UnitStats; what the row needs beyond that is
    // filled in below by hand.
    static_cast<UnitStats&>(row) = stats;
    row.id = record.id;
    row.cooldownReducePercent = stats.cooldownReductionPercent;
    row.damageType = record.damageType;
    row.rangedDamageType = record.rangedDamageType;
    // The row lives until the end of this method, so LoadStats must not keep the pointer.
    hero.LoadStats(&row);
    hero.SetMyName(record.MyName());
    hero.timeRevive = stats.respawnTime;
    hero.moveSpeedFast = stats.moveSpeedFast;
    hero.MaxLifeSteal = hero.lifeSteal = stats.lifeSteal;
    hero.idleTimeBeforeRest = record.idleTimeBeforeRest;
    // Needs the attack module and its striking circle to be in place already.
    hero.attackModule->strikingCircle->SetRange(record.detectRange);
}

void BaseHeroDataModule::LoadSkillData(BaseHero& hero) {
    const BaseHeroData* record = BaseData::Instance().GetTableRow<TableKind::Hero>(hero.id);
    if (!record) return;
    int level = -1;  // as the player has learned them
    // Levels in the tables count from 1 and those given to a skill from 0, so a skillLevel of 3
    // becomes 2. A negative result means the learned levels.
    if (const TrialHeroData* trial = TrialRowFor(hero.id))
        level = trial->skillLevel - 1;
    else if (ChosenBattle::IsPrologue())
        level = BuildSettings::Instance().LimitMaxSkillHero - 1;
    SetLevelSkillHero(BaseUser::Instance().ProgressData.GetHeroItem(hero.id), *record, hero, level);
}

// Gives the skills their data and level by their place in the lists, so LoadSkill must have run
// before.
void BaseHeroDataModule::SetLevelSkillHero(const HeroItem* saved, const BaseHeroData& record, BaseHero& hero,
                                           int level) {
    const BaseHeroSkillModule& skills = *hero.skillModule;
    auto set = [&](const std::vector<Ref<BaseSkillHero>>& list, const std::vector<Skill>* learned,
                   int firstRow) {
        for (size_t i = 0; i < list.size(); ++i) {
            BaseSkillHero& skill = *list[i];
            // The record holds the ordered skills first and his own after them: with one ordered
            // and three own, rows 1 to 3 belong to his own.
            skill.SetDataAllLevel(record.GetSkill(firstRow + static_cast<int>(i)));
            const bool isOwned = learned && i < learned->size();
            // A skill that the player's record does not hold gets -1, even when a level is
            // prescribed. Otherwise the prescribed level wins over the saved one, which is lowered
            // by 1 to count from 0.
            skill.Learn(!isOwned ? -1 : level >= 0 ? level : (*learned)[i].level - 1);
            // So that its first cast does not have to wait for it.
            if (SkillHeroSpawner* pool = SkillHeroSpawner::Instance(); pool && skill.id >= 0)
                pool->ReturnSkill(pool->TakeSkill(skill.id));
        }
    };
    set(skills.ownSkills, saved ? &saved->passives : nullptr, static_cast<int>(skills.orderedSkills.size()));
    set(skills.orderedSkills, saved ? &saved->actives : nullptr, 0);
}

// ---- experience ----

// The circle in which the death of an enemy teaches a hero something, whoever killed it.
class RangeExp final : public RangeCircle {
  public:
    static void Describe(Type<RangeExp>& t);
    Ref<BaseHero> myHost;  // none: the one above
    void OnWake() override;
    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;

  private:
    void HandleKill(BaseEnemy* enemy, BaseUnit* killer);
};
REGISTER_COMPONENT(RangeExp);

void RangeExp::Describe(Type<RangeExp>& t) {
    t.Base<RangeCircle>();
    t.Field("myHost", &RangeExp::myHost);
}

void RangeExp::OnWake() {
    RangeCircle::OnWake();
    if (!myHost) myHost = Object().GetInParents<BaseHero>();
}

void RangeExp::OnEnable() { EventManager::EnemyKilled += {this, &RangeExp::HandleKill}; }
// Takes back what OnEnable added, so a circle that is switched off hears of no kills.
void RangeExp::OnDisable() {
    RangeCircle::OnDisable();
    EventManager::EnemyKilled -= {this, &RangeExp::HandleKill};
}

void RangeExp::OnStart() {
    // A hero who starts at the limit has nothing to learn, so the whole circle is switched off.
    // One who gets there during the battle is stopped by the check in GainExpFor.
    if (myHost->level >= BuildSettings::Instance().LimitMaxLevelHero) Object().SetActive(false);
}

void RangeExp::HandleKill(BaseEnemy* enemy, BaseUnit*) {
    // The enemy must still be on the circle's list when its death is announced. Who killed it is
    // not asked, so several heroes nearby can each gain from one kill.
    const bool isInside = std::any_of(listUnitDetect.begin(), listUnitDetect.end(),
                                      [&](const auto& unit) { return unit == enemy; });
    if (isInside && myHost->IsRealHero()) myHost->GainExpFor(enemy, true);
}
