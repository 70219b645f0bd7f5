/*
 * Puts voice views of two kinds, for a team and for a room, into the menu and checks what they
 * show of the player and his mate Lou: whose microphone is on, who speaks and who is muted. The
 * views share the state in VivoxManager, so a change made through one has to show on the other
 * view of the same member. The single test is one story whose steps build on each other, from the
 * permission and the microphone to Lou's speech, his muting and the end of the team.
 */
#include "backend/client/modules/Group.h"
#include "backend/protocol/Statuses.h"
#include "engine/audio/Microphone.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/UiRect.h"
#include "engine/world/Permissions.h"
#include "engine/world/Resources.h"
#include "menu/social/IMemberView.h"
#include "menu/social/voice/VivoxMemberUI.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/social/TesselTeams.h"
#include "online/voice/VivoxManager.h"
#include "online/voice/VivoxMute.h"
#include "support/Speech.h"
#include "support/menu/MenuTest.h"
#include "ui/localization/LocalizedText.h"
#include "ui/windows/UIPopup.h"

namespace game {

// Answers with whatever id it was given, so that a voice view can be tied to a player without the
// list of a team or a room around it.
class PlainMemberView : public Component, public IMemberView {
  DESCRIBED(PlainMemberView, Component)

 public:
  Text id;
  Text MemberId() const override { return id; }
};
REGISTER(PlainMemberView);

namespace {

class VoiceViewsTest : public MenuTest {
 public:
  // Names the views by the order of the calls, Voice1, Voice2 and so on, and the taps in the test
  // rely on these names. The frame at the end lets the view take up the id before anyone looks at
  // it.
  VivoxMemberUI& Place(const char* kind, const Text& memberId, float x) {
    Object& view = *Clone(Resources::Load<Object>(Text("Prefabs/Menu/Voice/") + kind), Find("Home/Podiums"));
    view.SetName(Format("Voice{0}", ++placed));
    view.Get<UiRect>()->SetAnchoredPosition({x, 330});
    view.AddComponent<PlainMemberView>()->id = memberId;
    Frame();
    return *view.Get<VivoxMemberUI>();
  }
  // Compares the sprite objects and not their pictures, so it counts on Load giving the same
  // object for the same path.
  static bool ShowsIcon(const VivoxMemberUI& view, const char* name) {
    return view.voiceIco[0]->sprite == Resources::Load<Sprite>(Text("Sprites/Icons/") + name);
  }

  int placed = 0;
};

TEST_F(VoiceViewsTest, MatesSeeWhoSpeaksAndMuteByTaps) {
  MenuPlayer& lou = AddPlayer();
  Enter();
  lou.Enter();
  Session().User->PostDisplayName("Kim");
  // The name has a tag, a line break and more letters than the list of mutes is asked for below.
  lou.In([&] { lou.Session().Teams->MyStatus->SetPlayerName("<b>Lou,\nwhose name never ends"); });
  Text louId = lou.In(&LocalPlayerInfo::PlayerID);
  // Declarators are evaluated from left to right, so Voice1 and Voice3 are the player's own views,
  // Voice2 and Voice4 are Lou's.
  VivoxMemberUI &own = Place("TeamMember", LocalPlayerInfo::PlayerID(), -150), &mate = Place("TeamMember", louId, -50),
                &ownSeat = Place("RoomMember", LocalPlayerInfo::PlayerID(), 50),
                &seat = Place("RoomMember", louId, 150);
  EXPECT_FALSE(Find("Voice1/Mute") || Find("Mutes/Open"));

  // Lou joins from within the reply, as the group's id is known only then.
  Session().Teams->Create(
      [&](const Shared<tessel::Group>& team) { lou.In([&] { lou.Session().Teams->Join(team->GroupId); }); });
  Await([] { return VivoxManager::Inst()->Participants().size() == 2; });
  EXPECT_TRUE(ShowsIcon(own, "microphone_off"));

  Tap("Voice1/Mute");  // and no permission comes
  Run(0.5);
  EXPECT_TRUE(ShowsIcon(own, "microphone_off"));
  Save("microphone_not_allowed");
  Permissions::Set(VivoxManager::kMicrophone, true);
  Tap("Voice1/Mute");  // and there is none
  Run(0.6);
  EXPECT_TRUE(ShowsIcon(own, "microphone_off"));
  Save("no_microphone");
  // Now the tap comes first, and the microphone and the permission follow. That one tap must be
  // enough to switch both of his own views on.
  Permissions::Set(VivoxManager::kMicrophone, false);
  Tap("Voice1/Mute");
  Microphone::Current->SetSource(Speech(200, 0));
  Permissions::Set(VivoxManager::kMicrophone, true);
  Run(0.5);
  EXPECT_TRUE(ShowsIcon(own, "microphone") && ShowsIcon(ownSeat, "microphone"));
  Await([] { return VivoxManager::Inst()->Participants().size() == 2; });

  // Pulled out while he talks. Another time he comes unmuted, but without it.
  Await([] { return Microphone::Current->IsOpen(); });
  Microphone::Current->SetSource({});
  Run(1);
  EXPECT_TRUE(ShowsIcon(own, "microphone")) << "another one may take its place";
  Await([&] { return ShowsIcon(own, "microphone_off") && ShowsIcon(ownSeat, "microphone_off"); });
  VivoxManager::Inst()->mute->SetMutedSelf(false, false);
  EXPECT_TRUE(ShowsIcon(own, "microphone"));
  Await([&] { return ShowsIcon(own, "microphone_off"); });
  EXPECT_EQ(UIPopup::Toast()->titleText->GetTextValue(), "You need a microphone to talk.");

  lou.In([] {
    Microphone::Current->SetSource(Speech(120));
    VivoxManager::Inst()->mute->SetMutedSelf(false, false);
  });
  Await([&] { return mate.voiceIcoFill->fillAmount > 0.5f; });
  // The level belongs to the speaker: Lou's view fills while the player's own stays at 0.
  EXPECT_EQ(own.voiceIcoFill->fillAmount, 0);

  Tap("Mutes/Open");
  Run(0.3);
  // These are the first 25 characters of Lou's name, with the line break turned into a space and
  // the tag made harmless.
  TapText(Label::Harmless("<b>Lou, whose name never "));
  Run(0.3);
  EXPECT_FALSE(Find("Mutes/Window"));
  // One mute, two pictures: the team's view crosses out the microphone and the room's view the
  // speaker.
  EXPECT_TRUE(ShowsIcon(mate, "microphone_off") && ShowsIcon(seat, "speaker_off"));
  Tap("Mutes/Open");
  Save("mutes");
  Back();
  Run(0.3);
  Tap("Voice2/Mute");
  EXPECT_FALSE(VivoxManager::Inst()->mute->GetMuted(louId));

  Session().Teams->Leave();
  Await([this] { return !Find("Voice1/Mute") && !Find("Mutes/Open"); });
}

}  // namespace
}  // namespace game
