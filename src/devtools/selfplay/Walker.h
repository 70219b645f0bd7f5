#pragma once

#include "engine/world/Routine.h"
#include "foundation/core/Engine.h"

// How a player gets past whatever the game puts in his way: questions, offers, rewards, advertisements.
namespace game::Walker {

inline constexpr double kGlance = 0.2;  // s between two taps; a present bursts only under quick ones

// Taps away the one that lies on top, or sits it out. False when there is none but the one that holds `wanted`.
bool AnswerInterruption(const Ref<Component>& wanted = {});

// Clears the way, scrolls there and taps. What stays out of reach is an error line, unless it is destroyed meanwhile
// or not wanted any more.
Routine Press(Ref<Component> button, std::function<bool()> isWanted = {});

Routine GoHome();  // in the menu, by the screens' back buttons

}  // namespace game::Walker
