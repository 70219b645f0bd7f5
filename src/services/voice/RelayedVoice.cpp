/*
 * Keeps voice sessions and channels in step with a worker that holds the line to the server. The
 * objects only record what is wanted; once a frame Update gathers that into one wish, hands it to
 * the worker, takes back its news, lets the session and its channels raise events from it, and
 * gives the voices to the speaker. Log-ins and joins take their numbers from one counter, and news
 * counts only where its number matches, so what is left from an earlier attempt is ignored.
 * Callers get their answers later, not from inside the call that asked.
 */
#include "services/voice/RelayedVoice.h"

#include <charconv>

#include "engine/audio/Speaker.h"
#include "engine/base/Format.h"
#include "engine/base/Post.h"
#include "engine/web/UdpSocket.h"
#include "engine/world/App.h"
#include "engine/world/Clock.h"
#include "engine/world/Frame.h"
#include "engine/world/Workers.h"
#include "engine/world/WorldSettings.h"
#include "services/voice/HeardVoice.h"

namespace services {

using engine::Clock;
using engine::Microphone;
using engine::Speaker;
using LineState = VoiceLine::State;

Voice& Voice::Inst() { return *RelayedVoice::Current; }

namespace {

// Until when, and the right itself. It never leaves the device.
Text MakeToken(const Text& subject, const Text& key, double seconds) {
  if (key.IsEmpty()) return "";
  // With the clock at 100 seconds, a token for 90 more starts with 190000; Right compares it with
  // the same clock.
  return engine::Format("{0} {1}", int64_t((Clock::Real() + seconds) * 1000), voice::RightTo(key.Str(), subject.Str()));
}

// Takes a token apart at its first space. Either right is filled and refusal stays absent, or
// refusal says why the token can't be used; callers add their own reasons to refusal.
struct Right {
  explicit Right(const Text& token) {
    const size_t space = token.Str().find(' ');
    if (space == std::string::npos)
      refusal = "There is no key to sign with.";
    else if (std::atoll(token.c_str()) <= int64_t(Clock::Real() * 1000))
      refusal = "The token has expired.";
    else
      right = token.Str().substr(space + 1);
  }
  std::string right;
  Text refusal;
};

void AnswerLater(const Callback<Text>& done, const Text& refusal) {
  engine::Post([=] { done(refusal); });
}

}  // namespace

class RelayedVoice::Participant : public VoiceParticipant {
 public:
  explicit Participant(Text account) : m_Account(std::move(account)) {}
  const Text& Account() const override { return m_Account; }
  float Energy() const override { return m_Energy; }
  bool IsMuted() const override { return m_IsMuted; }
  void SetMuted(bool muted) override {
    m_IsChanged |= std::exchange(m_IsMuted, muted) != muted;
    for (const auto& voice : voices) voice->SetMuted(muted);
  }

  bool Update(float ownEnergy) {  // whether anything changed
    // Without a voice this is the player himself, who gets his own level; otherwise the loudest
    // device counts, so 0.2 and 0.6 give 0.6.
    float energy = voices.empty() ? ownEnergy : 0;
    for (const auto& voice : voices) {
      // Meet rebuilds the list each frame, so a device that has just joined is muted here along
      // with the others.
      voice->SetMuted(m_IsMuted);
      energy = std::max(energy, voice->Level());
    }
    m_IsChanged |= std::exchange(m_Energy, energy) != energy;
    return std::exchange(m_IsChanged, false);
  }

  std::vector<std::shared_ptr<HeardVoice>> voices;  // of his devices; none of the player himself

 private:
  Text m_Account;
  float m_Energy = 0;
  bool m_IsMuted = false, m_IsChanged = false;
};

class RelayedVoice::Channel : public VoiceChannel {
 public:
  Channel(RelayedVoice& voice, Text name) : m_Voice(voice), m_Name(std::move(name)) {}

  const Text& Name() const override { return m_Name; }
  State GetState() const override { return m_State; }
  Text Token(const Text& key, double seconds) const override { return MakeToken(m_Name, key, seconds); }

