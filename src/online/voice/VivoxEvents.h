#pragma once

#include "engine/base/PerWorld.h"
#include "foundation/core/Engine.h"
#include "services/Voice.h"

namespace game {

class VivoxChannel;

// What happens in voice chat. A participant's account is his user id. Raise with RaiseGuarded.
struct VivoxEvents {
  using ParticipantEvent = Event<Ref<VivoxChannel>, services::VoiceParticipant*>;

  static inline PerWorld<Event<services::VoiceSession::State>> OnLogInStateChange;
  static inline PerWorld<Event<VivoxChannel*>> OnShouldConnectChanged;
  static inline PerWorld<ParticipantEvent> OnParticipantAdded;
  static inline PerWorld<ParticipantEvent> OnParticipantRemoved;  // he is about to be
  static inline PerWorld<ParticipantEvent> OnParticipantUpdated;
  static inline PerWorld<Event<Text, bool>> OnMuteChanged;  // user id, muted
  static inline PerWorld<Event<bool>> OnMicrophonePermissionChanged;
};

}  // namespace game
