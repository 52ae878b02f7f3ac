// One thing with how many of it there are, or, for what is no thing, a sentence.
#pragma once
#include "data/item.h"
#include "data/records/tournament.h"
#include "engine/canvas/canvas.h"

// A price in the game for the label of a button: the picture of what is paid, and how many.
std::string PriceText(const BaseItem& price);

class RewardItemUI : public Component {
  public:
    Ref<Image> image;  // without it, this is the price on a button, and `lbQuantity` says all of it
    Ref<Image> frame;  // optional
    Ref<Label> lbQuantity;
    Ref<Label> description;    // without it, everything has a picture
    bool isChangeIcon = true;  // else it keeps the picture of its scene

    static void Describe(Type<RewardItemUI>& t);
    void SetData(const GiftItem& item);
    // A price has its number also when it is one, and is hidden when there is nothing to pay.
    void SetPrice(const GiftItem& price);
    void SetTournamentSeasonReward(const TournamentConfig::Reward& reward, const Sprite* sprite);
    void SetActive(bool isActive) { Object().SetActive(isActive); }

    // ---- nobody calls these at present ----
    void SetTournamentGrandSeasonReward(const TournamentConfig::Reward& reward, const Sprite* sprite) {
        SetTournamentSeasonReward(reward, sprite);
    }
};

// Several things side by side. How each of them looks is known to the shop.
class IItemListView : public Component {
  public:
    // Hidden when there are none.
    virtual void ShowItems(const std::vector<GiftItem>& items) = 0;
};
