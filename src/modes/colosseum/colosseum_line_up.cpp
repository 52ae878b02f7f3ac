/*
 * Lets the player put together his heroes for one stage and starts the fight with them. OnSet
 * takes the number of the stage and shows its name and enemies; the click on the start button
 * hands stage and heroes to ChosenBattle before the game is opened.
 */
#include "modes/colosseum/colosseum_line_up.h"

#include "battle/flow/game_play_utils.h"
#include "cloud/player_cloud.h"
#include "cloud/rankings/season_rankings.h"
#include "framework/scene/global_function.h"
#include "framework/widgets/buttons.h"
#include "modes/colosseum/enemy_team.h"
#include "modes/colosseum/stage_name.h"
#include "player/base_user.h"

REGISTER_COMPONENT(ColosseumSelectHero);

void ColosseumSelectHero::Describe(Type<ColosseumSelectHero>& t) {
    t.Base<LineUpScreen>();
    t.Field("_canvasGroupBtnStartBattle", &ColosseumSelectHero::_canvasGroupBtnStartBattle);
    t.Field("_textState", &ColosseumSelectHero::_textState);
    t.Field("teamEnemy", &ColosseumSelectHero::teamEnemy);
    t.Field("canvas", &ColosseumSelectHero::canvas);
}

OrderedMap<int, int>& ColosseumSelectHero::HeroesBySlot() {
    // The record's own map, not a copy: what is changed through it is changed in the record, and
    // QueueSave saves that same record.
    return BaseUser::Instance().ColosseumUserData.HeroesBySlot;
}

void ColosseumSelectHero::QueueSave() { BaseUser::Instance().ColosseumUserData.QueueSave(); }

void ColosseumSelectHero::UpdateStateButtonStartBattle() {
    ButtonLook::Of(*_canvasGroupBtnStartBattle).whyNot = WhyNotReady();
}

void ColosseumSelectHero::OnSet(const Data& data) {
    _stageSelected = data.Get<int>();
    _textState->SetText(ColosseumStageName(_stageSelected));
    teamEnemy->ShowTeamEnemy(_stageSelected, canvas->order + 1, -1.5f, 0.5f);
}

void ColosseumSelectHero::OnClickBtnStartBattle() {
    if (!GlobalFunction::RequireConnection()) return;
    // Saved before the season is looked at, so the choice is kept even when the season has ended
    // and the screen just closes. Without a connection nothing is saved or started.
    SaveTeam();
    if (PlayerCloud::Instance().colosseumRankings->currDataSeasonColosseum.HasEnded()) return Close();
    const ColosseumUserData& record = BaseUser::Instance().ColosseumUserData;
    ChosenBattle::Choose(GameMode::COLOSSEUM, DifficultyType::NORMAL, _stageSelected, 0);
    ChosenBattle::ChooseHeroes(record.HeroesInTeam());
    GamePlayUtils::PlayGame(true);
}
