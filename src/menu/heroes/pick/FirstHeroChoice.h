#pragma once

#include "engine/world/Routine.h"
#include "foundation/core/AutorefMono.h"

namespace game {

// Sees to it that the player has a hero: a new one picks his first. Where the command line orders a match, or says
// "-anyhero", nobody is asked.
class FirstHeroChoice : public AutorefMono {
  DESCRIBED(FirstHeroChoice, AutorefMono)

 public:
  static bool HasHero();

  void OnFirstFrame() override;

 private:
  Routine Provide();
  Routine Ask(List<Text> offered);
  Routine Claim(Text heroId);

  Text m_Picked;
  bool m_IsWaiting = false;
};

}  // namespace game
