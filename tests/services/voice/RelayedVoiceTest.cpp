/*
 * Lets several players talk through a real relay over UDP on the loopback interface. Each player
 * owns a world with its own speaker, microphone and voice service, while the fixture owns the
 * relay and the clock. Its Run serves the relay and then gives each world a frame, so requests are
 * answered only while it runs. A player needs a key and an admitted address to log in, and must be
 * logged in and a member to connect.
 */
#include "services/voice/RelayedVoice.h"

#include <arpa/inet.h>

#include "engine/audio/Microphone.h"
#include "engine/audio/Speaker.h"
#include "services/voice/VoiceRelay.h"
#include "support/Speech.h"
#include "support/TestWorld.h"

namespace services {
namespace {

using engine::Microphone;
using engine::Speaker;
using engine::TestWorld;
using engine::World;

// One player's device.
struct Player {
  Player(const Text& account, const Text& server, Text key)
      : world(TestWorld::Settings()), account(account), server(server), key(key) {
    // Recording starts at once, because Heard looks back at what has been played.
    Speaker::Current->Record();
    voice = &*RelayedVoice::Current;
    voice->Initialise(server, "example", "game", {});
    session = voice->Session(account);
    session->OnStateChanged.Add([this](VoiceSession::State state) { states += engine::EnumText(state) + " "; });
    channel = session->Channel("T_1");
    channel->OnAdded.Add([this](VoiceParticipant* who) { met += "+" + who->Account().Str() + " "; });
    channel->OnRemoving.Add([this](VoiceParticipant* who) { met += "-" + who->Account().Str() + " "; });
  }
  // For calls that belong to this player's world, which need not be the current one.
  void In(const std::function<void()>& work) {
    World::Use use(world);
    work();
  }
  void LogIn(double seconds = 180) {
    World::Use use(world);
    // Only sends the request; the answer needs the fixture's Run, which serves the relay too.
    session->LogIn(server, session->Token(key, seconds), [this](const Text& error) { failure = error; });
  }
  void Connect() {
    World::Use use(world);
    channel->Connect(channel->Token(key, 180), {}, [this](const Text& error) { failure = error; });
  }
  void Talk(double pitch) {
    World::Use use(world);
    // The source is in place before unmuting, so the microphone has speech from the start.
    Microphone::Current->SetSource(engine::Speech(pitch));
    voice->SetInputMuted(false);
  }
  std::vector<float> Heard(double seconds) {
    World::Use use(world);
    return engine::LastSeconds(Speaker::Current->Recorded(), seconds);
  }
  bool HasOpenMicrophone() {
    World::Use use(world);
    return Microphone::Current->IsOpen();
  }
  VoiceParticipant* See(const Text& who) {
    for (VoiceParticipant* participant : channel->Participants())
      if (participant->Account() == who) return participant;
    // Null when nobody of that account is in the channel, so a test may use the result directly
    // only for someone who has joined.
    return nullptr;
  }

  World world;
  // failure starts with a text, as an absent one means success and must not be mistaken for an
  // answer not yet received.
  Text account, server, key, failure = "none yet";
  RelayedVoice* voice;
  Ref<VoiceSession> session;
  Ref<VoiceChannel> channel;
  std::string states, met;
};

class RelayedVoiceTest : public testing::Test {
 public:
  RelayedVoiceTest() {
    while (!relay.Open(port, true)) ++port;
    // Membership is set at the relay beforehand; a device can't admit itself.
    relay.SetMembers("T_1", {"ann", "bob", "cleo"});
  }
  Player& Add(const std::string& account, const Text& relaysAddress = "127.0.0.1") {
    // The address a player comes from is admitted here and is independent of the one by which he
    // calls the relay.
    relay.SetAddresses(account, {"127.0.0.1"});
    const Text server = engine::Format("{0}:{1}", relaysAddress, port);
    // Players are held by pointer, so the references returned stay valid when the vector grows.
    return *players.emplace_back(std::make_unique<Player>(account, server, relay.KeyOf(account)));
  }
  Player& Join(const std::string& account, const Text& relaysAddress = "127.0.0.1") {
    Player& player = Add(account, relaysAddress);
    // The login must be complete before the channel is asked for, hence a Run after each of the
    // two.
    player.LogIn();
    Run(0.1);
    player.Connect();
    Run(0.1);
    EXPECT_TRUE(player.failure.IsAbsent()) << player.failure.Str();
    return player;
  }
  void Run(double seconds) {
    for (double end = now + seconds; now < end; now += 0.02) {
      // With isServing off, time goes on for the players but the relay stays silent, which is how
      // an outage is played.
      if (isServing) relay.Serve(now);
      for (const auto& player : players) player->world.Frame();
    }
  }

