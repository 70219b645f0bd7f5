/*
 * Lets several players, each in a world of their own, meet in teams and rooms on a local backend
 * and checks who takes part in a voice channel, who is heard and when the microphone is open.
 * Kim's world is the current one, so participants and channels are mostly read from her side,
 * while other players act through In. Voices are told apart by pitch: one player speaks at a known
 * frequency and another's recorded speaker output is measured. Voice follows changes with a delay,
 * so the tests wait for a state or let time run before they look.
 */
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/Group.h"
#include "backend/client/modules/UserAccounts.h"
#include "backend/client/modules/UserGroups.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/social/LocalGroups.h"
#include "backend/protocol/Rooms.h"
#include "engine/audio/AudioMixer.h"
#include "engine/audio/Microphone.h"
#include "engine/audio/Speaker.h"
#include "engine/input/Input.h"
#include "engine/world/Device.h"
#include "engine/world/Permissions.h"
#include "engine/world/Resources.h"
#include "models/TitleSettings.h"
#include "online/GameEvents.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"
#include "online/social/TesselRooms.h"
#include "online/social/TesselTeams.h"
#include "online/voice/VivoxChannel.h"
#include "online/voice/VivoxEvents.h"
#include "online/voice/VivoxLinker.h"
#include "online/voice/VivoxManager.h"
#include "online/voice/VivoxMute.h"
#include "support/Speech.h"
#include "support/Words.h"
#include "support/menu/OnlineTest.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

using LoginState = VivoxManager::LoginState;
// That is 3.6 s, which the tests let pass before they look at something that they cannot wait for,
// such as a channel that must stay as it is.
constexpr double kCheck = 180 * 0.02;  // s

// Kim's side of it.
class VoiceTest : public OnlineTest {
 public:
  // Kim counts as a participant herself: a team of two gives 2, and 1 is left once Lou has gone.
  // The count must match exactly, so a surplus voice keeps this waiting too.
  void AwaitVoices(size_t count) {
    Await([=, this] { return voice->Participants().size() == count; });
  }
  // The source comes before the unmuting, because a wish to be heard leaves the input muted while
  // there is no microphone.
  static void Speak(OnlinePlayer& player, double pitch) {
    player.In([=] {
      Microphone::Current->SetSource(Speech(pitch));
      Permissions::Set(VivoxManager::kMicrophone, true);
      VivoxManager::Inst()->mute->SetMutedSelf(false, false);
    });
  }
  // Runs for 3 s but judges only the last one, so sound from before a change has two seconds to
  // fade. Anything at or below a loudness of 0.01 gives 0, which is how the tests recognise
  // silence.
  double PitchHeardBy(OnlinePlayer& player) {
    player.In([] { Speaker::Current->Record(); });
    Run(3);
    const std::vector<float> heard = player.In([] { return LastSeconds(Speaker::Current->Recorded(), 1); });
    return LoudnessOf(heard) > 0.01 ? PitchOf(heard) : 0;
  }

  // The order of these members matters: Kim must exist before her world is made current, and only
  // then does Inst() give her manager.
  OnlinePlayer &kim = AddPlayer("Kim"), &lou = AddPlayer("Lou");
  World::Use use{kim.world};
  Ref<VivoxManager> voice = VivoxManager::Inst();
  services::Voice& service = services::Voice::Inst();
};

