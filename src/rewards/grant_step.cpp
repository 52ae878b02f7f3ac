// "grant Ruby 0 5000" in a play: item type, id and quantity, through the one path of rewards.
// A rune may go on with its star, from 0, and its level: "grant Rune 2 1 3 7".
#include "engine/play/play.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"

PLAY_STEP(grant) {
    GiftItem item;
    if (words.size() == 5 && !(ParseNumber(words[3], item.star) && ParseNumber(words[4], item.level)))
        return "needs a star and a level";
    if ((words.size() != 3 && words.size() != 5) || !ValueOf<ItemType>().Parse(&item.type, words[0], {}) ||
        !ParseNumber(words[1], item.id) || !ParseNumber(words[2], item.quantity))
        return "needs an item type, an id and a quantity";
    if (!BaseUser::Instance().IsDataLoaded()) return "the player's record is not loaded yet";
    RewardUtils::GiveGifts(item, true, "play");
    return "";
}