  // Sends nothing itself: the state and m_Wish make Account::Wish ask for the channel at the next
  // Update, and Follow gives the answer. A refusal found here leaves the state as it was.
  void Connect(const Text& token, const Options& options, Callback<Text> done) override {
    Right right(token);
    if (m_Name.Size() > int(voice::kLongestName)) right.refusal = "The channel's name is too long.";  // a host chose it
    if (!right.refusal.IsAbsent()) return AnswerLater(done, right.refusal);
    m_State = State::Connecting;
    m_Wish = {.join = ++m_Voice.m_LastNumber, .name = m_Name.Str(), .right = right.right};
    m_Transmits = options.audio && options.transmits;
    m_Done = done;
  }
  void Disconnect(Callback<> done) override {
    if (m_State == State::Disconnected) return;
    m_State = State::Disconnecting;
    engine::Post([self = Ref(this), done] {
      // A Connect made meanwhile wins: the state is then Connecting and the channel isn't left,
      // but this caller still gets his answer.
      if (self && self->m_State == State::Disconnecting) self->Leave();
      done();
    });
  }
  std::vector<VoiceParticipant*> Participants() const override {
    std::vector<VoiceParticipant*> all;
    for (const auto& participant : m_Participants) all.push_back(participant.get());
    return all;
  }

  void Leave() {
    m_State = State::Disconnected;
    while (!m_Participants.empty()) Remove(m_Participants.size() - 1);
    // A Connect that still waits is forgotten without an answer.
    m_Done = {};
  }
  void End() {
    Leave();
    EndLife();
  }

  bool IsWanted() const { return m_State == State::Connecting || m_State == State::Connected; }
  const VoiceLine::Wish::Channel& Wish() const { return m_Wish; }
  // A later one than another counts in its place; 0 for none.
  int HearsPlayer() const {
    // The player is among the participants himself, so a single one means that nobody would hear
    // him. Of channels joined as 3 and 5 his voice goes to 5, or to 3 while 5 has nobody else in
    // it.
    return m_Transmits && m_State == State::Connected && m_Participants.size() > 1 ? m_Wish.join : 0;
  }

  void Follow(const VoiceLine::Channel& known, float ownEnergy) {
    if (known.state == LineState::Out) {
      const Text refusal = known.refusal;
      // Changed before anybody is told, so listeners already see the channel as ended when the
      // participants go and the refusal arrives.
      m_State = State::Disconnected;
      Meet({}, ownEnergy);
      return Answer(refusal);
    }
    if (m_State == State::Connecting && known.state == LineState::In) {
      m_State = State::Connected;
      // The caller may leave the channel from his callback, hence the second look at the state
      // below.
      Answer({});
    }
    if (m_State == State::Connected) Meet(known.members, ownEnergy);
  }

 private:
  void Answer(const Text& refusal) {
    // Emptied before the call, so it is answered once, and a Connect made from inside it keeps its
    // own callback.
    if (auto done = std::exchange(m_Done, {})) done(refusal);
  }
  Participant* Find(const std::string& account) {
    for (const auto& participant : m_Participants)
      if (participant->Account() == account) return participant.get();
    return nullptr;
  }
  void Remove(size_t index) {
    // Told while the participant still exists. Afterwards the index is checked again, because a
    // listener may have emptied the list by leaving.
    OnRemoving.RaiseGuarded(m_Participants[index].get());
    if (index < m_Participants.size()) m_Participants.erase(m_Participants.begin() + long(index));
  }

  // Brings the participants in line with the members, of whom several can share an account: two of
  // "ann" and one of "bob" make two participants, and ann holds the voices of both.
  void Meet(const std::vector<VoiceLine::Member>& members, float ownEnergy) {
    auto hasGone = [&](const auto& participant) {
      return std::ranges::find(members, participant->Account().Str(), &VoiceLine::Member::account) == members.end();
    };
    for (size_t i = m_Participants.size(); i-- > 0;)
      if (i < m_Participants.size() && hasGone(m_Participants[i])) Remove(i);  // a listener may end it
    for (const auto& participant : m_Participants) participant->voices.clear();
    // Told only after the whole list is up to date, so a listener that asks for Participants gets
    // everybody.
    std::vector<Participant*> added;
    for (const VoiceLine::Member& member : members) {
      Participant* participant = Find(member.account);
      if (!participant)
        added.push_back(participant = m_Participants.emplace_back(std::make_unique<Participant>(member.account)).get());
      if (member.voice) participant->voices.push_back(member.voice);
    }
    for (Participant* participant : added) {
      OnAdded.RaiseGuarded(participant);
      // Leaving destroys the participants, so the pointers that remain in the list of added ones
      // must not be used.
      if (m_State != State::Connected) return;  // a listener ended it
    }
    for (size_t i = 0; i < m_Participants.size() && m_State == State::Connected; ++i)
      if (m_Participants[i]->Update(ownEnergy)) OnUpdated.RaiseGuarded(m_Participants[i].get());
  }

  RelayedVoice& m_Voice;
  const Text m_Name;
  State m_State = State::Disconnected;
  VoiceLine::Wish::Channel m_Wish;
  bool m_Transmits = true;
  Callback<Text> m_Done;
  std::vector<std::unique_ptr<Participant>> m_Participants;
};

class RelayedVoice::Account : public VoiceSession {
 public:
  Account(RelayedVoice& voice, Text name) : name(std::move(name)), m_Voice(voice) {}