TEST_F(VoiceTest, ATeamTalksFromItsSecondMemberUntilAWhileAfterItsEnd) {
  Clone(Resources::Load<Object>("Prefabs/Services/GameSettings"));
  voice->Get<VivoxLinker>()->muteVolumeParams = {"Music Volume"};
  auto music = [] { return Resources::Load<AudioMixer>("Sounds/Mixer")->Gain("Music Volume"); };
  VivoxManager::Settings()->logOutDelay = 8;
  FormTeam({&kim});
  EXPECT_TRUE(voice->Channels.IsEmpty());
  FormTeam({&kim, &lou});
  AwaitVoices(2);
  // The id is the team's group id with its first two characters replaced by "T_": "ABCDEF" would
  // give "T_CDEF".
  EXPECT_EQ(voice->Channels[0]->ChannelId(), "T_" + kim->Teams->Current->GroupId.Str().substr(2));
  EXPECT_LT(music(), 0.001f);

  // Logging out while the team lasts brings the music back within 0.1 s, yet both voices must
  // return without anybody asking for it.
  voice->LogOut();
  Run(0.1);
  EXPECT_EQ(music(), 1);
  AwaitVoices(2);

  lou->Teams->Leave();
  AwaitVoices(1);
  kim->Teams->Leave();
  Await([this] { return voice->Channels.IsEmpty(); });
  // After 8 s without a channel, as long as the delay set above, she is still logged in. Another 2
  // * 3.6 + 1 = 8.2 s later she must be out.
  Run(8);
  EXPECT_EQ(voice->State(), LoginState::LoggedIn);
  Run(2 * kCheck + 1);
  EXPECT_EQ(voice->State(), LoginState::LoggedOut);
}

TEST_F(VoiceTest, ATeamTalksAtOnceHoweverFewFramesItsDevicesDraw) {
  FormTeam({&kim, &lou});
  Await([this] { return voice->State() == LoginState::LoggedIn; });
  // Counts frames and not seconds, because at 10 frames a second even the permitted 39 take 3.9 s.
  const int framesBefore = Clock::Frames();
  AwaitVoices(2);
  EXPECT_LT(Clock::Frames() - framesBefore, 40);
}

TEST_F(VoiceTest, ARoomTalksWhileItsOptionIsOnAndMutesComeAlong) {
  FormTeam({&lou, &kim});
  AwaitVoices(2);
  // Muted in the team, before the room exists: the mute belongs to Lou's account and must hold in
  // the next channel.
  voice->mute->SetMuted(lou.id, true);
  FormRoom({&lou, &kim});
  Run(kCheck);
  // With the option off the room already has its channel, in place of the team's, but nobody takes
  // part. An assertion, since the next line needs a first element.
  ASSERT_EQ(voice->Channels.Count(), 1);
  EXPECT_TRUE(voice->Channels[0]->ChannelId().StartsWith("R_"));
  EXPECT_TRUE(voice->Participants().empty());

  lou->Rooms->Update({.voiceChat = VoiceChatOption::On});
  AwaitVoices(2);
  for (auto* participant : voice->Participants()) EXPECT_EQ(participant->IsMuted(), participant->Account() == lou.id);

  lou.Quit();
  AwaitVoices(1);
}

TEST_F(VoiceTest, NobodySilencesARoomWithAGroupThatIsCalledLikeIt) {
  OnlinePlayer& ann = AddPlayer("Ann");
  FormRoom({&kim, &lou});
  kim->Rooms->Update({.voiceChat = VoiceChatOption::On});
  AwaitVoices(2);
  const Text name = voice->Channels[0]->ChannelId();
  ann->Client->Groups->Create(name, tessel::CreateGroupOptions::UseNameAsId, nullptr);
  Settle();
  // Without this the test would also pass if the backend had refused the name and no such group
  // had ever existed.
  ASSERT_TRUE(Backend().groups->Find(name));
  Run(kCheck);
  EXPECT_EQ(voice->Participants().size(), 2u);
  ann->Client->Groups->Leave(name);
  Run(kCheck);
  EXPECT_EQ(voice->Participants().size(), 2u);
}

