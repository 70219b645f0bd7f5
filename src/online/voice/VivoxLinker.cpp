/*
 * Follows the log-in state of voice chat: logged in, the listed volumes go down to silence, and
 * logged out, they are read back from disk. In each frame it also passes the mixer's gain on to
 * the voices.
 */
#include "online/voice/VivoxLinker.h"

#include "engine/world/Scenes.h"
#include "online/voice/VivoxEvents.h"
#include "ui/settings/GameSettings.h"
#include "ui/settings/SoundSettings.h"

namespace game {

REGISTER(VivoxLinker);

void VivoxLinker::OnFirstFrame() {
  using State = services::VoiceSession::State;
  VivoxEvents::OnLogInStateChange->Add(this, [this](State state) {
    // The states in between are ignored, so the sound changes only when a log-in or log-out is
    // complete.
    if (state == State::LoggedIn || state == State::LoggedOut) SetSilent(state == State::LoggedIn);
  });
  Scenes::OnLoaded->Add(this, [this](const Text&) { m_IsNewScene = true; });
}

void VivoxLinker::OnEachFrame() {
  // The exchange stands first so that the mark is cleared even when nothing is silenced.
  if (std::exchange(m_IsNewScene, false) && m_IsSilent) SetSilent(true);  // it has loaded the player's volumes
  if (mixer) services::Voice::Inst().SetVolume(mixer->Gain(mixerGroup));
}

void VivoxLinker::OnDestroying() {
  if (m_IsSilent) SetSilent(false);
}

void VivoxLinker::SetSilent(bool isSilent) {
  constexpr float kSilence = -80;  // dB
  // Remembered even if the settings aren't there yet: the next loaded scene then applies the
  // silence.
  m_IsSilent = isSilent;
  if (!GameTools::GameSettings::HasInstanceCheck()) return;
  GameTools::SoundSettings& sound = GameTools::SoundSettings::Inst();
  for (const Text& param : muteVolumeParams)
    if (isSilent)
      sound.SetFloat(param, kSilence, false);
    else
      sound.LoadFromDisk(param, 0);
}

}  // namespace game
