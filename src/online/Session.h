#pragma once

namespace game {

class MatchSearch;
class TesselAuth;
class TesselFriends;
class TesselRooms;
class TesselTeams;
class TesselUserData;
class TesselUserInventory;

namespace tessel {
class Matchmaker;
class TesselClient;
class UserGroups;
}  // namespace tessel

// The parts of the `TesselManager` that many ask for in the middle of a sentence:
//   using Session::Inventory;
//   if (Inventory().CanUpgrade(hero)) ...
namespace Session {

TesselAuth& Auth();
TesselUserData& User();
TesselUserInventory& Inventory();
TesselFriends& Friends();
TesselTeams& Teams();
TesselRooms& Rooms();
MatchSearch& Search();

tessel::TesselClient& Backend();
tessel::Matchmaker& Matchmaker();
tessel::UserGroups& Groups();

}  // namespace Session
}  // namespace game
