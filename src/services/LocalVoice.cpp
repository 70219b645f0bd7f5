/*
 * Plays a voice service inside one process, where clients meet in a shared table of rooms instead
 * of on a network. Log-ins and connections are recorded and answered through StandIn's queue, so
 * they settle in a later frame and can be made to fail. Once a frame LocalVoice::Listen goes to
 * the session and from there to its channels: a connected one writes its own loudness into its
 * room, reads the room back and turns the differences into events. The server's name stored by
 * Initialise is part of a room's name, so it has to stay the same while a channel is connected.
 */
#include "services/LocalVoice.h"

#include <map>
#include <mutex>

#include "engine/base/Format.h"
#include "engine/world/Clock.h"
#include "engine/world/Frame.h"

namespace services {

using engine::Format;

Voice& Voice::Inst() { return *LocalVoice::Current; }

namespace {

// Who is in which channel with how loud a voice, for all clients of the process.
class Server {
 public:
  using Members = std::map<std::string, float>;  // by account

  static Server& Get() {
    static Server server;
    return server;
  }
  void Enter(const std::string& room, const Text& account, float energy) {
    std::lock_guard lock(m_Mutex);
    m_Rooms[room][account.Str()] = energy;
  }
  void Leave(const std::string& room, const Text& account) {
    std::lock_guard lock(m_Mutex);
    m_Rooms[room].erase(account.Str());
  }
  // Gives a copy, so the caller can raise events without holding the lock: a listener that leaves
  // a channel comes back to Leave, and one thread can't lock this mutex twice.
  Members In(const std::string& room) {
    std::lock_guard lock(m_Mutex);
    return m_Rooms[room];
  }

 private:
  std::mutex m_Mutex;
  std::map<std::string, Members> m_Rooms;
};

// Says for what and until when; a real service's would be signed with the key.
Text MakeToken(const Text& subject, const Text& key, double seconds) {
  if (key.IsEmpty()) return "";
  // At 1000000 ms, a token for 90 seconds starts with 1090000.
  return Format("{0} {1}", engine::Clock::UtcMs() + int64_t(seconds * 1000), subject);
}

Text Refusal(const Text& token, const Text& subject) {
  if (std::atoll(token.c_str()) <= engine::Clock::UtcMs()) return "The token has expired.";
  // The space belongs to the comparison: without it a token for "ab" would also pass for "b".
  if (!token.EndsWith(" " + subject.Str())) return "The token is not for this.";
  return {};
}

}  // namespace

class LocalVoice::Participant : public VoiceParticipant {
 public:
  explicit Participant(Text account) : m_Account(std::move(account)) {}
  const Text& Account() const override { return m_Account; }
  float Energy() const override { return m_Energy; }
  bool IsMuted() const override { return m_IsMuted; }
  void SetMuted(bool muted) override { m_IsChanged |= std::exchange(m_IsMuted, muted) != muted; }

  bool Update(float energy) {  // whether anything changed
    m_IsChanged |= std::exchange(m_Energy, energy) != energy;
    // Reading the mark also clears it: going from 0.2 to 0.5 gives true, and 0.5 again gives false
    // unless the muting changed in between.
    return std::exchange(m_IsChanged, false);
  }

 private:
  Text m_Account;
  float m_Energy = 0;
  bool m_IsMuted = false, m_IsChanged = false;
};

class LocalVoice::Channel : public VoiceChannel {
 public:
  Channel(LocalVoice& voice, Text account, Text name)
      : m_Voice(voice), m_Account(std::move(account)), m_Name(std::move(name)) {}
  // Leaving needs m_Voice for the room's name. LocalVoice declares its session last, so the
  // session is destroyed first, while that name is still there.
  ~Channel() override { Leave(); }

  const Text& Name() const override { return m_Name; }
  State GetState() const override { return m_State; }
  Text Token(const Text& key, double seconds) const override { return MakeToken(m_Name, key, seconds); }

  void Connect(const Text& token, const Options& options, Callback<Text> done) override {
    m_State = State::Connecting;
    m_Transmits = options.transmits;
    m_Voice.Reply("Connect " + m_Name, [self = Ref(this), token, done](const Text& error) {
      // By now the channel may be gone, left or disconnecting; then the token isn't looked at and
      // the state stays as it is.
      if (!self || self->m_State != State::Connecting) return done("cancelled");
      Text refusal = error.IsAbsent() ? Refusal(token, self->m_Name) : error;
      self->m_State = refusal.IsAbsent() ? State::Connected : State::Disconnected;
      done(refusal);
    });
  }
  void Disconnect(Callback<> done) override {
    if (m_State == State::Disconnected) return;
    m_State = State::Disconnecting;
    m_Voice.Reply("Disconnect " + m_Name, [self = Ref(this), done](const Text&) {
      if (self) self->Leave();
      done();
    });
  }
  std::vector<VoiceParticipant*> Participants() const override {
    std::vector<VoiceParticipant*> all;
    for (const auto& participant : m_Participants) all.push_back(participant.get());
    return all;
  }

  // The state goes first, so that Listen can tell after OnAdded that a listener has ended the
  // channel.
  void Leave() {
    m_State = State::Disconnected;
    Server::Get().Leave(Room(), m_Account);
    while (!m_Participants.empty()) Remove(m_Participants.size() - 1);
  }

