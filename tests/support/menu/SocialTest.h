#pragma once

#include "backend/client/modules/Group.h"
#include "engine/input/Input.h"
#include "engine/world/App.h"
#include "engine/world/Clipboard.h"
#include "engine/world/Clock.h"
#include "menu/social/Social.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/social/TesselFriends.h"
#include "online/social/TesselTeams.h"
#include "support/menu/MenuTest.h"

namespace game {

// Players with names, at home, who befriend each other and form teams. The test's own is `me`.
struct SocialTest : MenuTest {
  MenuPlayer& me = *this;
  static constexpr double kBreath = 0.4;  // s, in which a new question takes no tap

  MenuPlayer& Arrive(MenuPlayer& player, const Text& name) {
    player.Enter();
    player.In([&] { player.Session().User->PostDisplayName(name); });
    return player;
  }
  MenuPlayer& Arrive(const Text& name) { return Arrive(AddPlayer(), name); }

  static Text IdOf(MenuPlayer& player) { return player.In(&LocalPlayerInfo::PlayerID); }
  static Text ClipboardOf(MenuPlayer& player) { return player.In(&Clipboard::Get); }
  static bool Knows(MenuPlayer& player, MenuPlayer& other) {
    return player.Session().Friends->Profiles.Contains(IdOf(other));
  }
  static int TeamSize(MenuPlayer& player) {
    const Shared<tessel::Group>& team = player.Session().Teams->Current;
    return team ? team->Members.Count() : 0;
  }

  void AwaitText(MenuPlayer& player, std::string_view text) {
    SCOPED_TRACE(text);
    Await([&] { return player.Shows(text); });
  }
  void AwaitPart(MenuPlayer& player, std::string_view path) {
    SCOPED_TRACE(path);
    Await([&] { return bool(player.Find(path)); });
  }
  void Answer(MenuPlayer& player, std::string_view button) {  // of the pop-up that is on its way
    AwaitPart(player, "Main/Window");
    Run(kBreath);
    player.TapText(button);
  }
  void EnterCode(MenuPlayer& player, const Text& code) {  // into the pop-up that is open
    Run(0.2);
    player.Type("Dark/Input", code);
    player.Tap("Dark/Answers/Yellow");
  }
  void Write(MenuPlayer& player, const Text& text) {  // on the keyboard that is open
    player.In([&] { Input::Type(text); });
    Run(0.05);
  }
  static void PassMinute(MenuPlayer& player) {  // on his clock: he ignores no more whom he has refused
    player.In([] { Clock::SetUtc(Clock::UtcMs() + 60'000); });
  }
  static void OpenLink(MenuPlayer& player, const Text& link) {
    player.In([&] { App::OnDeepLink->Raise(link); });
  }
  Text ShareLink(MenuPlayer& player, std::string_view button) {
    player.In([] { Clipboard::Set(""); });
    player.Tap(button);
    Await([&] { return !ClipboardOf(player).IsEmpty(); });
    return ClipboardOf(player);
  }
  Text ShareInvite(MenuPlayer& player) {  // on the friends' screen
    player.Tap("Column/Invite");
    Run(0.3);
    Text link = ShareLink(player, "InviteFriendsOffer/Invite");
    player.Tap("InviteFriendsOffer/Close");
    return link;
  }

  // The short ways, for tests that are about something else.
  void Befriend(MenuPlayer& asker, MenuPlayer& other);
  void FormTeam(std::vector<MenuPlayer*> members);  // the first leads
};

}  // namespace game