TEST_F(VoiceTest, FailedLogInsAreTriedEverLater) {
  constexpr int kFailures = 9;
  for (int i = 0; i < kFailures; ++i) kim.ExpectLine("There is no key");
  VivoxManager::Settings()->tokenSigningKey = {};
  int logIns = 0;
  VivoxEvents::OnLogInStateChange->Add([&](LoginState state) { logIns += state == LoginState::LoggingIn; });
  VivoxChannel& channel = *voice->GetObject()->AddComponent<VivoxChannel>();
  channel.SetChannelId("C");
  channel.SetIsActive(true);
  List<int> pauses;
  // Nine log-ins leave eight pauses, which double from 2 s and stay at 128 s, 382 s in all. The
  // limit of 500 s ends the loop if log-ins cease.
  for (double last = 0; logIns < kFailures && Clock::Real() < 500;) {
    int before = logIns;
    kim.world.Frame();
    // Checked after each frame, so that a measured pause is the manager's own and not stretched by
    // the wait for its next check.
    voice->CheckState();
    if (logIns == before) continue;
    if (before > 0) pauses.Add(int(Clock::Real() - last));
    last = Clock::Real();
    if (before == 0) TesselManager::Inst()->SetEnabled(false);  // the backend's time stands still
  }
  EXPECT_EQ(pauses, (List{2, 4, 8, 16, 32, 64, 128, 128}));
  // The loop ends as the ninth log-in begins, so the last of the expected lines may still have to
  // arrive.
  kim.world.Run(0.1);
}

TEST_F(VoiceTest, WhoGetsNoAnswerReadsWhatHisHostMustDo) {
  kim.ExpectLine(services::VoiceSession::kNoAnswer);
  VivoxManager::Settings()->serverUri = "127.0.0.1:9";
  FormTeam({&kim, &lou});
  Await([] { return UIPopup::Toast()->titleText->GetTextValue() == Words("#voice_unreachable", "UDP"); });
}

// Whoever is banned stays in his room while its match lasts.
TEST_F(VoiceTest, TheBannedAreNotHeard) {
  FormRoom({&kim, &lou});
  kim->Rooms->Update({.voiceChat = VoiceChatOption::On});
  AwaitVoices(2);
  Speak(lou, 120);
  EXPECT_NEAR(PitchHeardBy(kim), 120, 10);
  {
    World::Use backends(world);
    // Set before the ban is written, so that Lou remains a member and his silence cannot come from
    // his leaving the room. The count of members below confirms it.
    Backend().groups->all.begin()->second.room->state = RoomState::InMatch;
    Files::WriteText("backend/bans.json", R"([{"player": ")" + lou.id + R"("}])");
  }
  AwaitVoices(1);
  EXPECT_EQ(Backend().groups->all.begin()->second.members.Count(), 2);
  EXPECT_EQ(PitchHeardBy(kim), 0);
}

TEST_F(VoiceTest, AnotherAccountIsMutedUntilHeWantsToBeHeard) {
  Speak(kim, 120);
  EXPECT_FALSE(service.IsInputMuted());
  kim.Quit();
  // Changed between Quit and Launch, so that the new start logs in as somebody else. The old id is
  // copied first, because Launch replaces kim.id.
  Device::Facts->id = Text("other").ToUpper();
  const Text former = kim.id;
  kim.Launch();
  EXPECT_NE(kim.id, former);
  Run(0.1);
  EXPECT_TRUE(service.IsInputMuted());
  EXPECT_TRUE(VivoxManager::Inst()->mute->GetMutedSelf());
}

TEST_F(VoiceTest, NobodyHearsTheHomeWhereHisOtherDeviceLies) {
  auto touch = [this](OnlinePlayer& device) {
    device.In([] { Input::Press(0, {}), Input::Release(0); });
    Run(kCheck + 1);
  };
  FormTeam({&lou, &kim});
  AwaitVoices(2);
  kim->Client->Accounts->LinkFacebookAccount.Execute({.accessToken = "kim"});
  Settle();
  OnlinePlayer& tablet = AddPlayer("Tablet");
  // Logs in with the token that Kim has just linked, so the tablet shares her account and finds
  // itself in her team without being invited.
  tablet.In([] {
    TesselManager& session = *TesselManager::Inst();
    session.Auth->SetLogInMethod({&session, [&session] {
                                    tessel::LogInWithFacebookRequest request;
                                    request.accessToken = "kim";
                                    request.deviceId = Device::Facts->id;
                                    request.dataRequest = Shared<tessel::CombinedDataParams>::Make(true);
                                    session.Client->Auth->LogIn(request);
                                  }});
  });
  Await([&] { return tablet.In([] { return bool(TesselManager::Inst()->Teams->Current); }); });
  Speak(tablet, 200);
  Run(kCheck + 1);
  // The tablet speaks, but Lou hears it only after it has been touched.
  EXPECT_EQ(PitchHeardBy(lou), 0);
  touch(tablet);
  EXPECT_NEAR(PitchHeardBy(lou), 200, 15);
}

