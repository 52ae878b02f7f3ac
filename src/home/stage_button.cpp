/*
 * Draws the flags of the stages and the dotted way between them. A stage's stars are one running
 * number, up to 3 for normal, 6 for nightmare and 9 for challenge, and SetData or ReloadData
 * derive the whole look of a flag from it. ShowEffect and ShowEffectNew hold no clock: the caller
 * passes the time or the part for each frame, and SetImage undoes the scales they leave behind.
 * The line works out its dots at the first Draw and keeps them; after that `open` alone decides
 * their colour and size.
 */
#include "home/stage_button.h"

#include "data/build_settings.h"
#include "engine/animation/tween.h"
#include "framework/sound/sound_manager.h"
#include "player/base_user.h"

REGISTER_COMPONENT(ButtonMapUI);
REGISTER_COMPONENT(LineWorldMapControl);

void ButtonMapUI::Describe(Type<ButtonMapUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("img", &ButtonMapUI::img);
    t.Field("lbIdMap", &ButtonMapUI::lbIdMap);
    t.Field("starsGo", &ButtonMapUI::starsGo);
    t.Field("newGo", &ButtonMapUI::newGo);
    t.Field("lockGo", &ButtonMapUI::lockGo);
    t.Field("prologueGo", &ButtonMapUI::prologueGo);
}

// A missing record and an id past the limit both count as still to come. With 4 as the last stage
// won, stage 5 without stars is next and stage 6 is locked; below 0 counts as 0, so stage 1 is
// next.
void ButtonMapUI::SetData(const MapItem* data, int idCompleteCurrent) {
    const int star = data ? data->star : 0;
    const bool isToCome = !data || id > BuildSettings::Instance().LimitNumberMap;
    const bool isNext = !isToCome && star == 0 && id == std::max(idCompleteCurrent, 0) + 1;
    SetImage(star, isToCome, isNext);
    ShowEffectNew(1);
}

void ButtonMapUI::ReloadData(int idMapCurrent) {
    SetData(BaseUser::Instance().ProgressData.GetMap(id), idMapCurrent);
}

// The highest difficulty is asked first: 7 stars give the challenge flag, 6 the full nightmare
// one, 4 the plain nightmare one. A stage to come beats them all.
void ButtonMapUI::SetImage(int star, bool isToCome, bool isNext) {
    const bool isPrologue = id == 0;
    std::string_view flag = "UI/stage_locked";
    if (isToCome)
        flag = "UI/stage_soon";
    else if (star > 6)
        flag = star == 9 ? "UI/stage_challenge_full" : "UI/stage_challenge";
    else if (star > 3)
        flag = star == 6 ? "UI/stage_nightmare_full" : "UI/stage_nightmare";
    else if (star > 0 || isPrologue)
        flag = star == 3 ? "UI/stage_normal_full" : "UI/stage_normal";
    else if (isNext)
        flag = "UI/stage_new";
    img->sprite = Sprite::Find(flag);

    prologueGo->SetActive(isPrologue);
    lbIdMap->SetText(isPrologue || isToCome ? "" : std::to_string(id));
    newGo->SetActive(isNext);
    img->Object().SetScale({1, 1});
    lockGo->SetActive(!isToCome && !isNext && !isPrologue && star == 0);
    SetImageStar(star);
}

static StarType KindOf(int star) {
    return star > 6 ? StarType::CHALLENGE : star > 3 ? StarType::HARD : StarType::NORMAL;
}

void ButtonMapUI::SetImageStar(int star) {
    const StarType type = KindOf(star);
    const Sprite* look = Sprite::Find(type == StarType::CHALLENGE ? "UI/star_challenge"
                                      : type == StarType::HARD    ? "UI/star_nightmare"
                                                                  : "UI/star_normal");
    const int count = ProgressRecord::GetNumberStar(star, type);
    starsGo->SetActive(star > 0);
    for (int i = 0; i < starsGo->ChildCount(); ++i) {
        starsGo->Child(i).Get<Image>()->sprite = look;
        starsGo->Child(i).SetActive(i < count);
        starsGo->Child(i).SetScale({1, 1});
    }
}

void ButtonMapUI::OnWake() {
    BaseButtonUI::OnWake();
    Tween::Move(*newGo, newGo->Position() + Vec2{0, 12}, 0.6f)
        .SetEase(Ease::InOutQuad)
        .Yoyo()
        .Repeat(-1)
        .RealTime();
}

// ---- a win ----

