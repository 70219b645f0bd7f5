#pragma once

#include "engine/base/Event.h"
#include "foundation/core/Engine.h"

namespace game {

namespace tessel {
struct ErrorResponse;
}

namespace Purchases {

// The way back for whatever was paid or marked in advance: the error callback of such a request. It fetches user data
// and inventory again, whether or not the screen that asked is still there; without a connection the next log-in
// brings them. `onFailed` runs at once, for what the screen itself has to take back.
//   inventory.UpgradeHero.Execute({.heroId = id}, {this, &Panel::OnUpgraded}, Purchases::RefetchOnError());
Callback<tessel::ErrorResponse> RefetchOnError(Callback<> onFailed = {});

}  // namespace Purchases

}  // namespace game
