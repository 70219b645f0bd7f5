/*
 * Reaches the parts of the running `TesselManager` by reference, looking the instance up anew at
 * each call, so a call needs that instance with the part in question already set.
 */
#include "online/Session.h"

#include "backend/client/TesselClient.h"
#include "online/TesselManager.h"

namespace game {

TesselAuth& Session::Auth() { return *TesselManager::Inst()->Auth; }
TesselUserData& Session::User() { return *TesselManager::Inst()->User; }
TesselUserInventory& Session::Inventory() { return *TesselManager::Inst()->Inventory; }
TesselFriends& Session::Friends() { return *TesselManager::Inst()->Friends; }
TesselTeams& Session::Teams() { return *TesselManager::Inst()->Teams; }
TesselRooms& Session::Rooms() { return *TesselManager::Inst()->Rooms; }
MatchSearch& Session::Search() { return *TesselManager::Inst()->Search; }

tessel::TesselClient& Session::Backend() { return *TesselManager::Inst()->Client; }
// This and Groups() hang on the client, not on the manager directly.
tessel::Matchmaker& Session::Matchmaker() { return *Backend().Matchmaker; }
tessel::UserGroups& Session::Groups() { return *Backend().Groups; }

}  // namespace game