  // Starts at a port taken from the process id, so that test processes running side by side seldom
  // meet: 12,345 gives 23,345. The constructor moves on from there until one is free.
  uint16_t port = uint16_t(20'000 + getpid() % 9'000);
  double now = 100;
  bool isServing = true;
  VoiceRelay relay{"secret"};
  // Declared after the relay and therefore destroyed before it.
  std::vector<std::unique_ptr<Player>> players;
};

TEST_F(RelayedVoiceTest, MatesHearEachOtherAndNobodyElse) {
  Player &ann = Join("ann"), &bob = Join("bob"), &cleo = Join("cleo");
  EXPECT_EQ(ann.met, "+ann +bob +cleo ");
  // Being in a channel isn't enough to open the microphone; he has to unmute first.
  EXPECT_FALSE(bob.HasOpenMicrophone());
  bob.Talk(120);
  Run(4);
  EXPECT_NEAR(engine::PitchOf(ann.Heard(1)), 120, 10);
  EXPECT_GT(engine::LoudnessOf(ann.Heard(1)), 0.03);
  // Exactly 0: his own voice never comes back to him.
  EXPECT_EQ(engine::LoudnessOf(bob.Heard(1)), 0);
  EXPECT_GT(ann.See("bob")->Energy(), 0.02f);
  EXPECT_NEAR(ann.See("bob")->Energy(), bob.See("bob")->Energy(), 0.3f);

  ann.See("bob")->SetMuted(true);
  // Half a second more than is measured, so that sound still buffered at the muting doesn't count.
  Run(1.5);
  EXPECT_EQ(engine::LoudnessOf(ann.Heard(1)), 0);
  // Muting concerns the listener who asked for it; the others go on hearing Bob.
  EXPECT_GT(engine::LoudnessOf(cleo.Heard(1)), 0.03);

  // Kicked: from that moment.
  relay.SetMembers("T_1", {"ann", "bob"});
  Run(1.5);
  EXPECT_EQ(engine::LoudnessOf(cleo.Heard(1)), 0);
  EXPECT_TRUE(cleo.channel->Participants().empty());
  EXPECT_TRUE(bob.HasOpenMicrophone());
  // Takes away Ann's admission, which leaves Bob as the last one in the channel.
  relay.SetAddresses("ann", {});
  Run(0.1);
  EXPECT_FALSE(bob.HasOpenMicrophone()) << "nobody could hear him";
}

// As where cable and Wi-Fi lead into one network.
TEST_F(RelayedVoiceTest, MatesMayCallItByDifferentAddresses) {
  Player &ann = Join("ann", "127.0.0.1"), &bob = Join("bob", "127.0.0.2");
  ann.Talk(120);
  Run(3);
  EXPECT_NEAR(engine::PitchOf(bob.Heard(1)), 120, 10);
}

TEST_F(RelayedVoiceTest, TwoDevicesOfOneAccountAreOneMate) {
  Player &ann = Join("ann"), &phone = Join("bob"), &tablet = Join("bob");
  EXPECT_EQ(ann.met, "+ann +bob ");
  tablet.Talk(200);
  Run(3);
  EXPECT_NEAR(engine::PitchOf(ann.Heard(1)), 200, 15);
  // The second device of the speaker's own account doesn't play him either.
  EXPECT_EQ(engine::LoudnessOf(phone.Heard(1)), 0);
  // The account stays in the channel as long as one of its devices does; only the second logout is
  // announced.
  phone.In([&] { phone.session->LogOut(); });
  Run(0.1);
  EXPECT_EQ(ann.met, "+ann +bob ");
  tablet.In([&] { tablet.session->LogOut(); });
  Run(0.1);
  EXPECT_EQ(ann.met, "+ann +bob -bob ");
}

TEST_F(RelayedVoiceTest, GoesOnAfterAnOutage) {
  Player &ann = Join("ann"), &bob = Join("bob");
  bob.Talk(200);
  isServing = false;
  // 8 s without an answer are bridged: the session stays logged in and the voice returns by
  // itself.
  Run(8);
  isServing = true;
  Run(4);
  EXPECT_NEAR(engine::PitchOf(ann.Heard(1)), 200, 15);
  EXPECT_EQ(ann.states, "LoggingIn LoggedIn ");

  // The relay's clock jumps by 300 s, and each player then gets one frame of the same length, as
  // after a sleep. Such a single long frame must not be taken for a lost connection.
  relay.Serve(now += 300);
  for (Player* sleeper : {&ann, &bob}) sleeper->world.Frame(300);
  Run(3);
  EXPECT_NEAR(engine::PitchOf(ann.Heard(1)), 200, 15);
  EXPECT_EQ(ann.states, "LoggingIn LoggedIn ");

  isServing = false;
  // 22 s of silence over many frames do end the session, and the channel with it.
  Run(22);
  EXPECT_EQ(ann.states, "LoggingIn LoggedIn LoggedOut ");
  EXPECT_EQ(ann.channel->GetState(), VoiceChannel::State::Disconnected);
}

TEST_F(RelayedVoiceTest, OnlyTheAccountItselfLogsIn) {
  Player& ann = Add("ann");
  ann.LogIn(0);
  Run(0.1);
  EXPECT_TRUE(ann.failure.Contains("expired"));
  // A valid key of another account doesn't open this one.
  ann.key = relay.KeyOf("bob");
  ann.LogIn();
  Run(0.1);
  EXPECT_TRUE(ann.failure.Contains("key")) << ann.failure.Str();
  ann.key = relay.KeyOf("ann");
  // The key is right but the address isn't admitted. The relay gives no refusal, so the login
  // stays pending.
  relay.SetAddresses("ann", {"192.0.2.1"});
  ann.LogIn();
  Run(5);
  EXPECT_EQ(ann.session->GetState(), VoiceSession::State::LoggingIn);
  // No second LogIn is needed: the pending one is repeated and succeeds once the address is
  // admitted.
  relay.SetAddresses("ann", {"127.0.0.1"});
  Run(2);
  EXPECT_EQ(ann.session->GetState(), VoiceSession::State::LoggedIn);
  // Ann is logged in but no member, so connecting fails within the 25 s and she meets nobody.
  relay.SetMembers("T_1", {"bob"});
  ann.Connect();
  Run(25);
  EXPECT_FALSE(ann.failure.IsAbsent());
  EXPECT_EQ(ann.met, "");
}

TEST_F(RelayedVoiceTest, AnotherAccountTakesOverInTheMomentOfALogOut) {
  Player& ann = Join("ann");
  relay.SetAddresses("bob", {"127.0.0.1"});
  // The session is replaced from inside its own event, while the logout is still in progress, so
  // the service must bear being called again at that point.
  ann.session->OnStateChanged.Add([&](VoiceSession::State state) {
    if (state == VoiceSession::State::LoggedOut) ann.session = ann.voice->Session("bob");
  });
  ann.In([&] { ann.session->LogOut(); });
  Run(0.1);
  // The channel went with the old session, and the reference to it now reads as empty.
  EXPECT_FALSE(ann.channel);
  ann.key = relay.KeyOf("bob");
  ann.LogIn();
  Run(0.1);
  EXPECT_EQ(ann.session->GetState(), VoiceSession::State::LoggedIn);
}

// A channel is called by its group's id, which any host makes up.
TEST_F(RelayedVoiceTest, NoNameIsTooLongToBeRefused) {
  Player &ann = Join("ann"), &bob = Join("bob");
  const std::string name(5'000, 'x');
  ann.channel = ann.session->Channel(name);
  ann.Connect();
  // Bob's voice keeps the relay busy meanwhile.
  bob.Talk(120);
  Run(3);
  EXPECT_TRUE(ann.failure.Contains("too long"));
  EXPECT_EQ(ann.channel->GetState(), VoiceChannel::State::Disconnected);
  // Two names that can't fit: the datagram stays within its size limit all the same, and the
  // reader rejects it instead of taking half a message for a whole one.
  const voice::Datagram datagram(voice::Here{.channels = {{.name = name}, {.name = name}}});
  EXPECT_LE(datagram.Bytes().size(), voice::kLargestDatagram);
  EXPECT_FALSE(voice::DatagramReader::Read<voice::Here>(datagram.Bytes()));
}

// What somebody sends who has read this program.
TEST_F(RelayedVoiceTest, StrangersGetNoMoreThanTheySend) {
  Player &ann = Join("ann"), &bob = Join("bob");
  // Non-blocking, so that no answer shows as an error of recv instead of stopping the test.
  int stranger = socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0);
  sockaddr_in to{.sin_family = AF_INET, .sin_port = htons(port)};
  to.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  auto answerTo = [&](std::span<const uint8_t> bytes) {
    sendto(stranger, bytes.data(), bytes.size(), 0, reinterpret_cast<sockaddr*>(&to), sizeof to);
    // Serves the relay directly, without a frame for the players.
    relay.Serve(now += 0.02);
    std::vector<uint8_t> answer(2'000);
    const ssize_t size = recv(stranger, answer.data(), answer.size(), 0);
    // An error of -1 becomes size 0, that is, no answer.
    answer.resize(size_t(std::max<ssize_t>(size, 0)));
    // Even a read of length 0 takes a waiting datagram and returns 0; a negative result means that
    // there is none.
    EXPECT_LT(recv(stranger, answer.data(), 0, 0), 0) << "one answer at most";
    return answer;
  };
  auto bytesOf = [](const auto& message) {
    const voice::Datagram datagram(message);
    return std::vector(datagram.Bytes().begin(), datagram.Bytes().end());
  };
  // Well-formed messages with a session number that no login has given out, and four bytes that
  // are none.
  std::vector<std::vector<uint8_t>> words = {bytesOf(voice::Hello()),
                                             bytesOf(voice::LogIn{.account = "ann"}),
                                             bytesOf(voice::Here{.session = 7, .channels = {{.name = "T_1"}}}),
                                             bytesOf(voice::Here{.session = 7}),
                                             bytesOf(voice::Bye{.session = 7}),
                                             bytesOf(voice::Say{.session = 7}),
                                             {1, 2, 3, 4}};
  // Each value of a byte, repeated to fill six sizes, makes 1,536 further messages with every
  // possible first byte.
  for (int kind = 0; kind < 256; ++kind)
    for (size_t size : {1, 3, 5, 30, 1'200, 1'400}) words.emplace_back(size, uint8_t(kind));
  for (const auto& word : words) {
    const std::vector<uint8_t> answer = answerTo(word);
    // An answer longer than its question would let a forged sender address turn the relay into an
    // amplifier.
    EXPECT_LE(answer.size(), word.size());
    // In the name of another relay, which gets what this one says.
    if (!answer.empty()) EXPECT_TRUE(answerTo(answer).empty()) << "two relays talk to each other";
    // The same holds for messages cut off anywhere from 5 to 59 bytes.
    for (size_t size = 5; size < word.size() && size < 60; ++size)
      EXPECT_LE(answerTo(std::span(word).first(size)).size(), size);
  }
  close(stranger);
  // After all this the relay must still carry a normal conversation.
  bob.Talk(120);
  Run(3);
  EXPECT_NEAR(engine::PitchOf(ann.Heard(1)), 120, 10);
}

// Whoever plays without headphones doesn't send the game and his friends back to them.
TEST_F(RelayedVoiceTest, TheLoudspeakerIsNotSentBack) {
  Player &ann = Join("ann"), &bob = Join("bob");
  ann.In([&] {
    const std::vector<float>& played = Speaker::Current->Recorded();
    constexpr size_t kWay = 2 * 48 * 50;  // 50 ms, in stereo
    // Feeds the microphone with what the speaker played 50 ms earlier. next starts 4,800 values
    // before the end, which the frames run while joining have already recorded; with less, the
    // subtraction would wrap around.
    Microphone::Current->SetSource([&, next = played.size() - kWay](std::span<float> samples) mutable {
      for (float& sample : samples) {
        sample = 0.4f * played[next];
        // Takes only one of the two stereo channels, which keeps pace with the recording as it
        // grows.
        next += 2;
      }
    });
    ann.voice->SetInputMuted(false);
  });
  bob.Talk(120);
  Run(10);
  // Ann must hear Bob in the first place, or the comparison below would say nothing.
  EXPECT_GT(engine::LoudnessOf(ann.Heard(2)), 0.03);
  // What returns to Bob stays below a tenth of what Ann hears, 20 dB down, although her microphone
  // picks up 0.4 of it.
  EXPECT_LT(engine::LoudnessOf(bob.Heard(2)), 0.1 * engine::LoudnessOf(ann.Heard(2)));
}

}  // namespace
}  // namespace services
