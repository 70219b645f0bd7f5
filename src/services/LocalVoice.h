#pragma once

#include <memory>

#include "engine/base/PerWorld.h"
#include "services/StandIn.h"
#include "services/Voice.h"

namespace services {

// The clients of one process that use the same server hear each other, whatever world each is in.
class LocalVoice : public Voice, public StandIn {
 public:
  static inline engine::PerWorld<LocalVoice> Current;
  LocalVoice();
  ~LocalVoice() override;

  void Speak(float energy) { m_Energy = energy; }  // into the microphone, until told otherwise
  void DropSession();                              // as a broken connection does

  void Initialise(const Text& server, const Text& domain, const Text& issuer, Callback<Text> done) override;
  bool IsStarted() const override { return m_IsStarted; }
  void CleanUp() override;
  Ref<VoiceSession> Session(const Text& account) override;
  bool IsInputMuted() const override { return m_IsMuted; }
  void SetInputMuted(bool muted) override;

 private:
  class Participant;
  class Channel;
  class Account;
  void Listen();

  Text m_Server;
  bool m_IsStarted = false, m_IsMuted = false;
  float m_Energy = 0;
  std::unique_ptr<Account> m_Session;
};

}  // namespace services
