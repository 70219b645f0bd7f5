/*
 * Declares a trigger that plays, pauses or stops one particle system, its own object's unless a
 * field names another.
 */
#pragma once

#include "engine/graphics/Particles.h"
#include "ui/core/ActionTriggerBase.h"

namespace game {

class UIParticleSystemTrigger : public ActionTriggerBase {
  DESCRIBED(UIParticleSystemTrigger, ActionTriggerBase)

 public:
  // Counted from 1, so Pause is 2 and Stop is 3.
  enum class Action { Play = 1, Pause, Stop };
  FIELD(action, Action) = Action::Play;
  FIELD(player, Ref<ParticleSystem>);  // its own object's, unless content names one

  // Looked up anew at each call; nothing is kept in the field.
  Ref<ParticleSystem> Player() const { return player ? player : Get<ParticleSystem>(); }
  void Invoke() override;
};
ENUM_NAMES(UIParticleSystemTrigger::Action, Play, Pause, Stop)

}  // namespace game
