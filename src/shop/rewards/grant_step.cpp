// "grant Ruby 0 5000" in a play: item type, id and quantity, through the one path of rewards.
#include "engine/play/play.h"
#include "player/base_user.h"
#include "shop/rewards/reward_utils.h"

PLAY_STEP(grant) {
    BaseItem item;
    if (words.size() != 3 || !ValueOf<ItemType>().Parse(&item.type, words[0], {}) ||
        !ParseNumber(words[1], item.id) || !ParseNumber(words[2], item.quantity))
        return "needs an item type, an id and a quantity";
    if (!BaseUser::Instance().IsDataLoaded()) return "the player's record is not loaded yet";
    RewardUtils::AddData(item, true, "play");
    return "";
}
