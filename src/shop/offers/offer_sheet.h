// The face that all offers share (templates/Offers/OfferPopup.xml): a picture with its worth on a star, the
// gifts, the time that is left, and the price on a button. Its scene does the selling.
#pragma once
#include "data/records/shop.h"
#include "engine/canvas/canvas.h"

class TimeRemainUI;

// How an offer tells that it is cheap.
enum class Worth {
    Value,     // "400%"; no star when it never cost more
    Discount,  // "-75%"
};
std::string ValueText(const ShopItemData& row, Worth worth);

class OfferSheet final : public Component {
  public:
    Ref<Image> picture;
    Ref<Label> lbPercent, lbWorth;  // on the star
    Ref<ScrollView> scrollView;     // of the gifts
    Ref<TimeRemainUI> timeRemain;
    Ref<Button> buyBtn;
    Ref<Label> lbPrice;
    Ref<Toggle> notAgainToday;
    Ref<SceneObject> note, complete;
    static void Describe(Type<OfferSheet>& t);

    // Gifts, price and worth. A gift that the player chooses lets him do so.
    void Show(const ShopItemData& row, Worth worth);
    // Whoever has each thing of the bundle is not offered it.
    void ShowOwned(bool isOwned);
    // Each of these hides its part when it is given nothing.
    void ShowGifts(const ShopItemData* row);
    void ShowValue(const std::string& text, Worth worth);
    void ShowTime(std::optional<int64_t> secondsLeft);

    // Whether he has made all choices of that offer; if not, he is told. Without them he would pay for less.
    static bool RequireChoices(const ShopItemData& row);
};
