#pragma once

#include "Shopper.h"
#include "ui/core/UIElement.h"

namespace game {

// A player who has come some way on the pass or the road.
struct Climber : Shopper {
  PlayerInfo& InfoAtBackend() { return *Backend().users.Find(LocalPlayerInfo::PlayerID())->data->playerInfo; }
  PlayerInfo& Info() { return *Session().User->Data.Value->playerInfo; }

  // What the test has changed at the backend reaches the game.
  void Sync() {
    Backend().users.SaveChanged();
    Backend().users.Settle(true);
    tessel::CombinedDataParams wanted;
    wanted.userData = wanted.userInventory = true;
    bool isIn = false;
    Session().User->FetchCombinedData(wanted, [&](const auto&) { isIn = true; });
    Await([&] { return isIn; });
  }
  void SetRoad(int trophies, int claimed) {
    AtBackend().heroes.First()->trophy = trophies;
    InfoAtBackend().trophyRoad->maxRewardClaimedTrophies = claimed;
    Sync();
  }

  void RefuseOnce() {
    ExpectLine("Refused, as it was told");
    Backend().trouble.refused = 1;
    tessel::CloudRequestEvents::OnErrorResponse->Add([this](const auto&) { Backend().trouble.refused = 0; });
  }
  void CloseError() {
    Await([] { return UIPopup::Main()->IsOpen(); });
    UIPopup::Main()->Close();
    Run(0.4);
  }
};

}  // namespace game
