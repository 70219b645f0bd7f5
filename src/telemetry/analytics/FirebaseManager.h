#pragma once

#include "foundation/core/MonoSingleton.h"
#include "foundation/prefs/PersistentValue.h"

namespace game {

struct MatchResultMessage;

// Tells the analytics service what happens in the game, and when a player has come to count as engaged. It hears
// nothing until the service has answered that it is there.
class FirebaseManager : public MonoDontDestroySingleton<FirebaseManager> {
  DESCRIBED(FirebaseManager, MonoDontDestroySingleton<FirebaseManager>)

 public:
  // How many missions a container holds now, by its save key. Whoever keeps the missions sets it.
  static inline PerWorld<std::function<int(const Text&)>> CountMissions;

  void OnFirstFrame() override;

 private:
  void Init();
  void HearOfSession();
  void HearOfMatches();
  void HearOfEconomy();
  void HearOfProgress();
  void HearOfFirstSteps();
  void HearOfOthers();
  void OnMatchResultReceived(const MatchResultMessage* result);

  static inline const PersistentBool InstallVersionReported{"firebase_version_reported"};
  static inline const PersistentInt conversionEngagedWithGameplay{"ac_m"};
  static inline const PersistentInt conversionEngagedWithRewardedAds{"ac_ra"};
  static inline const PersistentInt conversionEngagedMatchesWithFriends{"ac_mf"};
};

}  // namespace game
