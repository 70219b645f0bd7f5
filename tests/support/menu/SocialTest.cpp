/*
 * Makes players friends or one team through the same calls that the menus use, and returns only
 * when the sessions of those concerned show the result.
 */
#include "support/menu/SocialTest.h"

#include "menu/social/friends/AddFriendsUI.h"

namespace game {

void SocialTest::Befriend(MenuPlayer& asker, MenuPlayer& other) {
  Text id = IdOf(other);
  asker.In([&] { AddFriendsUI::AddFriend(id); });
  Answer(other, "Confirm");
  Await([&] { return Knows(asker, other) && Knows(other, asker); });
}

void SocialTest::FormTeam(std::vector<MenuPlayer*> members) {
  MenuPlayer& leader = *members.front();
  leader.In([] { Social::Teams().Create(); });
  Await([&] { return TeamSize(leader) > 0; });
  Text id = leader.Session().Teams->Current->GroupId;
  // The leader is in the list as well, so he too joins the group that he has just created.
  for (MenuPlayer* member : members) member->In([&] { Social::Teams().Join(id); });
  for (MenuPlayer* member : members)
    Await([&] { return member->Session().Teams->Statuses.Count() == int(members.size()); });
}

}  // namespace game
