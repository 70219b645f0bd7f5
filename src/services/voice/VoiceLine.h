#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "services/voice/VoiceWire.h"

namespace services {

class HeardVoice;

// The way to the relay, by datagrams. It gets what the game wants, and keeps up what it knows: whoever wants something
// else says all of it anew. Another network or another relay at the same address is no reason to begin again. One
// thread.
class VoiceLine {
 public:
  enum class State { Out, Asking, In };

  struct Wish {
    int logIn = 0;  // another number for each one; 0 for none
    std::string host;
    uint16_t port = 0;
    std::string account, right;
    struct Channel {
      int join = 0;  // another number for each time
      std::string name, right;
      bool operator==(const Channel&) const = default;
    };
    std::vector<Channel> channels;
    bool operator==(const Wish&) const = default;
  };

  struct Member {
    std::string account;
    std::shared_ptr<HeardVoice> voice;  // none for the player himself
    bool operator==(const Member&) const = default;
  };
  struct Channel {
    int join = 0;
    State state = State::Asking;
    std::string refusal;
    std::vector<Member> members;
    bool operator==(const Channel&) const = default;
  };
  struct News {
    int logIn = 0;
    State state = State::Out;
    std::string refusal;  // where it is out against its wish
    std::vector<Channel> channels;
    bool operator==(const News&) const = default;
  };

  ~VoiceLine();

  void Follow(const Wish& wish);
  void Work(double now);  // whatever has come, and what is due
  void Say(const std::string& channel, const voice::Speech& speech);

  const News& Known() const { return m_Known; }
  int Socket() const { return m_Socket; }  // -1 without a log-in

 private:
  struct Place {
    uint32_t version = 0;  // of the members
    double since = -1;     // it waits to be let in
  };

  void Dial();
  void Hang();
  void End(std::string refusal);
  void Hear(std::span<const uint8_t> datagram);
  void OnMembers(const voice::Members& message);
  void KeepUp(double now);
  void SayWhere();
  template <class Message>
  void Send(const Message& message);

  Wish m_Wish;
  News m_Known;
  std::vector<Place> m_Places;                               // of the channels, in their order
  std::map<uint32_t, std::shared_ptr<HeardVoice>> m_Voices;  // by speaker

  int m_Socket = -1;
  double m_Now = 0, m_Since = 0, m_LastHeard = 0, m_LastDialled = 0, m_NextWord = 0;
  voice::Proof m_Challenge{};
  bool m_IsChallenged = false;
  uint64_t m_Session = 0;
  uint32_t m_Number = 0;  // of the last `Here`
};

}  // namespace services
