/*
 * Keeps a player logged in at a relay over UDP, and in the channels that he wants. Follow takes
 * the whole wish; Work reads what has come, then KeepUp sends the one word that is due: Hello,
 * LogIn in answer to a challenge, or Here with the channels. Words are repeated until an answer
 * comes, so a lost datagram only costs time. The channels of m_Wish and m_Known and the m_Places
 * share one order, and Say names a channel by its index there.
 */
#include "services/voice/VoiceLine.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>

#include "services/Voice.h"
#include "services/voice/HeardVoice.h"

namespace services {

using namespace voice;

namespace {

// In seconds.
constexpr double kAgain = 0.25;      // a question without an answer
constexpr double kBetweenWords = 1;  // when all is well
constexpr double kSilence = 2.5;     // then the way there may be another one by now
constexpr double kPatience = 20;     // then the game hears of it

}  // namespace

// The empty wish has logIn 0, so a line that is still open says Bye and closes its socket.
VoiceLine::~VoiceLine() { Follow({}); }

void VoiceLine::Follow(const Wish& wish) {
  const bool isOther = wish.logIn != m_Wish.logIn;
  if (isOther) {
    Hang();
    m_Known = {.logIn = wish.logIn, .state = wish.logIn ? State::Asking : State::Out, .refusal = {}, .channels = {}};
    m_Since = -1;
  }
  m_Wish = wish;
  if (isOther && wish.logIn) Dial();

  std::vector<Channel> channels;
  std::vector<Place> places;
  for (const Wish::Channel& wanted : wish.channels) {
    // Matched by join and not by name: whoever leaves and joins again starts with version 0, and
    // so is told the members anew.
    auto known = std::ranges::find(m_Known.channels, wanted.join, &Channel::join);
    const bool isKnown = known != m_Known.channels.end();
    places.push_back(isKnown ? m_Places[size_t(known - m_Known.channels.begin())] : Place());
    channels.push_back(isKnown ? *known : Channel{.join = wanted.join, .refusal = {}, .members = {}});
    if (!isKnown) m_NextWord = 0;
  }
  if (channels.size() != m_Known.channels.size()) m_NextWord = 0;
  m_Known.channels = std::move(channels);
  m_Places = std::move(places);
}

// ---- The socket

// Anew where the network has changed: a socket keeps the address that it had.
void VoiceLine::Dial() {
  if (m_Socket >= 0) close(m_Socket);
  m_Socket = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
  sockaddr_in relay{.sin_family = AF_INET, .sin_port = htons(m_Wish.port)};
  inet_pton(AF_INET, m_Wish.host.c_str(), &relay.sin_addr);
  // Connecting a UDP socket sends nothing. It fixes the peer, so that send needs no address and
  // recv gives only the relay's datagrams.
  connect(m_Socket, reinterpret_cast<sockaddr*>(&relay), sizeof relay);
  m_LastDialled = m_Now;
  // A challenge is bound to the address that asked for it, so the old one is of no use from the
  // new socket.
  m_IsChallenged = false;
  m_NextWord = 0;
}

void VoiceLine::Hang() {
  if (m_Socket < 0) return;
  // The relay takes a Bye only if its number is above that of the last Here.
  if (m_Session) Send(Bye{m_Session, ++m_Number});
  close(std::exchange(m_Socket, -1));
  m_Session = 0;
  m_Number = 0;
  m_Voices.clear();
}

// The wish keeps its logIn, so following it again dials nothing; it takes another number to start
// anew.
void VoiceLine::End(std::string refusal) {
  Hang();
  m_Known.state = State::Out;
  m_Known.refusal = std::move(refusal);
  m_Known.channels.clear();
  m_Places.clear();
}

template <class Message>
void VoiceLine::Send(const Message& message) {
  const Datagram datagram(message);
  send(m_Socket, datagram.Bytes().data(), datagram.Bytes().size(), MSG_NOSIGNAL);
}

// ---- What comes and goes

void VoiceLine::Work(double now) {
  const double asleep = now - std::exchange(m_Now, now);
  if (m_Socket < 0) return;
  // Patience counts from the first Work after a log-in, which finds -1 here. A long gap between
  // two calls is taken out: if the relay was heard 1 s before a sleep of 60 s, it counts as silent
  // for 1 s, not 61.
  if (m_Since < 0)
    m_Since = m_LastHeard = m_LastDialled = now;
  else if (asleep > kSilence)  // as a phone lets its games do in the background: nobody has kept silent meanwhile
    for (double* time : {&m_Since, &m_LastHeard}) *time += asleep;
  uint8_t datagram[kLargestDatagram];
  // Hear may end the log-in and close the socket, so the socket is looked at before each read and
  // once more before KeepUp.
  for (ssize_t size; m_Socket >= 0 && (size = recv(m_Socket, datagram, sizeof datagram, 0)) >= 0;)
    Hear({datagram, size_t(size)});
  for (const auto& [speaker, voice] : m_Voices) voice->Rest(now);
  if (m_Socket >= 0) KeepUp(now);
}

void VoiceLine::Hear(std::span<const uint8_t> datagram) {
  if (auto heard = DatagramReader::Read<voice::Voice>(datagram)) {
    if (heard->session != m_Session) return;
    m_LastHeard = m_Now;
    if (auto voice = m_Voices.find(heard->speaker); voice != m_Voices.end()) voice->second->Put(heard->speech, m_Now);
  } else if (auto members = DatagramReader::Read<Members>(datagram)) {
    if (members->session == m_Session) OnMembers(*members);
  } else if (auto echo = DatagramReader::Read<Heard>(datagram)) {
    if (echo->session == m_Session) m_LastHeard = m_Now;
  } else if (auto question = DatagramReader::Read<Challenge>(datagram)) {
    m_Challenge = question->challenge;
    m_IsChallenged = true;
    m_NextWord = 0;
  } else if (auto welcome = DatagramReader::Read<Welcome>(datagram)) {
    if (!m_IsChallenged || welcome->challenge != m_Challenge) return;
    // From here on a second copy of the same Welcome is ignored, and doesn't set the numbers back.
    m_IsChallenged = false;
    m_Session = welcome->session;
    m_Number = 0;
    m_LastHeard = m_Now;
    m_NextWord = 0;
    m_Known.state = State::In;
    for (Place& place : m_Places) place.version = 0;  // it may be another relay
  } else if (auto refusal = DatagramReader::Read<Refusal>(datagram)) {
    if (!m_IsChallenged || refusal->challenge != m_Challenge) return;
    if (Obstacle(refusal->obstacle) == Obstacle::WrongKey) return End("The key is wrong.");
    m_IsChallenged = false;  // his line to the backend may come back
    m_NextWord = m_Now + kBetweenWords;
  }
}

void VoiceLine::KeepUp(double now) {
  const bool isIn = m_Known.state == State::In;
  if (now - (isIn ? m_LastHeard : m_Since) > kPatience) return End(VoiceSession::kNoAnswer);
  // If the relay was last heard at 100 s, this dials soon after 102.5, again after 105 and so on,
  // until the line above gives up after 120. The state stays In meanwhile, so the game notices
  // nothing of a short break.
  if (isIn && now - std::max(m_LastHeard, m_LastDialled) > kSilence) Dial();
  if (now < m_NextWord) return;
  m_NextWord = now + kAgain;
  if (m_IsChallenged)
    Send(LogIn{m_Challenge, Sign(m_Wish.right, m_Challenge), m_Wish.account});
  else if (isIn && m_Session && now - m_LastHeard <= kSilence)
    SayWhere();
  else
    Send(Hello());
}

void VoiceLine::SayWhere() {
  Here here{.session = m_Session, .number = ++m_Number, .channels = {}};
  bool isComplete = true;
  for (size_t i = 0; i < m_Wish.channels.size() && i < m_Places.size(); ++i) {
    Channel& channel = m_Known.channels[i];
    if (channel.state == State::Asking) {
      // The wait starts with the first Here that asks for the channel, so the time spent on
      // logging in doesn't count.
      if (m_Places[i].since < 0) m_Places[i].since = m_Now;
      if (m_Now - m_Places[i].since > kPatience) {
        channel.state = State::Out;
        channel.refusal = "The player isn't in it.";
      }
      isComplete = false;
    }
    // The relay signs the same eight bytes as they lie in its memory, so both ends need the same
    // byte order.
    const auto session = reinterpret_cast<const uint8_t*>(&m_Session);
    here.channels.push_back({.name = m_Wish.channels[i].name,
                             .proof = Sign(m_Wish.channels[i].right, {session, sizeof m_Session}),
                             .version = m_Places[i].version});
  }
  Send(here);
  // While a channel still asks, the shorter kAgain set by KeepUp stands.
  if (isComplete) m_NextWord = m_Now + kBetweenWords;
}

void VoiceLine::OnMembers(const Members& message) {
  auto wanted = std::ranges::find(m_Wish.channels, message.channel, &Wish::Channel::name);
  const auto index = size_t(wanted - m_Wish.channels.begin());
  if (index >= m_Known.channels.size()) return;
  Channel& channel = m_Known.channels[index];
  if (channel.state == State::Out) return;
  // Datagrams may overtake each other. None is put out by an older word: the next one says so again.
  if (message.version != 0 && int32_t(message.version - m_Places[index].version) < 0 && m_Places[index].version) return;
  // Version 0 means not let in, and a wait that has begun goes on. With another version it is
  // cleared, so that being put out later starts a new one.
  m_Places[index] = {.version = message.version, .since = message.version ? -1 : m_Places[index].since};
  channel.state = message.version ? State::In : State::Asking;
  channel.members.clear();
  for (const voice::Member& member : message.members) {
    std::shared_ptr<HeardVoice> voice;
    if (member.account != m_Wish.account) {
      auto& known = m_Voices[member.speaker];
      if (!known) known = std::make_shared<HeardVoice>();
      voice = known;
    }
    channel.members.push_back({member.account, voice});
  }
  // A speaker may be in several channels, so his voice goes only when none of them lists him. The
  // new members must be in place before this.
  std::erase_if(m_Voices, [this](const auto& entry) {
    return std::ranges::none_of(m_Known.channels, [&](const Channel& each) {
      return std::ranges::find(each.members, entry.second, &Member::voice) != each.members.end();
    });
  });
}

void VoiceLine::Say(const std::string& channel, const Speech& speech) {
  auto wanted = std::ranges::find(m_Wish.channels, channel, &Wish::Channel::name);
  if (m_Session && wanted != m_Wish.channels.end())
    Send(services::voice::Say{m_Session, uint8_t(wanted - m_Wish.channels.begin()), speech});
}

}  // namespace services
