#pragma once

#include "match/bots/AI_Behaviour.h"
#include "match/players/DamageInfo.h"
#include "match/players/HealthState.h"

namespace game {

class NetworkCharacter;
class PlayerData;

// What bots do in several modes.

class AI_Attacking : public AI_State {
 public:
  using AI_State::AI_State;
  bool TryStart(Ref<Hero> hero, bool tryToKill);  // false for none
  bool TryStart(bool tryToKill);                  // whoever it picks

  void Start() override;
  void Update() override;
  void Finish() override;
};

class AI_RandomAction : public AI_State {
 public:
  using AI_State::AI_State;
  void Start() override;
  void Update() override;
  void Finish() override;
};

// Struggles to its feet.
class AI_Revive : public AI_State {
 public:
  explicit AI_Revive(AI_Behaviour& behaviour);
  void Start() override;
  void Update() override;

 private:
  void OnHealthStateChange(NetworkCharacter* character, HealthState state);
};

// Goes to a mate who is down, if it is the nearest.
class AI_ReviveTeammate : public AI_State {
 public:
  explicit AI_ReviveTeammate(AI_Behaviour& behaviour);
  void Update() override;
  void Finish() override;

 private:
  void OnPlayerKnockedOut(const Hit& hit);
  bool IsNearestTo(PlayerData& victim) const;
};

// Runs away from a fight that it is about to lose, until it has recovered.
class AI_RunToSafeSpot : public AI_State {
 public:
  explicit AI_RunToSafeSpot(AI_Behaviour& behaviour);
  std::optional<float> overrideRunChance;  // instead of the settings'

  // Any that has no enemy near it and is so far from the bot.
  std::optional<Vector3> FindSafeSpot(float minDistance, float maxDistance) const;
  bool TryToRun();  // sets out for one, in whatever state; false when no place is safe

  void Start() override;
  void Update() override;
  void Finish() override;

 private:
  void OnHealthChanged(NetworkCharacter* character, uint16_t health, int delta);
  bool ShouldRun() const;
  bool IsThereAnEnemyNearby(Vector3 position, float maxDistance) const;
};

}  // namespace game
