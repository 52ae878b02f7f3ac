// The names of one figure's animations, for units whose figures call them otherwise than most.
#pragma once
#include "engine/core/type.h"

struct ClipNames {
    std::vector<std::string> _nameMeleeAttack, _nameRangeAttack;
    std::string _nameDie, _nameIdle;
    std::string _nameRun, _nameRun_90, _nameRun_270;  // aside, up and down the screen
    std::vector<std::string> _nameSkill;
    std::vector<std::string> _specialAnim;
    static void Describe(Type<ClipNames>& t);

    const std::string& NameDie() const { return _nameDie; }
    const std::string& NameIdle() const { return _nameIdle; }
    const std::string& NameRun() const { return _nameRun; }
    const std::string& NameUpRun() const { return _nameRun_90; }
    const std::string& NameDownRun() const { return _nameRun_270; }
    // For a number that there is not the first one, with a line in the log.
    const std::string& NameSkill(int index) const;
    const std::string& NameMeleeAttack(int index) const;
    const std::string& NameRangeAttack(int index) const;
    const std::string& NameSpecialAnim(int index) const;
    const std::string& RandomNameRangeAttack() const;

    // ---- nobody calls these at present ----
    const std::string& RandomNameMeleeAttack() const;
};
