#pragma once

#include "foundation/core/MonoSingleton.h"
#include "match/players/DamageInfo.h"
#include "online/records/SlowMotionSettings.h"

namespace game {

class PlayerData;
class SlowMotionEffect;
struct GameModeSettings;
enum class FootballEventType : uint8_t;

// Starts slow motion for what this device's player does and suffers, and for each goal, as the running mode wants it.
class GameplaySlowMotion : public MonoSingleton<GameplaySlowMotion> {
  DESCRIBED(GameplaySlowMotion, MonoSingleton<GameplaySlowMotion>)

 public:
  static Ref<SlowMotionEffect> Get(const Ref<PlayerData>& player);  // of his hero; none without one
  static Ref<SlowMotionEffect> FindNearest(Vector3 position);

  // For two players, either of whom may be none, and for all that is within `radius` of them.
  static void SlowMo(const Ref<PlayerData>& localPlayer, const Ref<PlayerData>& remotePlayer,
                     const SlowMotionSettings& localPlayerSettings, const SlowMotionSettings& othersSettings,
                     float radius, bool overrideCurrent);

  void OnPlayerTookDamage(const Hit& hit);

  void OnCreate() override;
  void OnFirstFrame() override;

 private:
  void OnPlayerKnockedOut(const Hit& hit);
  void OnPlayerKilled(const Hit& hit);
  void OnFootbalEvent(FootballEventType type, Ref<PlayerData> player);

  FIELD(footballGoalInterceptSlowMotion, SlowMotionSettings) = {Ease::OutCubic, 0, 0.1f, Ease::InExpo, 0.1f, 0};
  FIELD(footballGoalScoredSlowMotion, SlowMotionSettings) = {Ease::OutCubic, 0, 0.2f, Ease::InExpo, 0.5f, 0};
};

}  // namespace game
