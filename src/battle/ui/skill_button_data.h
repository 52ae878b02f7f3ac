// How often the player may cast a skill; the skill tells it to its button.
#pragma once

struct SkillButtonData {
    float cooldown = 0;   // seconds; a charge comes back in the same time
    float stack = 1;      // charges
    float timeStack = 0;  // seconds between two casts while charges are left
};