  // Each frame: tells the others how loud this client speaks, and notices what has changed with them.
  void Listen() {
    if (m_State != State::Connected) return;
    // Somebody muted or not transmitting still enters, with energy 0, so the others keep him as a
    // member.
    Server::Get().Enter(Room(), m_Account, m_Transmits && !m_Voice.m_IsMuted ? m_Voice.m_Energy : 0);
    // The own account is in it too, so the player is among his own participants.
    Server::Members members = Server::Get().In(Room());
    for (size_t i = m_Participants.size(); i-- > 0;)
      if (!members.contains(m_Participants[i]->Account().Str())) Remove(i);
    for (const auto& [account, energy] : members) {
      Participant* participant = Find(account);
      if (!participant) {
        participant = m_Participants.emplace_back(std::make_unique<Participant>(account)).get();
        OnAdded.RaiseGuarded(participant);
      }
      if (m_State != State::Connected) return;  // a listener ended it
      // A new participant starts at energy 0, so he is reported right after OnAdded only if he is
      // already speaking or a listener has muted him.
      if (participant->Update(energy)) OnUpdated.RaiseGuarded(participant);
    }
  }

  void End() {
    Leave();
    EndLife();
  }

 private:
  std::string Room() const { return m_Voice.m_Server.Str() + "/" + m_Name.Str(); }
  Participant* Find(const std::string& account) {
    for (const auto& participant : m_Participants)
      if (participant->Account() == account) return participant.get();
    return nullptr;
  }
  void Remove(size_t index) {
    OnRemoving.RaiseGuarded(m_Participants[index].get());
    m_Participants.erase(m_Participants.begin() + long(index));
  }

  LocalVoice& m_Voice;
  Text m_Account, m_Name;
  State m_State = State::Disconnected;
  bool m_Transmits = true;
  // Held by pointer, so the addresses given to listeners stay good while the vector grows.
  std::vector<std::unique_ptr<Participant>> m_Participants;
};

class LocalVoice::Account : public VoiceSession {
 public:
  Account(LocalVoice& voice, Text name) : name(std::move(name)), m_Voice(voice) {}

  State GetState() const override { return m_State; }
  Text Token(const Text& key, double seconds) const override { return MakeToken(name, key, seconds); }
  void LogIn(const Text& server, const Text& token, Callback<Text> done) override {
    // Queued before the answer, so listeners hear of LoggingIn before the outcome, even when both
    // are due in the same frame.
    Begin(State::LoggingIn);
    m_Voice.Reply("LogIn " + name, [self = Ref(this), token, done](const Text& error) {
      if (!self || self->m_State != State::LoggingIn) return done("cancelled");
      Text refusal = error.IsAbsent() ? Refusal(token, self->name) : error;
      self->Change(refusal.IsAbsent() ? State::LoggedIn : State::LoggedOut);
      done(refusal);
    });
  }
  void LogOut() override {
    if (m_State == State::LoggedOut) return;
    Begin(State::LoggingOut);
    m_Voice.Reply("LogOut " + name, [self = Ref(this)](const Text&) {
      if (self) self->Drop();
    });
  }
  Ref<VoiceChannel> Channel(const Text& channel) override {
    auto& found = m_Channels[channel.Str()];
    if (!found) found = std::make_unique<LocalVoice::Channel>(m_Voice, name, channel);
    return found.get();
  }
  void DeleteChannel(const Text& channel) override {
    // Out of the map before its end is told, so a listener that asks for the same name gets a new
    // channel.
    auto found = m_Channels.extract(channel.Str());
    if (!found) return;
    found.mapped()->End();
    m_Deleted.push_back(std::move(found.mapped()));  // it may be raising an event
  }

  void Drop() {
    for (auto& [_, channel] : m_Channels) channel->Leave();
    Change(State::LoggedOut);
  }
  void Listen() {
    m_Deleted.clear();
    // A copy, because a listener may delete channels, which would break a walk through the map; a
    // deleted one is skipped and a new one waits for the next frame.
    std::vector<Ref<LocalVoice::Channel>> channels;
    for (auto& [_, channel] : m_Channels) channels.push_back(channel.get());
    for (auto& channel : channels)
      if (channel) channel->Listen();
  }

  Text name;

 private:
  void Change(State state) {
    if (std::exchange(m_State, state) != state) OnStateChanged.RaiseGuarded(state);
  }
  void Begin(State state) {  // told in the next frame, not inside the call
    m_State = state;
    m_Voice.Later(0, [self = Ref(this), state] {
      if (self) self->OnStateChanged.RaiseGuarded(state);
    });
  }

  LocalVoice& m_Voice;
  State m_State = State::LoggedOut;
  std::map<std::string, std::unique_ptr<LocalVoice::Channel>> m_Channels;
  std::vector<std::unique_ptr<LocalVoice::Channel>> m_Deleted;
};

LocalVoice::LocalVoice() { engine::Frame::OnReceive->Add(this, &LocalVoice::Listen); }
// Here and not in the header, because destroying m_Session needs the whole of Account.
LocalVoice::~LocalVoice() = default;

void LocalVoice::Listen() {
  if (m_Session) m_Session->Listen();
}

void LocalVoice::Initialise(const Text& server, const Text& domain, const Text& issuer, Callback<Text> done) {
  // A plain this is enough, as the queue that holds the answer is part of this object.
  Reply("Initialise " + server + " " + domain + " " + issuer, [this, server, done](const Text& error) {
    m_Server = server;
    m_IsStarted = error.IsAbsent();
    done(error);
  });
}

void LocalVoice::CleanUp() {
  Note("CleanUp");
  // Destroying the session destroys its channels, and each leaves its room, so other clients lose
  // this one at their next Listen.
  m_Session = nullptr;
  m_IsStarted = false;
}

Ref<VoiceSession> LocalVoice::Session(const Text& account) {
  if (!m_Session || m_Session->name != account) m_Session = std::make_unique<Account>(*this, account);
  return m_Session.get();
}

void LocalVoice::DropSession() {
  if (m_Session) m_Session->Drop();
}

void LocalVoice::SetInputMuted(bool muted) {
  Note(Format("SetInputMuted {0}", muted));
  m_IsMuted = muted;
}

}  // namespace services
