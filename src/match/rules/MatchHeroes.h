#pragma once

#include "foundation/core/Engine.h"

namespace game {

class ModeManagerBase;
class NetworkCharacter;
class PlayerData;

// The heroes of a match: they come, fall, go and come back. Only the host's match has it.
class MatchHeroes {
 public:
  explicit MatchHeroes(ModeManagerBase& match) : m_Match(match) {}

  void SpawnCharacters();  // of all who are ready and have none
  Ref<NetworkCharacter> SpawnCharacter(PlayerData& record);
  bool DestroyCharacters();  // at once; whether there were any
  void Update();             // the dead and the lost go, and come back when they have waited

 private:
  void RemoveDead() const;
  void Respawn() const;
  void RemoveLost() const;

  ModeManagerBase& m_Match;
};

}  // namespace game