  State GetState() const override { return m_State; }
  Text Token(const Text& key, double seconds) const override { return MakeToken(name, key, seconds); }

  void LogIn(const Text& server, const Text& token, Callback<Text> done) override {
    Right right(token);
    std::vector<Text> parts = server.Split(':');
    uint16_t port = 0;
    // A number that doesn't fit leaves the port at 0, so "host:70000" is refused like an address
    // without a port.
    if (parts.size() == 2) std::from_chars(parts[1].c_str(), parts[1].c_str() + parts[1].Size(), port);
    if (port == 0) right.refusal = "No server has such an address: " + server;
    if (name.Size() > int(voice::kLongestName)) right.refusal = "The account's name is too long.";
    m_Done = done;
    Begin(State::LoggingIn);
    if (!right.refusal.IsAbsent())
      return engine::Post([self = Ref(this), refusal = right.refusal] {
        if (self && self->m_State == State::LoggingIn) self->Drop(refusal);
      });
    // The host stays empty until it is known in digits, and Wish asks for no line before that.
    m_Wish = {.logIn = ++m_Voice.m_LastNumber,
              .host = "",
              .port = port,
              .account = name.Str(),
              .right = right.right,
              .channels = {}};
    const std::string host = parts[0].Str();
    if (host.find_first_not_of("0123456789.") == std::string::npos) return void(m_Wish.host = host);
    engine::Workers::RunBlocking(this, [host] { return engine::UdpSocket::Resolve(host); },
                                 {this, [this, logIn = m_Wish.logIn](const std::optional<Text>& digits) {
                                    // The lookup may outlast its log-in. A newer LogIn has another
                                    // number and Drop sets it back to 0, so a late result is
                                    // ignored.
                                    if (logIn != m_Wish.logIn || m_State != State::LoggingIn) return;
                                    if (!digits || digits->IsEmpty()) return Drop("Nobody knows the server's address.");
                                    m_Wish.host = digits->Str();
                                  }});
  }
  void LogOut() override {
    if (m_State == State::LoggedOut) return;
    // From here on Wish is empty, so the worker is no longer asked for the line; the channels
    // leave and LoggedOut is told in the posted Drop, unless a new LogIn comes first.
    Begin(State::LoggingOut);
    engine::Post([self = Ref(this)] {
      if (self && self->m_State == State::LoggingOut) self->Drop({});
    });
  }
  Ref<VoiceChannel> Channel(const Text& channel) override {
    auto& found = m_Channels[channel.Str()];
    if (!found) found = std::make_unique<RelayedVoice::Channel>(m_Voice, channel);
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

  // Ends the log-in, with the channels leaving before LoggedOut is told. A refusal goes to whoever
  // waits for LogIn; without one, as after LogOut, he isn't answered.
  void Drop(const Text& refusal) {
    for (const auto& channel : Channels())
      if (channel) channel->Leave();
    m_Wish = {};
    Change(State::LoggedOut);
    if (auto done = std::exchange(m_Done, {}); done && !refusal.IsAbsent()) done(refusal);
  }

  void End() {
    Drop({});
    for (const auto& [_, channel] : m_Channels) channel->End();
    EndLife();
  }

  VoiceWorker::Wish Wish() const {
    VoiceWorker::Wish wish;
    if ((m_State != State::LoggingIn && m_State != State::LoggedIn) || m_Wish.host.empty()) return wish;
    wish.line = m_Wish;
    int latest = 0;
    for (const auto& [channelName, channel] : m_Channels) {
      // The channels come in the order of their names, and those beyond kMostChannels are left
      // out.
      if (!channel->IsWanted() || wish.line.channels.size() == voice::kMostChannels) continue;
      wish.line.channels.push_back(channel->Wish());
      if (int hears = channel->HearsPlayer(); hears > latest) {
        latest = hears;
        wish.channel = channelName;
      }
    }
    return wish;
  }

  void Follow(const VoiceLine::News& known, float ownEnergy) {
    m_Deleted.clear();
    // Until the worker has taken up this log-in, its news is about another one or none.
    if (m_Wish.logIn == 0 || known.logIn != m_Wish.logIn) return;
    if (known.state == LineState::Out) return Drop(known.refusal);
    if (known.state == LineState::In && m_State == State::LoggingIn) {
      Change(State::LoggedIn);
      if (auto done = std::exchange(m_Done, {})) done({});
    }
    // The Ref is checked again for each entry, because an event of one channel may delete another
    // or the channel itself.
    for (const auto& channel : Channels())
      for (const VoiceLine::Channel& each : known.channels)
        if (channel && channel->IsWanted() && each.join == channel->Wish().join) channel->Follow(each, ownEnergy);
  }

  Text name;

 private:
  std::vector<Ref<RelayedVoice::Channel>> Channels() const {  // listeners may add and delete some
    std::vector<Ref<RelayedVoice::Channel>> channels;
    for (const auto& [_, channel] : m_Channels) channels.push_back(channel.get());
    return channels;
  }
  void Change(State state) {
    if (std::exchange(m_State, state) != state) OnStateChanged.RaiseGuarded(state);
  }
  void Begin(State state) {  // told in the next frame, not inside the call
    m_State = state;
    engine::Post([self = Ref(this), state] {
      if (self) self->OnStateChanged.RaiseGuarded(state);
    });
  }

  RelayedVoice& m_Voice;
  State m_State = State::LoggedOut;
  VoiceLine::Wish m_Wish;
  Callback<Text> m_Done;
  std::map<std::string, std::unique_ptr<RelayedVoice::Channel>> m_Channels;
  std::vector<std::unique_ptr<RelayedVoice::Channel>> m_Deleted;
};

RelayedVoice::RelayedVoice()
    : m_Microphone(*Microphone::Current),
      m_Speaker(*Speaker::Current),
      m_Worker(m_Microphone, m_Speaker.Played(), engine::WorldSettings::Current->driven) {
  // Ended sessions are destroyed here and not in Update, because CleanUp calls that too, perhaps
  // from an event of the very session it ends.
  engine::Frame::OnReceive->Add(this, [this] {
    m_Ended.clear();
    Update();
  });
  engine::App::OnPaused->Add(this, [this](bool paused) {  // nobody listens to who isn't there
    m_IsPaused = paused;
    Update();
  });
}

// The speaker isn't owned here and shares the voices, so it would keep them without this.
RelayedVoice::~RelayedVoice() { m_Speaker.live.clear(); }

void RelayedVoice::Update() {
  if (m_Session) {
    VoiceWorker::Wish wish = m_Session->Wish();
    // Takes away just the channel that gets the player's voice; the line and the joined channels
    // stay, so he remains a member.
    if (m_IsMuted || m_IsPaused) wish.channel.clear();
    m_Worker.Follow(wish);
  } else {
    m_Worker.Follow({});
  }
  // Done between handing over the wish and reading the news, so that the news can already reflect
  // this frame's wish.
  if (engine::WorldSettings::Current->driven) m_Worker.Work(Clock::Real());
  const VoiceLine::News known = m_Worker.Known();
  if (m_Session) m_Session->Follow(known, m_Worker.Level());
  // After Follow, which passes mutings on to the voices, so the gains set here agree with them.
  Play(known);
}

void RelayedVoice::Play(const VoiceLine::News& known) {
  std::map<std::shared_ptr<HeardVoice>, int> playing;
  for (const auto& channel : known.channels)
    for (const VoiceLine::Member& member : channel.members) {
      if (!member.voice) continue;
      auto former = m_Playing.find(member.voice);
      // A voice keeps its number as long as it is among the members. New ones count down: after -3
      // comes -4.
      playing[member.voice] = former == m_Playing.end() ? --m_LastVoice : former->second;
    }
  m_Playing = std::move(playing);
  m_Speaker.live.clear();
  // A muted voice stays in the list with gain 0, so it keeps its place and its number.
  for (const auto& [voice, id] : m_Playing)
    m_Speaker.live.push_back({.id = id, .gain = voice->IsMuted() ? 0 : m_Volume, .live = voice});
}

void RelayedVoice::Initialise(const Text& server, const Text&, const Text&, Callback<Text> done) {
  // Nothing is contacted yet, as the server is named again in LogIn; the caller is answered even
  // if this object has gone.
  engine::Post([self = Ref(this), done] {
    if (self) self->m_IsStarted = true;
    done(Text());
  });
}

void RelayedVoice::CleanUp() {
  EndSession();
  m_IsStarted = false;
  // Without a session this hands the worker an empty wish at once instead of in the next frame.
  Update();
}

Ref<VoiceSession> RelayedVoice::Session(const Text& account) {
  if (m_Session && m_Session->name == account) return m_Session.get();
  EndSession();
  m_Session = std::make_unique<Account>(*this, account);
  return m_Session.get();
}

void RelayedVoice::EndSession() {
  if (!m_Session) return;
  // Moved away before its end is told, so that a listener finds no current session, and kept until
  // the next frame because it may be raising an event.
  m_Ended.push_back(std::move(m_Session));
  m_Ended.back()->End();
}

}  // namespace services
