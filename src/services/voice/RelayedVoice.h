#pragma once

#include <map>
#include <memory>

#include "engine/audio/Microphone.h"
#include "engine/base/PerWorld.h"
#include "services/Voice.h"
#include "services/voice/VoiceWorker.h"

namespace engine {
class Speaker;
}

namespace services {

// Voice chat by way of a relay, which the backend is. Its voices play through the world's loudspeaker.
class RelayedVoice : public Voice, public engine::Tracked {
 public:
  static inline engine::PerWorld<RelayedVoice> Current;
  RelayedVoice();
  ~RelayedVoice() override;

  void Initialise(const Text& server, const Text& domain, const Text& issuer, Callback<Text> done) override;
  bool IsStarted() const override { return m_IsStarted; }
  void CleanUp() override;
  Ref<VoiceSession> Session(const Text& account) override;
  bool IsInputMuted() const override { return m_IsMuted; }
  void SetInputMuted(bool muted) override { m_IsMuted = muted; }
  void FindMicrophone(Callback<bool> done) override { m_Microphone.Find(done); }
  bool IsDeaf() const override { return m_Worker.IsDeaf(); }
  void SetVolume(float gain) override { m_Volume = gain; }

 private:
  class Participant;
  class Channel;
  class Account;
  void Update();
  void EndSession();
  void Play(const VoiceLine::News& known);

  engine::Microphone& m_Microphone;  // these two outlast it
  engine::Speaker& m_Speaker;
  VoiceWorker m_Worker;
  std::unique_ptr<Account> m_Session;
  std::vector<std::unique_ptr<Account>> m_Ended;         // in this frame: they may be raising an event
  std::map<std::shared_ptr<HeardVoice>, int> m_Playing;  // with the ids that the loudspeaker knows them by
  bool m_IsStarted = false, m_IsMuted = true, m_IsPaused = false;
  float m_Volume = 1;
  int m_LastNumber = 0, m_LastVoice = 0;
};

}  // namespace services
