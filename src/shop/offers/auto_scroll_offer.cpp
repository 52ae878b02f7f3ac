// In a battle, which waits meanwhile: the ways to heroes who cast their skills by themselves.
#include "data/names/scene_names.h"
#include "framework/events/event_dispatcher.h"
#include "framework/scene/scene_controller.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"
#include "framework/widgets/growing_list.h"
#include "player/base_user.h"
#include "shop/screen/auto_scroll_card.h"

class AutoScrollOfferScene final : public SSController {
  public:
    Ref<SceneObject> cards;  // its first child is the model

    static void Describe(Type<AutoScrollOfferScene>& t) {
        t.Base<SSController>();
        t.Field("cards", &AutoScrollOfferScene::cards);
    }
    void OnWake() override {
        EventDispatcher::Instance().RegisterListener(EventID::ReloadShop,
                                                     {this, &AutoScrollOfferScene::ReloadShop});
    }
    void OnEnable() override {
        timeScale = std::max(TimeManager::GetTimeScale(), 1.0f);
        TimeManager::SetTimeScale(0);
    }
    void OnDisable() override { TimeManager::SetTimeScale(timeScale); }
    void OnSet(const Data&) override { ShowUiAutoScroll(); }

  private:
    void ReloadShop(Referable*, const Data&) {
        const BaseUser& user = BaseUser::Instance();
        const bool hasAny = user.ProgressData.autoSkillData.IsAvailable() || user.MoneyData.AutoTicket() > 0;
        if (!hasAny) return ShowUiAutoScroll();
        Start(CloseOnceRead());
    }
    // He has got what he came for. The battle still waits while the window above says so.
    Routine CloseOnceRead() {
        const SSSceneManager& scenes = SSSceneManager::Instance();
        do co_await NextFrame();
        while (scenes.IsBusy() || scenes.SceneInUse() != SceneNameConstants::AUTO_SCROLL_OFFER_SCENE);
        Close();
    }
    void ShowUiAutoScroll() {
        Fill<AutoScrollUI>(*cards, AutoScrollData::All(),
                           [](AutoScrollUI& card, const AutoScrollData& entry) { card.SetData(entry); });
    }
    float timeScale = 1;
};
REGISTER_COMPONENT(AutoScrollOfferScene);
