#pragma once

#include "match/rules/ModeManagerBase.h"

namespace game {

class FootballModeManager : public ModeManagerBase {
  DESCRIBED(FootballModeManager, ModeManagerBase)

 public:
  static Ref<FootballModeManager> Instance();  // none while another mode runs

  game::GameplayMode GameplayMode() const override { return game::GameplayMode::Football; }
  uint8_t BallOwnerControllerId() const { return m_BallOwnerControllerId; }  // 0 = nobody

 private:
  SyncVar<uint8_t> m_BallOwnerControllerId{this};
};

}  // namespace game
