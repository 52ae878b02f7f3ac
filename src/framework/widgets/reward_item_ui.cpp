#include "framework/widgets/reward_item_ui.h"

#include "framework/content/resource_paths.h"

REGISTER_COMPONENT(RewardItemUI);

void RewardItemUI::Describe(Type<RewardItemUI>& t) {
    t.Base<Component>();
    t.Field("image", &RewardItemUI::image);
    t.Field("lbQuantity", &RewardItemUI::lbQuantity);
    t.Field("isChangeIcon", &RewardItemUI::isChangeIcon);
}

void RewardItemUI::SetData(const BaseItem& given) {
    item = given;
    if (isChangeIcon) image->sprite = PathUtils::GetIcon(item.type, item.id);
    lbQuantity->SetText(std::to_string(std::abs(item.quantity)));
}

void RewardItemUI::ShowAll(SceneObject& row, const std::vector<BaseItem>& items) {
    while (row.ChildCount() < static_cast<int>(items.size())) row.Child(0).Instantiate(row);
    for (int i = 0; i < row.ChildCount(); ++i) {
        bool isUsed = i < static_cast<int>(items.size());
        row.Child(i).SetActive(isUsed);
        if (isUsed) row.Child(i).Get<RewardItemUI>()->SetData(items[static_cast<size_t>(i)]);
    }
}
