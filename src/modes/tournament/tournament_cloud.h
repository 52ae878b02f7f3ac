// The tournament's dealings with the cloud: joining a session, energy, results and prizes. They are done one
// after the other, each on the records as the cloud has them at that moment, and they outlive the screen that
// has asked for them.
#pragma once
#include "cloud/tournament_records.h"
#include "cloud/user_record.h"
#include "engine/scene/singleton.h"
#include "modes/shared/season_prize.h"
#include "platform/cloud.h"

// NotDue: the cloud was reached, and what it holds speaks against it.
enum class TournamentOutcome { Done, NotDue, Failed };

class TournamentCloud final : public SingletonMonoDontDestroy<TournamentCloud> {
  public:
    using Answer = Callback<TournamentOutcome>;
    static void Describe(Type<TournamentCloud>& t) { t.Base<Component>(); }

    // Brings the player into the present session, with the energy of a new day and the prizes that are due.
    // Not due while he has no name.
    void TournamentInit(Answer answer);
    // The same on the records as this device has them, for who makes up a season to try its prizes.
    void EnterSessionAsKnown(Answer answer);
    // Takes the energy for a battle on that map. Not due without it, or when that session is over.
    void PayForBattle(int mapId, Answer answer);
    // That which waits on this device. It goes with any record that is written.
    void SendEnergy(Answer answer);
    // What the next TournamentInit sends, unless it is sent before.
    static void SaveResult(const TournamentModel& result);
    // Not due when its session is over. One that fails is kept.
    void SaveAndSendResult(const TournamentModel& result, Answer answer);
    // One that was kept.
    void SendResult(Action tried);
    // One is kept that counts as soon as it is sent; that of an earlier session does not.
    static bool HasResultToSend();
    // The same, also while nobody knows which session is running.
    static bool CanResultStillCount();
    // Answers with the prizes that waited; they are his only when it is done.
    void ClaimReward(Callback<TournamentOutcome, const std::vector<GiftItem>&> answer);

    // Whether the next TournamentInit brings him the prize of a session that has ended, or of its season.
    static bool IsPrizeDue(const UserRecord& user, const CurrSessionModel& session);
    static bool IsNewDay(DateTime date);
    // What a new day brings him: all of it, or what he has left of one that comes again. None while the last
    // one goes on.
    static std::optional<int> EnergyOfNewDay(const UserRecord& user);
    // Gives it to him. False while the last one goes on.
    static bool BeginDay(UserRecord& user);
    // The row of the grand season's prizes for that place among so many.
    static int RowOfGrandPrize(int place, int total);

  private:
    using State = CloudDatabase::State;
    static bool IsSessionPrizeDue(const UserRecord& user, const CurrSessionModel& session);
    // Again from its beginning when another of his devices has written meanwhile.
    Routine RunAfterOthers(std::function<Routine()> work, Answer answer);
    Routine IEInit();
    Routine EnterSessionWithoutCloud();
    Routine EnterSession();
    void AddSessionPrize();
    Routine JoinSession();
    Routine AddGrandPrize();
    Routine PayEnergy(int mapId);
    Routine SendUserRecord();
    Routine PushResult();
    Routine ClaimPrizes();
    void BeginWithUser();

    // Each of these ends the work in hand when the cloud does not answer it.
    Routine ReadUserRecord();
    Routine ReadSession();
    Routine ReadEntry(std::string path);
    Routine WriteUserRecord();
    // Who is paid the prizes that wait in his record.
    Routine FindPrizeHolder(void (SeasonPrize::*ask)(Callback<ClaimHolder>) const);
    Routine WaitForAnswer();
    void SetAnswer(State answer) { state = answer; }
    void SetAnswerDone(bool isDone) { state = isDone ? State::Found : State::Failed; }

    int turnsGiven = 0, turnsDone = 0;
    bool takesConditions = false;  // the world, as far as this run has seen
    // Of the work in hand. The record is a copy, which counts once the cloud has taken it.
    UserRecord user;
    bool isNewDay = false;               // which this work has begun
    int carriedEnergy = 0;               // that part of its energy which the cloud does not have yet
    int carriedVideos = 0;               // and those of its videos
    int askedEnergy = 0;                 // what he spends with this work, less than 0
    std::optional<std::string> refused;  // the notes on whose condition the cloud did not take it
    TournamentOutcome outcome = TournamentOutcome::Done;
    std::optional<State> state;
    ClaimHolder holder = ClaimHolder::Nobody;
    Json entry;
    std::vector<GiftItem> prizes;
};
