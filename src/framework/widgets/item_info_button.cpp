/*
 * Keeps an item and an image until a touch, then hands both to the info popup; SetData arms the
 * button and Clear disarms it.
 */
#include "framework/widgets/item_info_button.h"

#include "data/names/scene_names.h"
#include "framework/scene/scene_manager.h"

REGISTER_COMPONENT(ItemInfoButton);

void ItemInfoButton::Describe(Type<ItemInfoButton>& t) {
    t.Base<BaseButtonUI>();
    t.Field("itemType", &ItemInfoButton::itemType);
    t.Field("noData", &ItemInfoButton::noData);
}

void ItemInfoButton::SetData(const GiftItem& given, Image* icon) {
    item = given;
    image = icon;
    Get<Button>()->SetEnabled(true);
}

void ItemInfoButton::Clear() {
    item.reset();
    Get<Button>()->SetEnabled(false);
}

void ItemInfoButton::OnClickBtn() {
    BaseButtonUI::OnClickBtn();
    // Comes before the check for an item, so a button with noData passes it without any earlier
    // SetData.
    if (noData) SetData(BaseItem(0, 0, itemType), Get<Image>());
    if (!item) return;
    // The sprite is read now, not in SetData, so a picture changed since then is the one shown;
    // without an image it is null.
    itemInfoData = {*item, image ? image->sprite : nullptr};
    SSSceneManager::Instance().PopUp(SceneNameConstants::ITEM_INFO_POPUP, itemInfoData);
}