TEST_F(VoiceTest, WhoIsOutsideHearsNothing) {
  OnlinePlayer& ann = AddPlayer("Ann");
  FormTeam({&lou, &kim});
  AwaitVoices(2);
  Speak(lou, 120);
  EXPECT_NEAR(PitchHeardBy(kim), 120, 10);
  EXPECT_EQ(PitchHeardBy(ann), 0);
  lou->Teams->Leave();
  Run(0.2);
  EXPECT_EQ(PitchHeardBy(kim), 0);
}

TEST_F(VoiceTest, TheMicrophoneIsOpenOnlyByChoiceAndWithPermission) {
  auto isOpenAfterRestart = [this] {
    kim.Quit();
    // The service outlives the restart, so its input is opened here on purpose: if it is muted
    // afterwards, the new launch has done it.
    service.CleanUp();
    service.SetInputMuted(false);
    kim.Launch();
    Run(0.5);
    voice = VivoxManager::Inst();
    return !service.IsInputMuted();
  };
  EXPECT_FALSE(isOpenAfterRestart());
  FormTeam({&kim, &lou});
  AwaitVoices(2);
  Permissions::Set(VivoxManager::kMicrophone, true);
  Microphone::Current->SetSource(Speech(120));
  voice->mute->SetMuted(kim.id, false);
  // Her first unmuting takes her out of the channel and back in. Waiting for 2 alone would succeed
  // at once on the old participants.
  AwaitVoices(0);
  AwaitVoices(2);
  EXPECT_TRUE(isOpenAfterRestart());
  Permissions::Set(VivoxManager::kMicrophone, false);
  EXPECT_FALSE(isOpenAfterRestart());
}

TEST_F(VoiceTest, WhoWantsToBeHeardIsAsSoonAsHeHasAMicrophone) {
  auto unmute = [this] {
    // Takes the microphone away before asking to be heard, so the wish is known but the input has
    // to stay muted.
    Microphone::Current->SetSource({});
    VivoxManager::Inst()->mute->SetMuted(kim.id, false);
    Run(1);
    return !service.IsInputMuted();
  };
  Permissions::Set(VivoxManager::kMicrophone, true);
  EXPECT_FALSE(unmute());
  GameEvents::OnBackendAuthenticated->RaiseGuarded();  // as after a moment without connection
  EXPECT_TRUE(service.IsInputMuted());
  Run(4);
  // Only the source appears here; nobody unmutes again, so the earlier wish must still be
  // remembered.
  Microphone::Current->SetSource(Speech(120));
  Run(4);
  EXPECT_FALSE(service.IsInputMuted());

  EXPECT_FALSE(unmute());
  kim.Quit();
  Microphone::Current->SetSource(Speech(120));
  kim.Launch();
  Run(0.5);
  EXPECT_FALSE(service.IsInputMuted());
}

TEST_F(TestWorld, VoiceStaysOffWithoutItsSettings) {
  Add<VivoxManager>();
  // Nothing may be said for 179 s, and the complaint must come within the next two.
  Run(179);
  EXPECT_TRUE(lines.empty());
  ExpectLine("Title.Settings.VoiceChat.Value is not set");
  Run(2);
}

}  // namespace
}  // namespace game
