#include "home/stage_button.h"

#include "data/lock_scene.h"
#include "engine/animation/tween.h"
#include "engine/scene/world.h"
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

void ButtonMapUI::SetData(const MapItem* data, int idCompleteCurrent) {
    const int star = data ? data->star : 0;
    const bool isToCome = !data || id > LockScene::Instance().LimitNumberMap;
    const bool isNext = !isToCome && star == 0 && id == std::max(idCompleteCurrent, 0) + 1;
    SetImage(star, isToCome, isNext);
    SetActive(true);
}

void ButtonMapUI::ReloadData(int idMapCurrent) {
    Scene().routines.StopTag(AnimationTag());
    SetData(BaseUser::Instance().InfoData.GetMap(id), idMapCurrent);
}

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
    lockGo->SetActive(!isToCome && !isNext && !isPrologue && star == 0);
    SetImageStar(star);
}

void ButtonMapUI::SetImageStar(int star) {
    const StarType type = star > 6 ? StarType::CHALLENGE : star > 3 ? StarType::HARD : StarType::NORMAL;
    const Sprite* look = Sprite::Find(type == StarType::CHALLENGE ? "UI/star_challenge"
                                      : type == StarType::HARD    ? "UI/star_nightmare"
                                                                  : "UI/star_normal");
    const int count = Info::GetNumberStar(star, type);
    starsGo->SetActive(star > 0);
    for (int i = 0; i < starsGo->ChildCount(); ++i) {
        starsGo->Child(i).Get<Image>()->sprite = look;
        starsGo->Child(i).SetActive(i < count);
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

static void PopUpFromNothing(SceneObject& object) {
    object.SetActive(true);
    Tween::Stop(object);
    object.SetScale({0, 0});
    Tween::Scale(object, {1, 1}, 0.35f).SetEase(Ease::OutBack).RealTime();
}

void ButtonMapUI::Play(Routine animation) {
    Scene().routines.StopTag(AnimationTag());
    Scene().Start(std::move(animation), AnimationTag());
}

void ButtonMapUI::ShowEffect(const Data& data) {
    const MapItem* map = BaseUser::Instance().InfoData.GetMap(id);
    if (!data.Is<RewardGamePlayData>() || !map) return;
    const auto result = data.Get<RewardGamePlayData>();
    if (map->star >= result.Star) return;
    SetImage(result.Star, false, false);
    Play(starsGo->IsActive() ? IShowEffectStar(this) : IShowEffect(this, result.callback));
}

Routine ButtonMapUI::IShowEffect(Ref<ButtonMapUI> button, std::function<void(PopupCallbackType)> callback) {
    button->SetDeactive();
    button->starsGo->SetActive(false);
    co_await Seconds(1);
    PopUpFromNothing(button->Object());
    co_await Seconds(0.5f);
    PopUpFromNothing(*button->starsGo);
    co_await Seconds(0.5f);
    if (callback) callback(PopupCallbackType::Animation);
}

Routine ButtonMapUI::IShowEffectStar(Ref<ButtonMapUI> button) {
    button->starsGo->SetActive(false);
    co_await Seconds(1);
    PopUpFromNothing(*button->starsGo);
}

void ButtonMapUI::ShowEffectNew() {
    if (!Object().IsActive()) Play(IShowEffectNew(this));
}

Routine ButtonMapUI::IShowEffectNew(Ref<ButtonMapUI> button) {
    co_await Seconds(1);
    button->SetImage(0, false, true);
    PopUpFromNothing(button->Object());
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
        const int count = std::max(1, static_cast<int>(free / kStep) + 1);
        for (int k = 0; k < count; ++k) {
            const float part =
                (kFlag + free * (static_cast<float>(k) + 0.5f) / static_cast<float>(count)) / length;
            dots.push_back({from + way * part + swing * (4 * part * (1 - part)), i});
        }
    }
}

void LineWorldMapControl::Draw(Painter& painter, const Matrix& toScreen) {
    if (dots.empty()) PlaceDots();
    const Sprite* open = Sprite::Find("UI/dot");
    const Sprite* closed = Sprite::Find("UI/dot_closed");
    for (const Dot& dot : dots) {
        const Sprite& look = dot.stage <= lastOpen ? *open : *closed;
        const Vec2 corner = dot.place - look.size * 0.5f;
        painter.Picture(look, toScreen, {corner.x, corner.y, look.size.x, look.size.y}, color);
    }
}
