#pragma once

#include "foundation/core/ModuleBase.h"

namespace game {

class TesselManager;

// Of a player's devices one is in his hand. The backend hears which, so that his match begins there.
class TesselPresence : public ModuleBase<TesselManager> {
 protected:
  void OnInitialize() override;

 private:
  void OnTouched();

  bool m_IsAlone = true;  // on no other device since the last log-in
  double m_NextWord = 0;  // real time
};

}  // namespace game
