#pragma once

#include <map>
#include <mutex>
#include <set>
#include <thread>
#include <unordered_map>

#include "engine/web/UdpCaller.h"
#include "services/voice/VoiceWire.h"

namespace services {

// Passes what players say on to the others of their channel, and never looks into it. It answers pings, too, as both
// come to one port. It goes by what it is told of accounts and channels: whoever owns it may take as long as he wants.
// An address that hasn't proved that it hears gets nothing but a question, no larger than its own, and no wrong word
// leaves a trace.
class VoiceRelay {
 public:
  explicit VoiceRelay(std::string secret);
  VoiceRelay(const VoiceRelay&) = delete;
  ~VoiceRelay();

  bool Open(uint16_t port, bool isShared);
  // One of them: a thread that serves from now on, or the owner in each of his frames.
  void ServeAside();
  void Serve(double now);  // all that has come

  // Any thread; they hold from that moment.
  std::string KeyOf(const std::string& account) const;                                // with which he signs
  void SetAddresses(const std::string& account, const std::set<std::string>& hosts);  // he is signed in from there
  void SetMembers(const std::string& channel, std::set<std::string> accounts);        // with none it ends

 private:
  struct Place {
    std::string channel;
    bool isIn = false;
  };
  struct Session {
    uint64_t id = 0;
    uint32_t speaker = 0;
    std::string account;
    engine::UdpCaller address{};
    bool isOwnMachine = false;
    voice::Proof challenge{};
    double lastHeard = 0, left = 0, counted = 0;  // of what it may send; seconds
    uint32_t lastNumber = 0;
    uint32_t lastFrame = 0;
    uint64_t framesBefore = 0;  // that came, one bit for each
    std::vector<Place> places;
  };
  struct Account {
    std::set<std::string> hosts;
    std::set<in_addr_t> addresses;
    bool isOwnMachine = false;
  };
  struct Channel {
    std::set<std::string> accounts;
    std::vector<Session*> present;
    uint32_t version = 0;
  };

  void Run();
  void Hear(std::span<const uint8_t> datagram, const engine::UdpCaller& from, double now);
  void OnLogIn(const voice::LogIn& message, const engine::UdpCaller& from, double now);
  void OnHere(Session& session, const voice::Here& message);
  void OnSay(Session& session, const voice::Say& message);
  Session& Begin(const voice::LogIn& message, const engine::UdpCaller& from, double now);
  Session* Find(uint64_t id, const sockaddr_in& from);
  void End(uint64_t id);
  void Sweep(double now);

  voice::Proof ChallengeFor(const sockaddr_in& from, uint32_t second) const;
  bool IsFresh(const voice::Proof& challenge, const sockaddr_in& from, double now) const;
  static bool MaySend(Session& session, double now);
  static bool IsNew(Session& session, uint32_t frame);
  bool IsSignedIn(const std::string& account, in_addr_t address, bool isOwnMachine) const;
  bool MayBeIn(const Session& session, const std::string& channel) const;

  void Review(Session& session);  // whether it may still be where it is
  void Move(Session& session, Place& place, bool isIn);
  void TellMembers(const Session& session, const std::string& channel);
  template <class Message>
  void Send(const engine::UdpCaller& to, const Message& message) const;
  void Send(const engine::UdpCaller& to, std::span<const uint8_t> datagram) const;

  const std::string m_Secret;
  int m_Socket = -1, m_Wake = -1;
  std::thread m_Thread;

  std::mutex m_Mutex;  // guards what follows
  std::unordered_map<uint64_t, std::unique_ptr<Session>> m_Sessions;
  std::unordered_map<std::string, Account> m_Accounts;
  std::map<std::string, Channel> m_Channels;
  uint32_t m_LastVersion = 0, m_LastSpeaker;
  double m_LastSweep = 0;
  int m_Questions = 0;  // since
};

}  // namespace services
