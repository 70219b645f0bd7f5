#pragma once

#include <filesystem>

#include "devtools/selfplay/Thumbs.h"
#include "foundation/core/MonoSingleton.h"
#include "foundation/time/CoroutineX.h"
#include "online/records/MatchTypes.h"

namespace game {

class Hero;
class NetworkCharacter;

// A client that plays by itself, for load and soak tests: all of it but the walk through the menu.
class SelfPlayingClientTestGameplay : public MonoDontDestroySingleton<SelfPlayingClientTestGameplay> {
  DESCRIBED(SelfPlayingClientTestGameplay, MonoDontDestroySingleton<SelfPlayingClientTestGameplay>)

 public:
  struct Resolution {
    DESCRIBED(Resolution)
    FIELD(x, int) = 192;
    FIELD(y, int) = 108;
  };

  FIELD(debug, bool) = true;
  FIELD(disableDebugStackTraceInBuilds, bool) = false;
  FIELD(disableErrorStackTraceInBuilds, bool) = false;
  FIELD(disableCameras, bool) = false;
  FIELD(disableRenderers, bool) = true;  // of heroes
  FIELD(disableAudio, bool) = true;
  FIELD(overrideHeadless, bool) = true;
  FIELD(isHeadless, bool) = false;
  FIELD(setMatchesFinishedCount, bool) = true;
  FIELD(matchesFinishedCount, int) = 50;
  FIELD(setScreenResolution, bool) = false;
  FIELD(screenResolution, Resolution);

  static inline PerWorld<std::optional<int>> userIndex;  // of this client's slot file, which goes when it quits
  static std::filesystem::path UserIndexesLocation();

  void OnFirstFrame() override;
  void OnEachFrame() override;
  void OnDestroying() override;

 protected:
  void OnAwake() override;

 private:
  Routine SignIn();
  void OnActiveSceneChanged();
  void OnMenuReady(bool isReady);
  void OnCharacterSpawned(NetworkCharacter* character);
  void OnSpawned(Hero* hero);
  void OnMatchStatusChange(MatchStatus status, MatchStatus old);
  void OnGameplayModeChanged(GameplayMode mode);
  Routine LeaveResults();
  void Report() const;
  static void OnQuitting();

  Thumbs m_Thumbs;
  CoroutineX m_Results{this};
};

}  // namespace game
