/*
 * Lets a word jump up over a fighter if there is room for it. Show is the way in: it refuses a
 * word that would cover a living hero or come up close to a recent one, then takes an effect from
 * the pool, places it and calls Init, which picks text, colour and tilt by kind. The recent words
 * are kept in a service of the world, so all callers of Show share them.
 */
#include "battle/visuals/text_effect.h"

#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "data/formulas/random_utils.h"
#include "data/names/pool_ids.h"
#include "engine/animation/sprite_animator.h"
#include "engine/scene/world.h"

REGISTER_COMPONENT(TextEffect);

void TextEffect::Describe(Type<TextEffect>& t) {
    t.Base<BaseEffect>();
    t.Field("explodeText", &TextEffect::explodeText);
    t.Field("magicText", &TextEffect::magicText);
    t.Field("bowText", &TextEffect::bowText);
    t.Field("meleeText", &TextEffect::meleeText);
    t.Field("critText", &TextEffect::critText);
    t.Field("headshotText", &TextEffect::headshotText);
    t.Field("atkSpeedText", &TextEffect::atkSpeedText);
    t.Field("colors", &TextEffect::colors);
    t.Field("word", &TextEffect::word);
}

void TextEffect::Init(TEXT_TYPE type) {
    // The order must be that of TEXT_TYPE, whose value is the index here and in colors: CRIT is 4
    // and takes critText and the fifth colour. A list of colours that is too short makes at()
    // throw.
    const std::vector<std::string>* const words[] = {&explodeText, &magicText,    &bowText,     &meleeText,
                                                     &critText,    &headshotText, &atkSpeedText};
    const auto kind = static_cast<size_t>(type);
    word->SetText(RandomUtils::Random(*words[kind], otherDice));
    word->color = colors.at(kind);
    SetRotation(static_cast<float>(RandomUtils::Range(-20, 21, otherDice)));
    BaseEffect::Init();
}

// The last words of this world.
struct RecentWords : Referable {
    struct Word {
        Vec2 place;
        // Keeps an unused slot from counting as recent: at game time 0 it is already 1 second old,
        // more than the 0.8 that matter.
        double time = -1;
    };
    std::array<Word, 8> words;
    size_t count = 0;
};

// Words that stand side by side say nothing: false when another is near.
static bool ReservePlace(Vec2 position) {
    auto& recent = World::Instance().Service<RecentWords>();
    const double now = World::Instance().GameTime();
    // Both must hold for a refusal: a word 2 units away from 0.5 seconds ago blocks this one, but
    // not if it is 4 units away or a second old.
    for (const auto& word : recent.words)
        if (std::abs(now - word.time) < 0.8 && Distance(word.place, position) < 3) return false;
    // A ring of eight, where the ninth word overwrites the first. Refused words are not entered,
    // so they block nobody.
    recent.words[recent.count++ % recent.words.size()] = {position, now};
    return true;
}

// It would hide his face.
static bool IsOverHero(Vec2 position) {
    constexpr Vec2 kWord{0, 0.5f}, kRoom{0.9f, 0.8f};  // where it rises, and how near his middle may be
    const auto isBelow = [=](const Ref<BaseHero>& hero) {
        if (!hero || hero->isDead) return false;
        // Measured to the hero as he is drawn, from half a unit above the given position. If his
        // middle is exactly there, the word is refused; one unit to the side is beyond 0.9 and
        // passes.
        const Vec2 way = hero->EffectPoint() + hero->DrawnShift() - position - kWord;
        return std::abs(way.x) < kRoom.x && std::abs(way.y) < kRoom.y;
    };
    const HeroSpawner* heroes = HeroSpawner::Instance();
    return heroes && std::ranges::any_of(heroes->HeroesOnField(), isBelow);
}

void TextEffect::Show(TEXT_TYPE type, Vec2 position) {
    // The order matters: ReservePlace writes the place down, and a word refused because of a hero
    // must not hold it against the next.
    if (IsOverHero(position) || !ReservePlace(position)) return;
    auto* spawner = EffectSpawner::Instance();
    auto* effect = spawner ? spawner->TakeEffect<TextEffect>(EffectIdConstants::DEAD_VOICE_EFFECT) : nullptr;
    if (!effect) return;
    effect->SetPosition(position);
    effect->Init(type);
}
