/*
 * Fills banners and speech bubbles with their text, picture and colours and starts them as
 * effects, some with a sound. The Init methods with more arguments set their share and then call
 * one with fewer, so a bubble passes from its place to its style, then to its text and to the
 * plain Init. The labels, renderers and animators are used without a test and have to be set
 * before.
 */
#include "battle/visuals/announcements.h"

#include "battle/units/base_unit.h"
#include "data/names/animation_names.h"
#include "data/text/wording.h"
#include "engine/animation/sprite_animator.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(FinalWaveEffect);
REGISTER_COMPONENT(BossBanner);
REGISTER_COMPONENT(LifeLostEffect);
REGISTER_COMPONENT(DialogEffect);

// Looks only below the object of the spawner, so an effect placed elsewhere is not found. Without
// a spawner there is none.
template <class T>
static T* FindShown() {
    const EffectSpawner* effects = EffectSpawner::Instance();
    return effects ? effects->Object().GetInChildren<T>() : nullptr;
}
FinalWaveEffect* FinalWaveEffect::Shown() { return FindShown<FinalWaveEffect>(); }
BossBanner* BossBanner::Shown() { return FindShown<BossBanner>(); }

void FinalWaveEffect::Describe(Type<FinalWaveEffect>& t) {
    t.Base<BaseEffect>();
    t.Field("finalWave", &FinalWaveEffect::finalWave);
}

void FinalWaveEffect::Init() {
    BaseEffect::Init();
    SoundManager::Instance().PlaySound(finalWave);
}

void BossBanner::Describe(Type<BossBanner>& t) {
    t.Base<BaseEffect>();
    t.Field("face", &BossBanner::face);
    t.Field("bossName", &BossBanner::bossName);
    t.Field("fanfare", &BossBanner::fanfare);
}

void BossBanner::Init(Vec2 position, const BaseUnit& boss) {
    face->sprite = boss.myIcon;
    bossName->SetText(boss.MyName());
    Init(position);
    SoundManager::Instance().PlaySound(fanfare);
}

void LifeLostEffect::Describe(Type<LifeLostEffect>& t) {
    t.Base<BaseEffect>();
    t.Field("number", &LifeLostEffect::number);
}

void LifeLostEffect::Init(Vec2 position, int lives) {
    // The minus is added here, so callers pass the loss as a positive number: 2 for -2.
    number->SetText("-" + Wording::Number(lives));
    Init(position);
}

void DialogEffect::Describe(Type<DialogEffect>& t) {
    t.Base<BaseEffect>();
    t.Field("dialogColor", &DialogEffect::dialogColor);
    t.Field("textColor", &DialogEffect::textColor);
    t.Field("myText", &DialogEffect::myText);
    t.Field("content", &DialogEffect::content);
}

void DialogEffect::Init(std::string text) {
    SetText(std::move(text));
    Init();
}

void DialogEffect::Init(std::string text, DIALOG_POSITION pos, Color bubble, Color letters, float time) {
    liveTime = time;
    // Each colour goes both to its field and to what is drawn, so that the two agree.
    myRenderer->color = dialogColor = bubble;
    myText->color = textColor = letters;
    // The animator gets the bare number, from 0 for UP_LEFT to 3 for BOTTOM_RIGHT. Reordering
    // DIALOG_POSITION would change the side that a bubble takes.
    myAnim->SetInteger(Anim::DIALOG_POS, static_cast<int>(pos));
    Init(std::move(text));
}

void DialogEffect::Init(Vec2 position, std::string text, DIALOG_POSITION pos, Color bubble, Color letters,
                        float time) {
    SetPosition(position);
    Init(std::move(text), pos, bubble, letters, time);
}

void DialogEffect::SetText(std::string text) {
    content = std::move(text);
    // Reads content, because text has just been moved from.
    myText->SetText(content);
}
