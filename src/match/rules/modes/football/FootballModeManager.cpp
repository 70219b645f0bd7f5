#include "match/rules/modes/football/FootballModeManager.h"

namespace game {

REGISTER(FootballModeManager);

Ref<FootballModeManager> FootballModeManager::Instance() {
  return dynamic_cast<FootballModeManager*>(ModeManagerBase::Inst().Get());
}

}  // namespace game