void ButtonMapUI::ShowEffect(int starsBefore, float time) {
    constexpr float kNextStar = 0.18f, kFall = 0.22f, kQuake = 0.2f;
    if (time <= 0) {
        starsHeard = 0;
        return SetImage(starsBefore, false, starsBefore == 0);
    }
    const int star = BaseUser::Instance().ProgressData.GetMap(id)->star;
    // Stars of the same difficulty stay where they are: from 1 to 3, the second and third fall.
    // From 3 to 4 the difficulty changes, so the row starts empty.
    const int kept =
        KindOf(starsBefore) == KindOf(star) ? ProgressRecord::GetNumberStar(starsBefore, KindOf(star)) : 0;
    SetImage(star, false, false);
    float quake = 0;
    int landed = 0;
    for (int i = kept; i < starsGo->ChildCount(); ++i) {
        // At 0.4 seconds with none kept, the first star has landed, the second is just landing
        // (0.22 / 0.22) and the third is at 0.18 of its fall. A falling star shrinks from three
        // times its size to its own.
        const float fall = (time - kNextStar * static_cast<float>(i - kept)) / kFall;
        starsGo->Child(i).SetScale(Vec2{1, 1} *
                                   (fall <= 0 ? 0 : 1 + 2 * (1 - ApplyEase(Ease::InQuad, Clamp01(fall)))));
        if (!starsGo->Child(i).IsSelfActive() || fall < 1) continue;
        ++landed;
        // The shake is full at the landing and gone 0.2 seconds later; the latest star wins.
        quake = std::max(quake, 1 - (fall - 1) * kFall / kQuake);
    }
    img->Object().SetScale(Vec2{1, 1} * (1 + 0.2f * quake));
    // One sound a frame at the most, even if two stars land in it.
    if (landed > starsHeard) SoundManager::Instance().PlayStar(kept + landed - 1);
    starsHeard = landed;
}

void ButtonMapUI::ShowEffectNew(float part) {
    if (part <= 0) return Hide();
    SetActive(true);
    Object().SetScale(Vec2{1, 1} * ApplyEase(Ease::OutBack, part));
}

// ---- the way ----

void LineWorldMapControl::Describe(Type<LineWorldMapControl>& t) {
    t.Base<Graphic>();
    t.Field("stages", &LineWorldMapControl::stages);
}

void LineWorldMapControl::PlaceDots() {
    constexpr float kStep = 26, kFlag = 34;  // from dot to dot, and from a flag's foot to the first one
    auto foot = [this](int i) {
        const SceneObject& flag = stages->Child(i);
        return Object().Transform().Inverse().Apply(
            flag.Transform().Apply({flag.LocalRect().x + 41, flag.LocalRect().Top() - 82}));
    };
    for (int i = 1; i < stages->ChildCount(); ++i) {
        const Vec2 from = foot(i - 1), way = foot(i) - from;
        // It swings a little to one side, then to the other.
        const Vec2 swing = Vec2{-way.y, way.x} * (i % 2 ? 0.1f : -0.1f);
        const float length = way.Length(), free = length - 2 * kFlag;
        // A way of 200 leaves 132 between the flags, which makes 6 dots 22 apart. Where the flags
        // stand too close, a single dot lies in the middle.
        const int count = std::max(1, static_cast<int>(free / kStep) + 1);
        for (int k = 0; k < count; ++k) {
            const float part =
                (kFlag + free * (static_cast<float>(k) + 0.5f) / static_cast<float>(count)) / length;
            // The swing is 0 at both flags and full half way.
            dots.push_back(
                {from + way * part + swing * (4 * part * (1 - part)), static_cast<float>(i - 1) + part});
        }
    }
}

void LineWorldMapControl::Draw(Painter& painter, const Matrix& toScreen) {
    if (dots.empty()) PlaceDots();
    const Sprite* white = Sprite::Find("UI/dot");
    const Sprite* grey = Sprite::Find("UI/dot_closed");
    for (const Dot& dot : dots) {
        const Sprite& look = dot.stage <= open ? *white : *grey;
        // One that has just lit up is larger for a moment.
        const float light = std::fmod(open, 1.0f) == 0 ? 0 : Clamp01(1 - std::abs(open - dot.stage) * 5);
        // At `open` 3.5 a dot at 3.4 is drawn 1.5 times as large. A whole number means that the
        // line is at rest, and no dot grows.
        const Vec2 size = look.size * (1 + light);
        const Vec2 corner = dot.place - size * 0.5f;
        painter.Picture(look, toScreen, {corner.x, corner.y, size.x, size.y}, color);
    }
}
