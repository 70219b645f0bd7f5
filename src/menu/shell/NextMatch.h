#pragma once

#include "engine/world/Component.h"
#include "engine/world/Routine.h"
#include "foundation/core/Engine.h"

namespace game {

// The short way into a match: at home, or on the "-join" server. With "-join" or "-mode" the menu takes it by itself.
class NextMatch : public Component {
  DESCRIBED(NextMatch, Component)

 public:
  FIELD(modeId, Text) = "brawl";        // unless "-mode" names another one
  FIELD(givesFirstHero, bool) = false;  // also where no match is ordered

  static bool IsOrdered();  // by the command line
  CALLABLE(Begin) void Begin();

  void OnFirstFrame() override;

 private:
  void OnMenuReady(bool isReady);
  Routine GetHero();
  Routine Play();
  void PickHero();

  bool m_HasHero = false, m_HasBegun = false;
};

}  // namespace game
