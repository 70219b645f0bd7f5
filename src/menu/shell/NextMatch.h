#pragma once

#include "engine/world/Component.h"
#include "engine/world/Routine.h"
#include "foundation/core/Engine.h"

namespace game {

// The short way into a match that the command line orders: at home with "-mode", or on the "-join" server.
class NextMatch : public Component {
  DESCRIBED(NextMatch, Component)

 public:
  FIELD(modeId, Text) = "brawl";  // unless "-mode" names another one

  static bool IsOrdered();  // by the command line

  void OnFirstFrame() override;

 private:
  void OnMenuReady(bool isReady);
  Routine Play();

  bool m_IsOfOtherVersion = false;  // than the "-join" server
};

}  // namespace game
