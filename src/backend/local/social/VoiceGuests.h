#pragma once

#include "engine/base/Event.h"
#include "foundation/core/Engine.h"
#include "services/voice/VoiceRelay.h"

namespace game::tessel {

class LocalBackend;

// Tells the relay whose voices go where: those of a team's players, and of a room's whose voice chat is on. Whoever
// leaves, is kicked, is banned or loses his line neither hears nor is heard from that moment.
class VoiceGuests : public Tracked {
 public:
  explicit VoiceGuests(LocalBackend& backend);

  void Open();
  void Update();
  void TellGroups();  // which have changed
  void Review(const Text& userId);
  void AddSettings(Map<Text, Text>& titleData, const Text& userId) const;  // each player signs with a key of his own

 private:
  LocalBackend& m_Backend;
  services::VoiceRelay m_Relay;
};

}  // namespace game::tessel
