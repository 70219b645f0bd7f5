/*
 * Turns the wish to be in a channel into connecting and disconnecting at the voice service. The
 * setters work the wish out anew from the active flag and the id; when it flips, the channel acts
 * on it if the player is logged in, and tells the manager through an event. Before the log-in
 * nothing is joined: the manager calls CheckState again once it is logged in, and from time to
 * time after that.
 */
#include "online/voice/VivoxChannel.h"

#include "models/TitleSettings.h"
#include "online/voice/VivoxEvents.h"
#include "online/voice/VivoxManager.h"

namespace game {

REGISTER(VivoxChannel);

namespace {

using ChannelState = services::VoiceChannel::State;

bool IsLoggedIn() {
  Ref<VivoxManager> manager = VivoxManager::Inst();
  return manager && manager->State() == VivoxManager::LoginState::LoggedIn;
}

}  // namespace

void VivoxChannel::OnFirstFrame() {
  // The manager counts only listed channels when it decides whether to log in, so a wish has no
  // effect there before this.
  VivoxManager::Inst()->Add(this);
  CheckState();
}

void VivoxChannel::SetIsActive(bool value) {
  isActive = value;
  UpdateShouldConnect();
}

void VivoxChannel::SetChannelId(const Text& value) {
  channelId = value;
  UpdateShouldConnect();
}

void VivoxChannel::UpdateShouldConnect() {
  if (shouldConnect == GetShouldConnect()) return;
  // The two differ here, so flipping gives the new value. Setting the same state again ends above,
  // which makes the setters cheap to call in each frame.
  shouldConnect = !shouldConnect;
  CheckState();
  VivoxEvents::OnShouldConnectChanged->RaiseGuarded(this);
}

void VivoxChannel::CheckState() {
  if (IsLoggedIn()) shouldConnect ? Connect() : Disconnect();
}

void VivoxChannel::Connect() {
  if (!IsLoggedIn()) return Log::Error("Can't join a channel when not logged in.");
  // Done only at the first connection, so reconnecting doesn't add the listeners twice. They are
  // in place before Connect, so that the first participants are reported too.
  if (!Session) Follow(VivoxManager::Inst()->Session->Channel(channelId));
  if (Session->GetState() == ChannelState::Connected || Session->GetState() == ChannelState::Connecting) return;
  Text token = Session->Token(VivoxManager::Settings()->tokenSigningKey.Reveal(), VivoxManager::kTokenLife);
  // The name is copied into the answer, which may come when this call is long over.
  auto onAnswer = [name = Session->Name()](const Text& error) {
    if (!error.IsAbsent()) return Log::Error("Could not connect to channel: " + error);
    VivoxManager::Tell("Vivox connected to channel (" + name + ")");
  };
  Session->Connect(token, {.audio = true, .text = false, .transmits = true}, {this, onAnswer});
}

void VivoxChannel::Follow(const Ref<services::VoiceChannel>& session) {
  Session = session;
  auto passOn = [this](auto& from, VivoxEvents::ParticipantEvent& to) {
    // This listener outlives passOn. It may hold "to" by reference because that is the event
    // itself and not a local copy.
    from.Add(this, [this, &to](services::VoiceParticipant* participant) { to.RaiseGuarded(this, participant); });
  };
  passOn(session->OnAdded, *VivoxEvents::OnParticipantAdded);
  passOn(session->OnRemoving, *VivoxEvents::OnParticipantRemoved);
  passOn(session->OnUpdated, *VivoxEvents::OnParticipantUpdated);
}

void VivoxChannel::Disconnect() {
  if (!Session || !VivoxManager::HasInstanceCheck()) return;
  if (Session->GetState() == ChannelState::Disconnecting || Session->GetState() == ChannelState::Disconnected) return;
  Session->Disconnect(
      [name = Session->Name()] { VivoxManager::Tell("Vivox disconnected from channel (" + name + ")"); });
}

void VivoxChannel::Withdraw() {
  // Has to come before Remove, which deletes the channel from the log-in session.
  Disconnect();
  if (Ref<VivoxManager> manager = VivoxManager::Inst()) manager->Remove(this);
}

void VivoxChannel::Destroy() {
  Withdraw();
  engine::Destroy(Ref<Component>(this));
}

}  // namespace game
