#pragma once

#include "engine/base/Event.h"
#include "foundation/core/Engine.h"

namespace game {

// For what must get through although the backend is away, late or refusing. All of it ends with the session.
namespace Errands {

inline constexpr double kPause = 5;  // seconds before another try

bool IsSignedIn();                                       // and what the log-in brought is in
void WhenSignedIn(Callback<> work, double seconds = 0);  // no sooner than that; at once if it can

}  // namespace Errands

}  // namespace game
