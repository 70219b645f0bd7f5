/*
 * Base for tests about rooms: it logs the main player in as Robin, leads players through the room
 * screens by taps, and puts strangers' rooms into the backend. OpenRoom goes through the list to a
 * finished room, which Guest and Move then build on. The waiting helpers look at the menu of the
 * player they are given, since players learn of a change at different times.
 */
#pragma once

#include "backend/local/LocalBackend.h"
#include "backend/local/social/LocalGroups.h"
#include "engine/canvas/UiRect.h"
#include "models/RoomExtensions.h"
#include "online/social/TesselRooms.h"
#include "support/menu/SocialTest.h"

namespace game {

// Robin, who opens a room and has guests. Seats go by side and place: "1_0".
struct Host : SocialTest {
  void SetUp() override { Arrive(me, "Robin"); }

  // Null while the player is in no room, so wait for the room before using it.
  static Shared<RoomModel> RoomOf(MenuPlayer& player) { return player.Session().Rooms->Room.Value; }
  // Seat("1_0", "Open") gives "member_1_0/Open": side 1, place 0.
  static std::string Seat(std::string_view seat, std::string_view part) {
    return "member_" + std::string(seat) + "/" + std::string(part);
  }
  static void OpenList(MenuPlayer& player) {
    player.Tap("Home/Play");
    player.Tap("Modes/Rooms");
  }
  // Options count from zero: list "Mode" with option 1 taps "Lists/Mode" and then
  // "Mode/List/option_1".
  static void Choose(MenuPlayer& player, const std::string& list, int option) {
    player.Tap("Lists/" + list);
    player.Tap(list + "/List/option_" + std::to_string(option));
  }

  void AwaitRoom(MenuPlayer& player) {
    Await([&] { return player.CurrentScreen() == "Room" && RoomOf(player); });
  }
  void AwaitSeat(MenuPlayer& player, std::string_view seat, const Text& name) {
    SCOPED_TRACE(seat);
    Await([&] { return player.TextOf(Seat(seat, "Player/Name")) == name; });
  }
  void AwaitQuiet(MenuPlayer& player) {
    Await([&] { return !player.Find("Toast/Window") && !player.Find("Notification/Window"); });
  }
  void Create(MenuPlayer& player) {  // of brawl, from the list
    player.Tap("Column/New");
    Choose(player, "Mode", 1);
    player.Tap("Create/Confirm");
    AwaitRoom(player);
  }
  void OpenRoom() {
    OpenList(me);
    Create(me);
  }
  // Joins by id instead of by taps, so Robin must already have a room. It returns once the guest
  // sees the room and Robin's session knows the guest.
  MenuPlayer& Guest(const Text& name) {  // the short way
    MenuPlayer& guest = Arrive(name);
    Text id = RoomOf(me)->id;
    guest.In([&] { Social::Rooms().Join(id); });
    AwaitRoom(guest);
    Await([&] { return bool(Session().Rooms->GetMemberStatus(IdOf(guest))); });
    return guest;
  }
  void Move(MenuPlayer& player, std::string_view seat) {
    player.Tap(Seat(seat, "Open"));
    player.Tap("AddMember/Take");
  }

  // Strangers' rooms, of brawl on the roof. `seats` has a letter for each: a player, a bot, fixed or free.
  RoomModel& Stranger(const Text& code, std::string_view seats = "p-----") {
    // `seats` needs six letters, three for each side. In "ppppbb" the letter at 4 is a bot at side
    // 1, place 1, entered as "m.4"; a '-' leaves the seat free.
    auto room = Shared<RoomModel>::Make(RoomModel{.id = "R:" + code, .mode = "brawl", .scene = "Rooftop"});
    for (int side = 0; side < 2; ++side) room->groups.Add(Shared<RoomMemberGroup>::Make(3));
    for (int i = 0; i < 6; ++i)
      if (seats[i] != '-')
        room->groups[i / 3]->members[i % 3]->Set(Format("{0}{1}",
                                                        seats[i] == 'b'   ? "m."
                                                        : seats[i] == 'f' ? "i."
                                                                          : "p",
                                                        i));
    // A room with the same code is replaced, which tests use to change it behind the list's back.
    // The returned room is the backend's own, so changes made to it count at once.
    Backend().groups->all[room->id] = {.id = room->id, .leaderId = "p0", .room = room};
    return *room;
  }
};

}  // namespace game
