// The frame around every battle: how it is started from the menus, what follows the player's answer to its
// end, and what is saved. Besides, small things that much of a battle uses.
#pragma once
#include "battle/flow/battle_result.h"
#include "battle/flow/chosen_battle.h"
#include "data/data_utils.h"
#include "data/table_kind.h"

enum class AttackType : int;

// Shared by the skill buttons and whoever casts for them.
struct AutoCast {
    static inline bool IsAutoPlay = false;
};

struct GamePlayUtils {
    // A battle is near: most of what it shows is the same for all, and can be read before it begins.
    static void PreloadPictures();
    // One may come: what its objects are made from is read while there is time.
    static void PreloadTemplates();
    // ---- from the menus into a battle and back ----
    // Opens the battle of the chosen mode, when the player can pay for it.
    static void PlayGame(bool canShowLoading);
    static void HandlePopupAnswer(PopupAnswer type, const BattleResult* data, bool isFinishGame);
    // Whether the battle began anew; it does not when the player cannot pay.
    static bool Replay(const BattleResult* data, bool isFinishGame);
    // Stars, gems and records of a battle that has ended.
    static void SaveResult(BattleResult& data);
    // The battle has not begun: it costs nothing.
    static void CancelBattle();
    // It cannot be played: the player is told.
    static void GoHomeWithError();

    // ---- small things ----
    static int ChosenMapStars();
    static int TournamentTableOf(int mapId);  // the place of its table
    static TableKind GetEnemyDataType(DifficultyType selectedDifficulty);
    static DifficultyType NextDifficulty(DifficultyType difficultyType);
    static float PriceOfBuyBack(int level, int numberBuyBack, float cooldownRemain);
    static bool IsNormalAttack(AttackType type);
    static bool IsAttackOrSkill(AttackType type);
    // The event from which a hero's look comes.
    static bool CanOpenOffline(int eventType) {
        return eventType > 1000 ? eventType == 2000 : eventType >= 0 && eventType <= 3;
    }
    static bool CheckCanAutoSave(GameMode mode) { return mode == GameMode::CAMPAIGN; }

    // ---- nobody calls these at present ----
    static constexpr auto GetStageId = DataUtils::GetStageId;
};
