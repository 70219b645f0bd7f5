#pragma once

#include "devtools/DevTools.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "net/PeerType.h"

namespace game {

// How an arena connects by itself. An empty text leaves what the panel offers.
struct ConnectionPreset {
  DESCRIBED(ConnectionPreset)
  FIELD(enabled, bool) = false;
  FIELD(editorOnly, bool) = true;  // only with -dev
  FIELD(disableUI, bool) = false;
  FIELD(waitForSeconds, float) = 0;  // before a server or host starts
  FIELD(peer, net::PeerType) = net::PeerType::None;
  FIELD(ip, Text);
  FIELD(port, Text);
  FIELD(playerId, Text);
  FIELD(playerTicket, Text);

  bool Enabled() const { return enabled && (!editorOnly || DevTools::IsDeveloper()); }
};

}  // namespace game
