// When an ad may be asked for again. The waits are game time: they stand still in a pause.
#pragma once
#include "engine/core/signal.h"

class IRequestStrategy : public Referable {
  public:
    Signal<> OnRequest;  // a wait is over

    // Begins a wait, unless one runs.
    void Request();
    // An ad was loaded. A running wait goes on.
    virtual void MarkSuccess() {}
    // For good.
    void Cancel() { isCancelled = true; }

  protected:
    virtual float NextDelay() = 0;

  private:
    void OnWaited();
    bool isWaiting = false;
    bool isCancelled = false;
};

// Waits `baseValue` seconds to the power of the attempts since the last success, `maxRetryAttempt` at most.
class ExponentialCooldown final : public IRequestStrategy {
  public:
    ExponentialCooldown(int maxRetryAttempt, int baseValue)
        : _maxRetryAttempt(maxRetryAttempt), _baseValue(baseValue) {}
    void MarkSuccess() override { _retryAttempt = 0; }

  private:
    float NextDelay() override;
    int _maxRetryAttempt, _baseValue;
    int _retryAttempt = 0;

  public:
    // ---- nobody calls these at present ----
    void SetBaseValue(int baseValue) { _baseValue = baseValue; }
    void SetMaxRetryAttempt(int maxRetryAttempt) { _maxRetryAttempt = maxRetryAttempt; }
};

class FixedCooldown final : public IRequestStrategy {
  public:
    explicit FixedCooldown(float interval) : _interval(interval) {}

  private:
    float NextDelay() override { return _interval; }
    float _interval;

  public:
    // ---- nobody calls these at present ----
    void SetInterval(float interval) { _interval = interval; }
};
