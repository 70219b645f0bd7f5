#pragma once

#include "foundation/core/MonoSingleton.h"

namespace game {

class PingBase;
struct PingResult;
struct PingSetting;

// Measures the way to each region of match servers, and writes it into the player's statuses for team and room: as
// "REGION-ping" in milliseconds, and as "REGION-ping-proximity", which is 0 for the nearest.
class PingRegionManager : public MonoDontDestroySingleton<PingRegionManager> {
  DESCRIBED(PingRegionManager, MonoDontDestroySingleton<PingRegionManager>)

 public:
  FIELD(skipFirstSampleCount, int) = 1;
  static constexpr int kMostRegions = 32, kMostProbes = 200;  // a minute, of all regions: the settings name any address

  Map<Text, Shared<PingResult>> Results;  // by region
  Map<Text, Shared<PingBase>> Processing;
  Event<> OnPingUpdated;  // when nothing is being measured any more

  bool IsReady() const { return !Results.IsEmpty() && Processing.IsEmpty(); }  // a match may be looked for
  void UpdatePing(const List<Shared<PingSetting>>& settings);                  // measures what is due
  bool MayProbe();                                                             // asked before each, which it counts

  void OnDestroying() override;

 protected:
  void OnAwake() override;

 private:
  bool TakeKnownResult(const PingSetting& setting);
  void OnSceneLoaded(const Text& name);
  void OnCompleted(const Shared<PingResult>& result);
  void PingUpdated();

  double m_MinuteStart = 0;
  int m_Probes = 0;  // since then
};

}  // namespace game
