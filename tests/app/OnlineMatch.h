/*
 * Brings signed-in players into matches and reads how a match stands from inside each player's own
 * world. AddPlayer gets a player ready, Search files one ticket for a whole team, and IsFighting
 * and SeenBy then tell what that player's world knows. Whatever goes through an Inst() or a Local
 * is read inside the player's In, because several worlds live side by side in one process.
 */
#pragma once

#include "backend/client/TesselClient.h"
#include "backend/client/modules/Matchmaker.h"
#include "backend/client/modules/UserInventory.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerData.h"
#include "match/rules/ModeManagerBase.h"
#include "match/session/GameServerConnector.h"
#include "models/TitleSettings.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/data/MenuState.h"
#include "online/data/Title.h"
#include "support/menu/OnlineTest.h"

namespace game {

// Signed-in players who can go into a match.
struct OnlineMatch : OnlineTest {
  OnlinePlayer& AddPlayer(const Text& name, const Text& endpoint = {}) {
    OnlinePlayer& player = OnlineTest::AddPlayer(name, endpoint);
    player.In([&] {
      net::NetworkServer::OverrideHeadlessValue(false);
      player.world.Start("Empty");
      *MenuState::SelectedModes = {"brawl"};
      TesselManager& session = *TesselManager::Inst();
      session.Client->Inventory->ChooseInitialHero.Execute(
          {.heroId = Title::Settings->Progress.Value->chooseInitialHero.First()},
          [&](const tessel::ChooseInitialHeroResponse& response) { session.Inventory->Update(*response.inventory); });
    });
    // The hero's choice is answered through a callback, so the player is handed out only after
    // settling.
    Settle();
    return player;
  }

  // As the play button does it; the first one leads.
  static void Search(std::vector<OnlinePlayer*> team) {
    // The ticket lists the users in the team's order and is filed by the front member's client, so
    // the team must not be empty.
    List<Shared<tessel::UserProfile>> users;
    for (OnlinePlayer* member : team) users.Add(Shared<tessel::UserProfile>::Make())->userId = member->id;
    auto fields = Shared<tessel::SearchFields>::Make(tessel::SearchFields{.tags = {"brawl"}});
    (*team.front())->Client->Matchmaker->CreateTicket(users, fields);
  }
  static void LeaveMatch(OnlinePlayer& player) {
    player.In([] {
      GameServerConnector::Inst()->Disconnect();
      Scenes::Load("Empty");  // in place of the menu
    });
  }

  static bool HasTicket(OnlinePlayer& player) { return bool(player->Client->Matchmaker->Ticket()); }
  static int Coins(OnlinePlayer& player) { return player->Inventory->Coins.Value; }
  static bool IsFighting(OnlinePlayer& player) {
    return player.In([] {
      // There is no local player before he is spawned. The empty reference then ends the test
      // below before the mode manager is asked.
      Ref<PlayerData> own = *NetworkPlayer::Local ? (*NetworkPlayer::Local)->Data() : nullptr;
      return own && own->HasCharacter() && ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active;
    });
  }
  static const PlayerData& SeenBy(OnlinePlayer& viewer, const Text& id) {
    // The record is dereferenced unchecked, so the viewer's world must already know the id. Tests
    // await IsFighting first.
    return *viewer.In([&] { return PlayerData::FindById(id); });
  }
};

}  // namespace game
