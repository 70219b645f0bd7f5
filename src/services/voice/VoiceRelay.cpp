/*
 * Answers pings and passes voices on between the players of a channel. A client goes from Hello by
 * way of Challenge and LogIn to a session, names its channels in Here, and then speaks with Say.
 * SetAddresses and SetMembers tell who may be where; Review holds the places against that, and
 * Move alone changes who is present. These two and the serving take m_Mutex, while Hear, Sweep,
 * Review and what they call rely on its being held. Open comes before ServeAside or Serve.
 */
#include "services/voice/VoiceRelay.h"

#include <arpa/inet.h>
#include <openssl/crypto.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <random>

#include "engine/base/Log.h"
#include "engine/web/LocalNetwork.h"

namespace services {

using engine::UdpCaller;
using namespace voice;

namespace {

// After so many Serve goes on to the sweep, which a steady stream would otherwise put off. What is
// left makes the next poll return at once.
constexpr int kMostAtOnce = 500;       // datagrams
constexpr double kChallengeLife = 10;  // s
constexpr double kSilence = 10;        // s, then a session ends
// A voice comes at 50 frames a second, with a few Here besides.
constexpr double kPace = 70;           // datagrams of a session each second,
constexpr double kBurst = 100;         // and at once, after the line has stood still
constexpr int kMostQuestions = 2'000;  // in a second, from whoever hasn't logged in: a flood delays no voice
constexpr size_t kMostDevices = 4;     // of an account

uint64_t RandomNumber() {
  std::random_device random;
  return uint64_t(random()) << 32 | random();
}

std::span<const uint8_t> BytesOf(const auto& value) {
  return {reinterpret_cast<const uint8_t*>(&value), sizeof(value)};
}

// In the same time whatever differs.
bool IsSame(const Proof& a, const Proof& b) { return CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0; }
bool IsSame(const sockaddr_in& a, const sockaddr_in& b) {
  return a.sin_addr.s_addr == b.sin_addr.s_addr && a.sin_port == b.sin_port;
}

}  // namespace

// Its speakers' numbers aren't those of the relay that was there before.
VoiceRelay::VoiceRelay(std::string secret) : m_Secret(std::move(secret)), m_LastSpeaker(uint32_t(RandomNumber())) {}

// The thread polls both files, so it is woken through m_Wake and joined before they are closed.
VoiceRelay::~VoiceRelay() {
  if (m_Thread.joinable()) {
    uint64_t one = 1;
    [[maybe_unused]] ssize_t size = write(m_Wake, &one, sizeof(one));
    m_Thread.join();
  }
  for (int file : {m_Socket, m_Wake})
    if (file >= 0) close(file);
}

bool VoiceRelay::Open(uint16_t port, bool isShared) {
  m_Socket = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
  sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(port)};
  address.sin_addr.s_addr = htonl(isShared ? INADDR_ANY : INADDR_LOOPBACK);
  UdpCaller::LetTell(m_Socket);
  if (bind(m_Socket, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0) return true;
  engine::Log::Warning("Pings and voices can't be answered on port " + std::to_string(port) + ".");
  return false;
}

void VoiceRelay::ServeAside() {
  // Made before the thread starts, because Run copies both files into its poll list just once.
  m_Wake = eventfd(0, EFD_CLOEXEC);
  m_Thread = std::thread(&VoiceRelay::Run, this);
  pthread_setname_np(m_Thread.native_handle(), "voices");
}

void VoiceRelay::Run() {
  constexpr int kPause = 1'000;  // ms, until it looks who has gone
  for (pollfd ready[] = {{m_Socket, POLLIN, 0}, {m_Wake, POLLIN, 0}};;) {
    // Returns after a second even if nothing comes, or silent sessions would stay while nobody
    // sends.
    poll(ready, std::size(ready), kPause);
    if (ready[1].revents) return;
    Serve(std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count());
  }
}

void VoiceRelay::Serve(double now) {
  uint8_t datagram[kLargestDatagram];
  iovec parts[] = {{datagram, sizeof datagram}};
  UdpCaller from{};
  for (int i = 0; i < kMostAtOnce; ++i) {
    ssize_t size = from.Receive(m_Socket, parts);
    if (size < 0) break;
    if (size > ssize_t(sizeof datagram)) continue;
    std::lock_guard lock(m_Mutex);  // for each: whoever has a change to tell isn't kept waiting
    Hear({datagram, size_t(size)}, from, now);
  }
  std::lock_guard lock(m_Mutex);
  if (now - m_LastSweep >= 1) Sweep(now);
}

void VoiceRelay::Hear(std::span<const uint8_t> datagram, const UdpCaller& from, double now) {
  if (datagram.empty()) return;
  // An answer is no ping: with a forged sender two relays would answer each other for ever.
  if (datagram.size() == kPing) return Send(from, datagram.first(1));
  // A challenge carries a proof, so a datagram no longer than a proof gets none: a few bytes don't
  // draw a larger answer. The count is shared with OnLogIn and starts again with each Sweep.
  auto ask = [&] {
    if (datagram.size() > sizeof(Proof) && ++m_Questions <= kMostQuestions)
      Send(from, Challenge{ChallengeFor(from, uint32_t(now))});
  };
  // The handler comes last, because a Bye destroys the session. If the session isn't found at this
  // address, the sender gets a challenge, with which VoiceLine logs in again by itself.
  auto listen = [&](const auto& message, auto handle) {
    if (!message) return;
    Session* session = Find(message->session, from);
    if (!session) return ask();  // it has another address by now, or this program is another one
    if (!MaySend(*session, now)) return;
    session->lastHeard = now;
    handle(*session);
  };
  if (DatagramReader::Read<Hello>(datagram)) return ask();
  if (auto message = DatagramReader::Read<LogIn>(datagram)) return OnLogIn(*message, from, now);
  // An unknown session gets no challenge for a Say: at 50 a second that would be too many, and its
  // next Here gets one.
  if (datagram[0] == Say::kKind) {
    auto message = DatagramReader::Read<Say>(datagram);
    if (Session* session = message ? Find(message->session, from) : nullptr; session && MaySend(*session, now))
      OnSay(*session, *message);
    return;
  }
  auto here = DatagramReader::Read<Here>(datagram);
  listen(here, [&](Session& session) { OnHere(session, *here); });
  auto bye = DatagramReader::Read<Bye>(datagram);
  listen(bye, [&](Session& session) {
    if (bye->number > session.lastNumber) End(session.id);
  });
}

// ---- Who it is

std::string VoiceRelay::KeyOf(const std::string& account) const { return RightTo(m_Secret, account); }

// Nothing is stored for a challenge. It is a signature of address, port and second, with the plain
// second written over its first four bytes, so that IsFresh can read it and work out the same
// proof again.
Proof VoiceRelay::ChallengeFor(const sockaddr_in& from, uint32_t second) const {
  const uint32_t where[] = {from.sin_addr.s_addr, from.sin_port, second};
  Proof challenge = Sign(m_Secret, BytesOf(where));
  std::memcpy(challenge.data(), &second, sizeof second);
  return challenge;
}

bool VoiceRelay::IsFresh(const Proof& challenge, const sockaddr_in& from, double now) const {
  uint32_t second;
  std::memcpy(&second, challenge.data(), sizeof second);
  // A challenge of second 100 holds until just before 110. Another second or another sender gives
  // another signature, so neither can be swapped.
  return second <= now && now - second < kChallengeLife && IsSame(ChallengeFor(from, second), challenge);
}

bool VoiceRelay::IsSignedIn(const std::string& account, in_addr_t address, bool isOwnMachine) const {
  auto found = m_Accounts.find(account);
  return found != m_Accounts.end() &&
         (found->second.addresses.contains(address) || (isOwnMachine && found->second.isOwnMachine));
}

void VoiceRelay::OnLogIn(const LogIn& message, const UdpCaller& from, double now) {
  if (++m_Questions > kMostQuestions || !IsFresh(message.challenge, from, now)) return;
  auto refuse = [&](Obstacle obstacle) { Send(from, Refusal{message.challenge, uint8_t(obstacle)}); };
  auto account = m_Accounts.find(message.account);
  // A machine may reach itself from several of its addresses, so a player signed in on this one
  // may come from an address that isn't in his list.
  const bool isOwnMachine = account != m_Accounts.end() && account->second.isOwnMachine &&
                            engine::LocalNetwork::IsThisMachine(from.sin_addr.s_addr);
  if (!IsSignedIn(message.account, from.sin_addr.s_addr, isOwnMachine)) return refuse(Obstacle::NotSignedIn);
  // No keys are kept: what the client holds as its right is derived from m_Secret and the account
  // anew, and must have signed this challenge.
  if (!IsSame(message.proof, Sign(RightTo(KeyOf(message.account), message.account), message.challenge)))
    return refuse(Obstacle::WrongKey);
  Session& session = Begin(message, from, now);
  session.isOwnMachine = isOwnMachine;
  Send(from, Welcome{message.challenge, session.id});
}

VoiceRelay::Session& VoiceRelay::Begin(const LogIn& message, const UdpCaller& from, double now) {
  std::vector<Session*> his;
  for (const auto& [id, session] : m_Sessions) {
    // The Welcome got lost or is late, so the same session is given again instead of a second one.
    if (IsSame(session->address, from) && session->challenge == message.challenge) return *session;  // asked twice
    if (session->account == message.account) his.push_back(session.get());
  }
  std::ranges::sort(his, {}, &Session::lastHeard);
  // The longest silent comes first, and at most one ends. With four sessions that one makes room;
  // with fewer, only one at the same address goes. They are gathered beforehand because End
  // changes m_Sessions.
  for (Session* session : his)
    if (IsSame(session->address, from) || his.size() >= kMostDevices) {
      End(session->id);
      break;
    }
  auto session = std::make_unique<Session>();
  session->id = RandomNumber();
  session->speaker = ++m_LastSpeaker;
  session->account = message.account;
  session->address = from;
  session->challenge = message.challenge;
  session->lastHeard = session->counted = now;
  session->left = kBurst;
  return *(m_Sessions[session->id] = std::move(session));
}

VoiceRelay::Session* VoiceRelay::Find(uint64_t id, const sockaddr_in& from) {
  auto found = m_Sessions.find(id);
  return found != m_Sessions.end() && IsSame(found->second->address, from) ? found->second.get() : nullptr;
}

void VoiceRelay::End(uint64_t id) {
  // Channels hold plain pointers to their sessions. The extracted node keeps this one alive until
  // Move has taken it out of them.
  auto ended = m_Sessions.extract(id);
  if (!ended) return;
  for (Place& place : ended.mapped()->places) Move(*ended.mapped(), place, false);
}

void VoiceRelay::Sweep(double now) {
  m_LastSweep = now;
  // The next second gets its own allowance of questions.
  m_Questions = 0;
  std::vector<uint64_t> silent;
  for (const auto& [id, session] : m_Sessions)
    if (now - session->lastHeard > kSilence) silent.push_back(id);
  for (uint64_t id : silent) End(id);
}

bool VoiceRelay::MaySend(Session& session, double now) {
  // Time refills the allowance: with 0.5 left, 0.02 s later it is 0.5 + 1.4 = 1.9, so one datagram
  // passes and 0.9 stays. Below 1 nothing passes and nothing is taken off.
  session.left = std::min(session.left + (now - std::exchange(session.counted, now)) * kPace, kBurst);
  return session.left >= 1 && session.left--;
}

// ---- Who is where

void VoiceRelay::SetAddresses(const std::string& account, const std::set<std::string>& hosts) {
  {
    std::lock_guard lock(m_Mutex);
    auto known = m_Accounts.find(account);
    if (known == m_Accounts.end() ? hosts.empty() : known->second.hosts == hosts) return;
  }
  // Worked out between the two locks, so that no voice waits for it.
  Account told{.hosts = hosts, .addresses = {}};
  for (const std::string& host : hosts) {
    in_addr address{};
    if (inet_pton(AF_INET, host.c_str(), &address) != 1) continue;
    told.addresses.insert(address.s_addr);
    told.isOwnMachine |= engine::LocalNetwork::IsThisMachine(address.s_addr);
  }
  std::lock_guard lock(m_Mutex);
  // Without an IPv4 address the account goes, and the review below puts its sessions out of their
  // channels.
  if (told.addresses.empty())
    m_Accounts.erase(account);
  else
    m_Accounts[account] = told;
  for (const auto& [id, session] : m_Sessions)
    if (session->account == account) Review(*session);
}

void VoiceRelay::SetMembers(const std::string& channel, std::set<std::string> accounts) {
  std::lock_guard lock(m_Mutex);
  auto known = m_Channels.find(channel);
  if (known == m_Channels.end() ? accounts.empty() : known->second.accounts == accounts) return;
  m_Channels[channel].accounts = std::move(accounts);
  for (const auto& [id, session] : m_Sessions)
    if (std::ranges::find(session->places, channel, &Place::channel) != session->places.end()) Review(*session);
  // Comes after the reviews, which put everybody out of the emptied channel: Move still has to
  // look it up.
  if (m_Channels[channel].accounts.empty()) m_Channels.erase(channel);
}

// Membership alone isn't enough: the account must also still be signed in at the session's
// address.
bool VoiceRelay::MayBeIn(const Session& session, const std::string& channel) const {
  auto found = m_Channels.find(channel);
  return found != m_Channels.end() && found->second.accounts.contains(session.account) &&
         IsSignedIn(session.account, session.address.sin_addr.s_addr, session.isOwnMachine);
}

void VoiceRelay::Review(Session& session) {
  for (Place& place : session.places) Move(session, place, MayBeIn(session, place.channel));
}

void VoiceRelay::Move(Session& session, Place& place, bool isIn) {
  if (place.isIn == isIn) return;
  // The channel is there in both cases: MayBeIn has just found it for whoever enters, and it isn't
  // erased while a place is in it.
  Channel& channel = m_Channels.at(place.channel);
  // The place stays out, and the next Here tries again through Review.
  if (isIn && channel.present.size() >= kMostMembers) return;
  place.isIn = isIn;
  if (isIn)
    channel.present.push_back(&session);
  else
    std::erase(channel.present, &session);
  // One counter serves all channels, so a channel that is erased and made again doesn't return to
  // a version that a client may still hold.
  channel.version = ++m_LastVersion;
  for (const Session* each : channel.present) TellMembers(*each, place.channel);
  // It is no longer among those present, so it gets version 0 and an empty list.
  if (!isIn) TellMembers(session, place.channel);
}

void VoiceRelay::OnHere(Session& session, const Here& message) {
  // An older Here that was overtaken would bring back channels that have been left.
  if (message.number <= session.lastNumber || message.channels.size() > kMostChannels) return;
  session.lastNumber = message.number;
  // Built in the order of the message, because Say names a channel by its index. A known place
  // moves over as it is, without a new proof; what then remains in session.places has been left,
  // and must be moved out before the list is replaced.
  std::vector<Place> places;
  for (const Here::Channel& wanted : message.channels) {
    auto known = std::ranges::find(session.places, wanted.name, &Place::channel);
    if (known != session.places.end()) {
      places.push_back(*known);
      session.places.erase(known);
    } else if (IsSame(wanted.proof, Sign(RightTo(KeyOf(session.account), wanted.name), BytesOf(session.id)))) {
      places.push_back({wanted.name});
    } else {
      places.push_back({});  // the others keep their numbers
    }
  }
  for (Place& left : session.places) Move(session, left, false);
  session.places = std::move(places);
  Review(session);
  for (size_t i = 0; i < session.places.size(); ++i) {
    auto channel = m_Channels.find(session.places[i].channel);
    uint32_t version = session.places[i].isIn ? channel->second.version : 0;
    // Makes up for a lost list: a client that names version 7 where the channel is at 8 gets the
    // members again. Whoever isn't in has version 0, and is told so each time.
    if (version != message.channels[i].version || version == 0) TellMembers(session, message.channels[i].name);
  }
  // Goes out even if nobody speaks, and so keeps VoiceLine from dialling anew.
  Send(session.address, Heard{session.id, message.number});
}

void VoiceRelay::TellMembers(const Session& session, const std::string& name) {
  Members members{.session = session.id, .channel = name, .version = 0, .members = {}};
  auto channel = m_Channels.find(name);
  if (channel != m_Channels.end() &&
      std::ranges::find(channel->second.present, &session) != channel->second.present.end()) {
    members.version = channel->second.version;
    for (const Session* each : channel->second.present) members.members.push_back({each->speaker, each->account});
  }
  Send(session.address, members);
}

// ---- What they say

bool VoiceRelay::IsNew(Session& session, uint32_t frame) {
  constexpr uint32_t kRemembered = 64;
  if (frame > session.lastFrame) {
    const uint32_t step = frame - session.lastFrame;
    // Bit n - 1 stands for the frame n before lastFrame. From lastFrame 10 without bits, frame 13
    // is a step of 3 and sets bit 2, which is frame 10. Frame 12 then has age 1 and finds bit 0
    // clear, so it passes, but only once. A shift by 64 or more would be undefined, and the frames
    // before are too old by then anyway.
    session.framesBefore = step >= kRemembered ? 0 : session.framesBefore << step | uint64_t(1) << (step - 1);
    session.lastFrame = frame;
    return true;
  }
  const uint32_t age = session.lastFrame - frame;
  // 64 frames are 1.28 s. Beyond them a late frame can't be told from a repeated one, so it is
  // dropped.
  if (age == 0 || age >= kRemembered) return false;
  const uint64_t bit = uint64_t(1) << (age - 1);
  return !(std::exchange(session.framesBefore, session.framesBefore | bit) & bit);
}

void VoiceRelay::OnSay(Session& session, const Say& message) {
  if (message.channel >= session.places.size() || !session.places[message.channel].isIn) return;
  // Comes after the check of the place, so a frame turned away there isn't marked as heard.
  if (!IsNew(session, message.speech.frame)) return;
  Voice voice{.session = 0, .speaker = session.speaker, .speech = message.speech};
  for (const Session* listener : m_Channels.at(session.places[message.channel].channel).present) {
    // This leaves out the speaker's other devices too, and VoiceLine makes no voice for its own
    // account.
    if (listener->account == session.account) continue;
    // VoiceLine drops a voice that bears another session's number, so it is set for each listener.
    voice.session = listener->id;
    Send(listener->address, voice);
  }
}

template <class Message>
void VoiceRelay::Send(const UdpCaller& to, const Message& message) const {
  Send(to, Datagram(message).Bytes());
}

void VoiceRelay::Send(const UdpCaller& to, std::span<const uint8_t> datagram) const {
  iovec parts[] = {{const_cast<uint8_t*>(datagram.data()), datagram.size()}};
  to.Answer(m_Socket, parts);
}

}  // namespace services
