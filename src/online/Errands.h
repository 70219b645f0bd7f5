#pragma once

#include "engine/base/Event.h"
#include "foundation/core/Engine.h"

namespace game {

namespace tessel {
struct ErrorResponse;
}

// For what must get through although the backend is away, late or refusing. All of it ends with the session.
namespace Errands {

inline constexpr double kPause = 5;  // seconds before another try

bool IsSignedIn();                                       // and what the log-in brought is in
void WhenSignedIn(Callback<> work, double seconds = 0);  // no sooner than that; at once if it can

// What an error says of its request.
bool MayHaveArrived(const tessel::ErrorResponse& error);  // only the answer is missing
bool IsRefusedForNow(const tessel::ErrorResponse& error);

// Fetches user data and inventory until they are in, without a word to the player. A log-in serves as well.
void Refetch(Callback<> then = {});

}  // namespace Errands

}  // namespace game
