/*
 * Follows one daily mission from a match on a server back to the menu, through the claim of its
 * reward and into a second session. The client's world taps and waits, while the knock-outs are
 * raised inside the match's own ServerWorld, so the progress has to travel back to the client. The
 * second session then has to build its missions and keys from what was stored.
 */
#include "backend/local/LocalBackend.h"
#include "backend/local/matches/LocalMatches.h"
#include "foundation/core/DontDestroyOnLoad.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/PlayerData.h"
#include "match/rules/ModeManagerBase.h"
#include "menu/shell/MenuManager.h"
#include "missions/MissionManager.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/ping/PingRegionManager.h"
#include "online/records/HostedModes.h"
#include "support/ServerWorld.h"
#include "support/menu/MenuTest.h"

namespace game {
namespace {

using MissionOnServerTest = MenuTest;

List<Shared<tessel::Mission>>& Daily() {
  return MissionManager::Inst()->Containers[MissionContainer::DAILY_MISSIONS]->collection->missions;
}

TEST_F(MissionOnServerTest, IsFinishedShownClaimedAndStaysSo) {
  Backend().matches->Open(std::make_unique<WorldLauncher>(), HostedModes(Backend().rules.titleData));
  // The missions are set before Enter, so that the draw is known: in the match only the knock-outs
  // can progress, and add_x_friends stays behind as the one unclaimed mission.
  Backend().rules.titleData.Set("missions", R"({
    "daily_missions": {"generators": [{"tracker": "add_x_friends"}, {"tracker": "knock_out_x_opponents", "targetValue": 2,
      "descriptionKey": "mission_knock_out_x_opponents", "rewards": [{"id": "KE", "amount": 100}]}]},
    "weekly_missions": {"generators": [{"tracker": "open_x_chests"}]}})");
  Backend().rules.missionRewards.Set("knock_out_x_opponents", {{"KE", 100}});
  MenuPlayer* both[] = {this, &AddPlayer()};
  for (MenuPlayer* player : both) player->Enter();
  ClaimRoadUpTo(50);
  for (MenuPlayer* player : both) {
    Await([&] { return player->In([] { return PingRegionManager::Inst()->IsReady(); }); });
    player->Tap("Home/Play");
    Run(0.5);
    player->Tap("Modes/Action");
  }
  Await([] { return ModeManagerBase::HasInstance() && ModeManagerBase::Inst()->MatchStatus() == MatchStatus::Active; });
  // This world must be a mere client here, or the knock-outs below would not cross the network.
  ASSERT_FALSE(HasFailure() || net::NetworkServer::IsActive());
  Run(6);  // the introductions
  // The id is captured here because the initialiser runs in the client's world, whereas the body
  // runs in the server's.
  static_cast<ServerWorld&>(*Backend().matches->All().back().server).In([id = LocalPlayerInfo::PlayerID()] {
    Ref<PlayerData> own = PlayerData::FindById(id);
    for (PlayerData& other : *PlayerData::Created)
      if (other.TeamID() != own->TeamID())
        ModeManagerBase::Inst()->Get<ModeEventsBase>()->RaiseOnPlayerKnockOut({own, &other, DamageType::LeftPunch});
    ModeManagerBase::Inst()->FinishMatch();
  });
  Await([&] { return bool(Find("Result/Continue")); });
  Tap("Result/Continue");
  Run(0.5);
  EXPECT_EQ(TextOf("Earnings/Gain/Bar"), "2/2");

  Tap("Earnings/Exit");
  AwaitMenu();
  const int keys = Session().Inventory->Keys;
  Tap("Home/Missions");
  Run(0.7);
  Tap("knock_out_x_opponents/Go");
  Await([] { return Daily().Count() == 1; });
  Run(1);

  DontDestroyOnLoad::RemoveAll();  // the session, with all that it knows
  Scenes::Load("Start");
  // First the old readiness has to fall; otherwise the next wait could pass on the flag left from
  // before the load.
  Await([] { return !MenuManager::IsReady->Value; });
  Await([] { return MenuManager::IsReady->Value && !Daily().IsEmpty(); });
  EXPECT_EQ(Daily().Count(), 1);
  EXPECT_EQ(Session().Inventory->Keys, keys + 100);
}

}  // namespace
}  // namespace game
