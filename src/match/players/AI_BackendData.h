#pragma once

#include "match/players/PlayerBackendData.h"
#include "models/BotNames.h"

namespace game {

// A bot's profile: invented, so that it looks like a player's.
class AI_BackendData : public PlayerBackendData {
  DESCRIBED(AI_BackendData, PlayerBackendData)

 public:
  int FakeHeroLvl = 0, FakeHeroTrophies = 80;  // before its record gets a player id

  bool IsAI() const override { return true; }
  void Fetch() override;

  static constexpr auto& DisplayNames = kBotNames;

 private:
  Text FreeName() const;
};

}  // namespace game
