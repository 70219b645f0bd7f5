#pragma once

#include "engine/base/Event.h"
#include "foundation/core/Engine.h"

namespace game::NetworkRole {

// An arena is loaded before its host starts, so its components can't ask "am I the host?" when they are created. This
// runs their set-up once: at once where server or client is active, else as soon as they have started.
//   void Trap::OnCreate() { NetworkRole::WhenKnown({this, &Trap::SetUp}); }
void WhenKnown(const Callback<>& setUp);

}  // namespace game::NetworkRole
