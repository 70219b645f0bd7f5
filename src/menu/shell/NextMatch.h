#pragma once

#include "engine/world/Component.h"
#include "engine/world/Routine.h"
#include "foundation/core/Engine.h"

namespace game {

// The short way into a match: at home, or on the "-join" server. With "-join" or "-mode" the menu takes it by itself.
class NextMatch : public Component {
  DESCRIBED(NextMatch, Component)

 public:
  FIELD(modeId, Text) = "brawl";  // unless "-mode" names another one

  static bool IsOrdered();  // by the command line
  CALLABLE(Begin) void Begin();

  void OnFirstFrame() override;

 private:
  void OnMenuReady(bool isReady);
  Routine Play();

  bool m_HasBegun = false;
};

}  // namespace game
