#pragma once

#include "engine/base/List.h"
#include "engine/base/Map.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Registry.h"
#include "engine/base/Shared.h"
#include "foundation/core/Engine.h"

namespace game {

class PlayerData;
struct GameModeSettings;

// Players who win together.
class Team {
 public:
  static constexpr uint8_t UNSET = 0, BLUE = 1, RED = 2;  // ids

  List<Ref<PlayerData>> Players;  // in the order in which they joined

  float GetTotalScore() const;
  bool AddToTotalScore(float value);                             // in equal parts; false when nobody is there to get it
  bool RemoveFromTotalScore(float value, float minPlayerScore);  // whether all of it could be taken
  float TryRemoveFromTotalScore(float value, float minPlayerScore);  // in one round; how much it was
};

// The teams by id. They follow the team ids of the records, and stay when they are empty.
class Teams {
 public:
  static inline PerWorld<Map<uint8_t, Shared<Team>>> Dict;

  static uint8_t LocalTeam();              // this device's player's; 0 without one
  static Team* GetTeam(uint8_t teamId);    // made when it is missing
  static uint8_t GetID(const Team* team);  // 0 for an unknown one
  static void Add(uint8_t toTeam, PlayerData* player);
  static void Remove(uint8_t fromTeam, const PlayerData* player);
  // Of equal ones the first.
  static Team* GetHighestScoredTeam(float& highestScore, const Team* ignoreTeam = nullptr);

  static bool IsSufficientForSorting(const Registry<PlayerData>& players, const GameModeSettings& settings);
  // Builds teams of equal size, if possible without parting those who queued together, and gives the records their ids.
  static void Sort(const Registry<PlayerData>& players, const GameModeSettings& settings, bool allowDisbalance);
};

}  // namespace game
