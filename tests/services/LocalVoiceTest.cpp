/*
 * Runs clients of the local voice service, each in a world of its own within one process, and
 * compares what they were told. The callbacks write states and participants into strings, which
 * the tests read and empty between steps. A client has to log in before it connects to its
 * channel, and events show up only once the worlds have run.
 */
#include "services/LocalVoice.h"

#include "support/TestWorld.h"

namespace services {
namespace {

using engine::TestWorld;
using engine::World;

// One player's device, logged in and in a channel unless told otherwise.
struct Client {
  explicit Client(const Text& account) : world(TestWorld::Settings()), account(account) {
    voice = &*LocalVoice::Current;
    voice->Initialise("voice.example", "example", "game", {});
    world.Frame();
    session = voice->Session(account);
    session->OnStateChanged.Add([this](VoiceSession::State state) { states += engine::EnumText(state) + " "; });
    channel = session->Channel("T_1");
    channel->OnAdded.Add([this](VoiceParticipant* who) { heard += "+" + who->Account().Str() + " "; });
    channel->OnRemoving.Add([this](VoiceParticipant* who) { heard += "-" + who->Account().Str() + " "; });
    // Muting is asked first, so a muted participant counts as muted whatever his energy is.
    channel->OnUpdated.Add([this](VoiceParticipant* who) {
      heard += who->Account().Str() + (who->IsMuted() ? " muted " : who->Energy() > 0 ? " speaks " : " is silent ");
    });
  }
  void LogIn(const Text& key = "key", double seconds = 180) {
    // Several worlds exist side by side, so the client's own is made the current one for the
    // length of the call.
    World::Use use(world);
    session->LogIn("voice.example", session->Token(key, seconds), [this](const Text& error) { failure = error; });
    world.Frame();
  }
  void Connect() {
    World::Use use(world);
    channel->Connect(channel->Token("key", 180), {}, [this](const Text& error) { failure = error; });
    world.Run(0.04);
  }

  // Stands first so that it is built before the service is looked up and destroyed after the
  // references below.
  World world;
  Text account, failure;
  LocalVoice* voice;
  Ref<VoiceSession> session;
  Ref<VoiceChannel> channel;
  std::string states, heard;
};

TEST(LocalVoiceTest, ClientsOfOneServerHearEachOther) {
  Client ann("ann"), bob("bob");
  auto run = [&] { World::RunAll({&ann.world, &bob.world}, 0.04); };
  // Ann is logged in and connected before Bob starts, which fixes the order of names both of them
  // hear.
  for (Client* client : {&ann, &bob}) client->LogIn(), client->Connect();
  run();
  EXPECT_EQ(std::exchange(ann.heard, ""), "+ann +bob ");
  EXPECT_EQ(std::exchange(bob.heard, ""), "+ann +bob ");

  bob.voice->Speak(0.5f);
  run();
  EXPECT_EQ(std::exchange(ann.heard, ""), "bob speaks ");
  bob.voice->SetInputMuted(true);
  run();
  EXPECT_EQ(std::exchange(ann.heard, ""), "bob is silent ");
  // Bob came second, hence index 1. The update is heard with the next run, not inside the call.
  ann.channel->Participants()[1]->SetMuted(true);
  EXPECT_EQ(ann.heard, "");
  run();
  EXPECT_EQ(std::exchange(ann.heard, ""), "bob muted ");

  bob.voice->DropSession();
  run();
  EXPECT_EQ(ann.heard, "-bob ");
  EXPECT_EQ(bob.states, "LoggingIn LoggedIn LoggedOut ");
  EXPECT_EQ(bob.channel->GetState(), VoiceChannel::State::Disconnected);

  ann.session->DeleteChannel("T_1");
  EXPECT_TRUE(ann.channel.WasDestroyed());
}

TEST(LocalVoiceTest, LogInsCanBeRefused) {
  Client ann("ann");
  ann.voice->FailNext(1, "no network");
  ann.LogIn();
  EXPECT_EQ(ann.failure, "no network");
  ann.LogIn("");
  EXPECT_FALSE(ann.failure.IsEmpty());
  // A token valid for 0 seconds has already expired when it is used.
  ann.LogIn("key", 0);
  EXPECT_TRUE(ann.failure.Contains("expired"));
  EXPECT_EQ(ann.session->GetState(), VoiceSession::State::LoggedOut);
  ann.LogIn();
  // Success hands over an absent text, which replaces the error of the attempt before and so shows
  // that the callback ran.
  EXPECT_TRUE(ann.failure.IsAbsent());
  EXPECT_EQ(ann.session->GetState(), VoiceSession::State::LoggedIn);
  // A failure ordered after the login hits the connection instead, and no participant is
  // announced.
  ann.voice->FailNext(1, "full");
  ann.Connect();
  EXPECT_EQ(ann.failure, "full");
  EXPECT_EQ(ann.heard, "");
}

}  // namespace
}  // namespace services
