#pragma once

#include "foundation/core/ModuleBase.h"
#include "models/TitleSettings.h"
#include "online/ping/PingResult.h"

namespace game {

class PingRegionManager;

// A sequence of probes of one region: it stays with an endpoint that answers, and gives up after some rounds over all.
class PingBase : public ModuleBase<PingRegionManager> {
 public:
  Event<Shared<PingResult>> OnCompleted;  // a listener may destroy it
  Shared<PingResult> Result;
  int skipSamples = 0;  // the first ones also pay for finding the way
  static constexpr int kMostSamples = 20;

  static Shared<PingBase> For(PingRegionManager* manager, const Shared<PingSetting>& setting);  // absent if unusable

  virtual PingMethod Method() const = 0;
  virtual bool InLoop() const {
    return Result->Times.Count() < std::min(Settings->samples, kMostSamples) && attemptsLeft > 0;
  }
  virtual void Start();
  virtual void Stop() = 0;

 protected:
  const Text& Endpoint() const { return Settings->endpoints[endpointIndex]; }
  void OnPingSucsess(double seconds) { OnPingSucsess(int(std::lrint(seconds * 1000))); }
  void OnPingSucsess(int milliseconds);
  void OnPingTimeOut();
  void OnPingCompleted();

  Shared<PingSetting> Settings;
  int endpointIndex = 0;
  int64_t attemptsLeft = 0;  // rounds
};

// Its probes are routines of the manager.
class CoroutinePingBase : public PingBase {
 public:
  void Start() override;
  void Stop() override;

 protected:
  virtual Routine Ping() = 0;

 private:
  Routine Loop();

  RoutineHandle current;
};

}  // namespace game
