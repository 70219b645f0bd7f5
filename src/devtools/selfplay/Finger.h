#pragma once

#include "engine/world/Routine.h"
#include "foundation/core/Engine.h"

namespace engine {
class UiRect;
}

// A finger on the screen. It goes through Input, so it reaches only what a player's would.
namespace game::Finger {

Vector2 Middle(const UiRect& rect);
const char* Hindrance(const UiRect& rect);  // why it can't be pressed, as "is covered"; null when it can
bool IsTooEarly(const UiRect& rect);        // a tap would pass for the second one of a double tap
bool Reaches(const Ref<Component>& button);

void Tap(Vector2 point);
void Tap(const Component& button);       // where it is, whatever lies there
Routine Drag(Vector2 from, Vector2 to);  // and rests, so that nothing is flung

}  // namespace game::Finger
