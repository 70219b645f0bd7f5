#pragma once

#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "foundation/core/Engine.h"

namespace game {

// One row of a table of listeners; it holds for as long as its owner lives.
template <class... Args, class Listener>
void Hear(Tracked* owner, PerWorld<Event<Args...>>& event, Listener listener) {
  event->Add(Callback<Args...>(owner, std::move(listener)));
}

}  // namespace game
