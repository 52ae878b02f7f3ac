// The names of clips, states and parameters that units and screens play by.
#pragma once

#include <string>
#include <string_view>

namespace AnimationConstants {
// States and parameters of screens, effects, towers and props.
inline constexpr std::string_view INIT = "init";
// These are views of string literals, which live as long as the program, so a view may be kept
// without a copy. A view in general does not promise a closing zero, so code that takes one has to
// go by its size.
inline constexpr std::string_view HIDE = "hide";
inline constexpr std::string_view IDLE = "idle";
inline constexpr std::string_view ATTACK = "attack";
inline constexpr std::string_view ATTACK_SPEED = "attack_speed";
// The EFFECT_ of these constants is not part of the text: EFFECT_FADE is just "fade" and
// EFFECT_OPEN just "open".
inline constexpr std::string_view EFFECT_FADE = "fade";
inline constexpr std::string_view EFFECT_STOP = "stop";
inline constexpr std::string_view EFFECT_OPEN = "open";
inline constexpr std::string_view EFFECT_CLOSE = "close";
inline constexpr std::string_view EFFECT_BERSERK = "berserk";
inline constexpr std::string_view EFFECT_DIRECTION = "direction";
inline constexpr std::string_view LOOP = "loop";
inline constexpr std::string_view DIALOG_POS = "pos";

// Clips of puppets. "_90" and "_270" are the variants that face up and down.
inline constexpr std::string_view ATTACK_MELEE1_NAME = "attack_melee_1";
// The number is set off by an underscore, "attack_melee_2", unlike "attack2" further down. The two
// spellings are different names, so one cannot stand in for the other.
inline constexpr std::string_view ATTACK_MELEE2_NAME = "attack_melee_2";
inline constexpr std::string_view ATTACK_MELEE3_NAME = "attack_melee_3";
inline constexpr std::string_view ATTACK_RANGE1_NAME = "attack_range_1";
inline constexpr std::string_view ATTACK_RANGE2_NAME = "attack_range_2";
inline constexpr std::string_view ATTACK_RANGE3_NAME = "attack_range_3";
// What follows "attack_range_" is an angle here and a number in "attack_range_1". Where both occur
// the number comes first, as in "attack_range_1_90". Code that takes a name apart must not read 90
// as the ninetieth attack.
inline constexpr std::string_view ATTACK_RANGE_90_NAME = "attack_range_90";
inline constexpr std::string_view ATTACK_RANGE1_90_NAME = "attack_range_1_90";
inline constexpr std::string_view ATTACK_RANGE2_90_NAME = "attack_range_2_90";
inline constexpr std::string_view ATTACK_RANGE3_90_NAME = "attack_range_3_90";
inline constexpr std::string_view DIE_NAME = "die";
// The constant counts from 0 and the clip from 1: IDLE0_NAME is "idle_1", and its partner
// IDLE1_NAME further down is "idle_2". An index taken from the constant needs 1 added to give the
// clip.
inline constexpr std::string_view IDLE0_NAME = "idle_1";
inline constexpr std::string_view RUN_NAME = "run";
inline constexpr std::string_view SKILL_ACTIVE_NAME = "skill_active";
// The first of these has no number, so the pair is "skill_active" and "skill_active_2". Putting 1
// behind the stem gives "skill_active_1", which no constant here names.
inline constexpr std::string_view SKILL_ACTIVE2_NAME = "skill_active_2";
inline constexpr std::string_view SKILL_ACTIVE_IMPACT = "skill_active_impact";
inline constexpr std::string_view SKILL_PASSIVE_NAME = "skill_passive";
// Here the bare name and the one with 1 both exist, as "skill_passive" and "skill_passive_1". They
// are two names, not two spellings of one.
inline constexpr std::string_view SKILL_PASSIVE1_NAME = "skill_passive_1";
inline constexpr std::string_view SKILL_PASSIVE2_NAME = "skill_passive_2";
inline constexpr std::string_view SKILL_PASSIVE3_NAME = "skill_passive_3";
// The name without a number stands beside "attack_melee_1" to "attack_melee_3" and does not cover
// them. That is why BLOW_EVENTS lists all four.
inline constexpr std::string_view ATTACK_MELEE_NAME = "attack_melee";
inline constexpr std::string_view ATTACK_RANGE_NAME = "attack_range";
// "skill_1" with an underscore is not SKILL1, which is "skill1". The same holds for 0, 2 and 3, so
// the _NAME at the end of the constant decides which spelling is meant.
inline constexpr std::string_view SKILL1_NAME = "skill_1";
inline constexpr std::string_view SKILL2_NAME = "skill_2";
inline constexpr std::string_view SKILL3_NAME = "skill_3";
inline constexpr std::string_view SKILL4_NAME = "skill_4";
inline constexpr std::string_view RUN_UP_NAME = "run_90";
inline constexpr std::string_view RUN_DOWN_NAME = "run_270";
// The same text as IDLE. Equal views compare equal whichever constant they come from, so a change
// to one of the two would part names that match now.
inline constexpr std::string_view IDLE_NAME = "idle";
inline constexpr std::string_view IDLE_90_NAME = "idle_90";
inline constexpr std::string_view SKILL_NAME = "skill";
inline constexpr std::string_view APPEAR_NAME = "appear";
inline constexpr std::string_view ACTIVE_NAME = "active";
inline constexpr std::string_view SKILL0_NAME = "skill_0";
inline constexpr std::string_view BULLET_IMPACT = "attack_impact";
inline constexpr std::string_view GRALDUR_RUN_XMAS = "run_xmas";
// The bare skin name. PREFIX_POWER_NAME_ANIM below is the same word with a slash, for putting in
// front of a clip.
inline constexpr std::string_view SKIN_POWER = "skin_power";

// The events of clips at which units strike and shoot.
inline constexpr std::string_view BLOW_EVENTS[] = {ATTACK_MELEE_NAME, ATTACK_MELEE1_NAME, ATTACK_MELEE2_NAME,
                                                   ATTACK_MELEE3_NAME};
// As in BLOW_EVENTS, the name without a number comes first, so index n from 1 to 3 holds the name
// that ends in n: SHOT_EVENTS[2] is "attack_range_2". The names with "_90" are not in the list, so
// a search for "attack_range_2_90" finds nothing. The constants have to stand above the arrays
// that are built from them.
inline constexpr std::string_view SHOT_EVENTS[] = {ATTACK_RANGE_NAME, ATTACK_RANGE1_NAME, ATTACK_RANGE2_NAME,
                                                   ATTACK_RANGE3_NAME};

// No code plays these; a figure or a template may have them.
inline constexpr std::string_view NONE = "none";
inline constexpr std::string_view NEW = "new";
inline constexpr std::string_view FINISH = "finish";
inline constexpr std::string_view SWITCH = "switch";
inline constexpr std::string_view BUFF = "buff";
inline constexpr std::string_view INIT_IDLE = "init_idle";
inline constexpr std::string_view INIT_IDLE0 = "init_idle0";
inline constexpr std::string_view INIT_IDLE1 = "init_idle1";
inline constexpr std::string_view RECALL = "recall";
inline constexpr std::string_view LEFT = "left";
inline constexpr std::string_view DOWN = "down";
inline constexpr std::string_view SHOW = "show";
inline constexpr std::string_view IDLE0 = "idle0";
inline constexpr std::string_view IDLE1 = "idle1";
inline constexpr std::string_view IDLE_LEFT = "idle_left";
inline constexpr std::string_view INIT_MOVE = "init_move";
inline constexpr std::string_view MOVE = "move";
inline constexpr std::string_view MOVE_FLY = "move_fly";
inline constexpr std::string_view MOVE0 = "move0";
inline constexpr std::string_view MOVE1 = "move1";
inline constexpr std::string_view MOVE0_END = "move0_end";
inline constexpr std::string_view MOVE1_END = "move1_end";
inline constexpr std::string_view MOVE2 = "move2";
inline constexpr std::string_view MOVE2_END = "move2_end";
inline constexpr std::string_view MOVE_UP = "move_up";
inline constexpr std::string_view MOVE_DOWN = "move_down";
inline constexpr std::string_view RUN = "run";
inline constexpr std::string_view DURATION = "duration";
inline constexpr std::string_view COOLDOWN = "cooldown";
inline constexpr std::string_view COOLDOWN_ACTIVE = "cooldown_active";
inline constexpr std::string_view COOLDOWN_FINISH = "cooldown_finish";
inline constexpr std::string_view PASSIVE0 = "passive0";
inline constexpr std::string_view PASSIVE1 = "passive1";
inline constexpr std::string_view PASSIVE2 = "passive2";
// The same text as ATTACK_RANGE_NAME, which is in SHOT_EVENTS.
inline constexpr std::string_view ATTACK_RANGE = "attack_range";
inline constexpr std::string_view ATTACK0 = "attack0";
inline constexpr std::string_view ATTACK1 = "attack1";
inline constexpr std::string_view ANGLE = "angle";
inline constexpr std::string_view ATTACK2 = "attack2";
inline constexpr std::string_view ATTACK3 = "attack3";
inline constexpr std::string_view ATTACK4 = "attack4";
inline constexpr std::string_view ATTACK5 = "attack5";
inline constexpr std::string_view SKILL = "skill";
inline constexpr std::string_view SKILL0 = "skill0";
inline constexpr std::string_view SKILL1 = "skill1";
inline constexpr std::string_view SKILL2 = "skill2";
inline constexpr std::string_view SKILL3 = "skill3";
inline constexpr std::string_view SKILL0_LEFT = "skill0_left";
inline constexpr std::string_view SKILL0_END = "skill0_end";
inline constexpr std::string_view CAST = "cast";
inline constexpr std::string_view SUMMON = "summon";
inline constexpr std::string_view TIME_GATE = "timegate";
inline constexpr std::string_view DIE = "die";
inline constexpr std::string_view DIE_LEFT = "die_left";
inline constexpr std::string_view DIE0 = "die0";
inline constexpr std::string_view VARNISH = "varnish";
inline constexpr std::string_view BORN = "born";
inline constexpr std::string_view PREBORN = "preborn";
// "b_move" and "is_move" are two names, and neither is "move". Setting one says nothing about the
// other.
inline constexpr std::string_view BOOL_MOVE = "b_move";
inline constexpr std::string_view IS_MOVE = "is_move";
inline constexpr std::string_view BOOL_IS_TINY = "is_tiny";
inline constexpr std::string_view MOVE_SPEED = "move_speed";
// The same text as DOWN. The prefix only tells who it is meant for, so a comparison cannot tell
// the two constants apart.
inline constexpr std::string_view SOLDIER_DOWN = "down";
inline constexpr std::string_view SOLDIER_SLEEP = "sleep";
inline constexpr std::string_view SOLDIER_DEAD = "dead";
inline constexpr std::string_view SOLDIER_TURN = "turn";
inline constexpr std::string_view DIALOG_DISAPPEAR = "disappear";
inline constexpr std::string_view DIALOG_APPEAR = "appear";
inline constexpr std::string_view DIALOG_SAY = "say";
inline constexpr std::string_view DIALOG_LISTEN = "listen";
// The capital B belongs to the name. The other names in this list are in small letters, and a
// comparison of views tells the two cases apart.
inline constexpr std::string_view IS_BOSS = "isBoss";
inline constexpr std::string_view END_ATTACK = "end_attack";
inline constexpr std::string_view Skill4 = "skill4";
inline constexpr std::string_view Skill4_READY = "skill4_ready";
inline constexpr std::string_view FLIP = "flip";
inline constexpr std::string_view SPAWN = "spawn";
// A pattern, not a clip: {0} has to be filled first. With 1 it gives "attack_melee_1", the text of
// ATTACK_MELEE1_NAME; with 0 it gives "attack_melee_0", which no constant here names.
inline constexpr std::string_view MELEE_ATTACK_NAME_FORMAT = "attack_melee_{0}";
// Filled with 3 this gives "attack_range_3". Filled with 90 it gives the text of
// ATTACK_RANGE_90_NAME, the variant that faces up, so the number must be that of an attack.
inline constexpr std::string_view ATTACK_RANGE_NAME_FORMAT = "attack_range_{0}";
inline constexpr std::string_view IDLE1_NAME = "idle_2";
inline constexpr std::string_view FLY_NAME = "fly";
inline constexpr std::string_view FLY_TO_IDLE_NAME = "fly_to_idle";
inline constexpr std::string_view IDLE_TO_FLY_NAME = "idle_to_fly";
inline constexpr std::string_view SUMMON_NAME = "summon";
inline constexpr std::string_view BULLET_ATTACK = "attack";
inline constexpr std::string_view BULLET_SKILL_1_IMPACT = "skill_1_impact";
inline constexpr std::string_view mark_1 = "mark_1";
inline constexpr std::string_view mark_2 = "mark_2";
inline constexpr std::string_view mark_3 = "mark_3";
// The angle follows the skill as it follows the run in "run_90". With a numbered skill it comes
// last: "skill_2_90" is skill 2 facing up.
inline constexpr std::string_view SKILL_RUN_UP = "skill_90";
inline constexpr std::string_view SKILL_RUN_DOWN = "skill_270";
inline constexpr std::string_view SKILL2_RUN_UP = "skill_2_90";
inline constexpr std::string_view SKILL2_RUN_DOWN = "skill_2_270";
inline constexpr std::string_view SKIN_DEFAULT = "skin_default";
}  // namespace AnimationConstants
namespace Anim = AnimationConstants;

// The clips of an enemy that comes in two skins, a plain and a strong one.
namespace CustomNameAnim {
// The slash is part of the prefix, so the methods below add none. A name that brings its own slash
// would end up with two.
inline constexpr std::string_view PREFIX_DEFAULT_NAME_ANIM = "skin_default/";
inline constexpr std::string_view PREFIX_POWER_NAME_ANIM = "skin_power/";

// ---- nobody calls these at present ----
inline std::string GetDefaultNameAnim(std::string_view name) {
    // The prefix becomes a string of its own first, because a view cannot be appended to. "run"
    // gives "skin_default/run", and an empty name gives the prefix alone. The result owns its
    // characters, so `name` has to live only until the call returns.
    return std::string(PREFIX_DEFAULT_NAME_ANIM).append(name);
}
// Works like GetDefaultNameAnim with the other prefix: "run" becomes "skin_power/run". A name that
// already has a prefix gets a second one, since nothing looks for it.
inline std::string GetPowerNameAnim(std::string_view name) {
    return std::string(PREFIX_POWER_NAME_ANIM).append(name);
}
}  // namespace CustomNameAnim
