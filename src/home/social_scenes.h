// The ways from the world map to the places where players meet, and the gifts for going there.
#pragma once
#include "framework/scene/scene_controller.h"
#include "services/facebook_service.h"

// One step of an action that is rewarded several times.
class FBGiftItemUI : public Component {
  public:
    static void Describe(Type<FBGiftItemUI>& t);
    Ref<Label> lbQuantity, lbName;
    Ref<Image> image;
    Color colorText;
    void SetData(const BaseItem& gift, std::string_view nameKey, bool isReceived);
};

// An action, how often it was done, and what it brings.
class FBItemUI : public Component {
  public:
    static void Describe(Type<FBItemUI>& t);
    Ref<Label> lbQuantity, lbCount;  // a row need not have these
    Ref<SceneObject> receiveGo;      // all is done
    Ref<SceneObject> Gifts;          // of inviting and sharing; its first child is the model of one
    void SetData(FBType type);
};

// A popup that sends the player out of the game, and looks what he has earned when he is back.
class VisitScene : public SSController {
  public:
    static void Describe(Type<VisitScene>& t) { t.Base<SSController>(); }
    void OnEnable() override;
    void OnDisable() override;

  protected:
    // Where a link opens beside the game, the game is never told that he has left: a moment has to do.
    void WaitForReturn();
    virtual void GiveEarnedGifts() = 0;

  private:
    void OnBackgroundChanged(bool isAway);
};

class FacebookScene : public VisitScene {
  public:
    static void Describe(Type<FacebookScene>& t);
    std::vector<Ref<FBItemUI>> Items;  // by FBType
    void OnSet(const Data&) override { ShowRows(); }
    void OnShow() override { GiveEarnedGifts(); }
    void OnClickLike();
    void OnClickJoin();

  private:
    void ShowRows();
    void HandleResult(FBType type, FacebookResultCode result);
    void GiveEarnedGifts() override;
};

class CommunityScene : public VisitScene {
  public:
    static void Describe(Type<CommunityScene>& t);
    Ref<SceneObject> rewardLb;
    Ref<Label> rewardAmount;
    void OnSet(const Data&) override;
    void OnShow() override { GiveEarnedGifts(); }
    void OnClickPage();
    void OnClickGroup();
    void OnClickChat();
    void GoToChat();

  private:
    void GiveEarnedGifts() override;
};
