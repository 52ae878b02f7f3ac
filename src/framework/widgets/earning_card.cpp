/*
 * Picks the card's sprite by name; taken outranks takeable when both hold.
 */
#include "framework/widgets/earning_card.h"

const Sprite* EarningCardPicture(bool isTaken, bool canBeTaken) {
    return Sprite::Find(isTaken ? "UI/card_off" : canBeTaken ? "UI/card_on" : "UI/card");
}
