/*
 * Offers a per-world event for points that start or cease to lie in the arena, and a static call
 * that raises it guarded.
 */
#pragma once

#include "match/players/ModeEventsBase.h"

namespace game {

class BrawlPointObject;

class BrawlModeEvents : public ModeEventsBase {
  DESCRIBED(BrawlModeEvents, ModeEventsBase)

 public:
  static inline PerWorld<Event<BrawlPointObject*>> OnPointActivityChanged;  // on every peer

  static void RaiseOnPointActivityChanged(BrawlPointObject* point) { OnPointActivityChanged->RaiseGuarded(point); }
};

}  // namespace game
