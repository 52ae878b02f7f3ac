#include "battle/visuals/text_effect.h"

#include "data/formulas/random_utils.h"
#include "data/names/pool_ids.h"
#include "engine/animation/sprite_animator.h"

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
}

void TextEffect::Init(TEXT_TYPE type) {
    const std::vector<const Sprite*>* const words[] = {&explodeText, &magicText, &bowText,
                                                       &meleeText,   &critText,  &headshotText};
    const Sprite* shown = type == TEXT_TYPE::ATK_SPEED ? atkSpeedText : nullptr;
    if (const auto kind = static_cast<size_t>(type); kind < std::size(words))
        shown = RandomUtils::Random(*words[kind], looks);
    if (myRenderer && shown) myRenderer->sprite = shown;
    SetRotation(static_cast<float>(RandomUtils::Range(-20, 21, looks)));
    BaseEffect::Init();
}

void TextEffect::Show(TEXT_TYPE type, Vec2 position) {
    auto* spawner = EffectSpawner::Instance();
    auto* effect = spawner ? spawner->GetEffect<TextEffect>(EffectIdConstants::DEAD_VOICE_EFFECT) : nullptr;
    if (!effect) return;
    effect->SetPosition(position);
    effect->Init(type);
}
