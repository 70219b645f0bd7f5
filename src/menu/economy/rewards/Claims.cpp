/*
 * Carries a claim from the waiting screen to the reward. Begin puts up the processing state,
 * TakeAnswer stores the new player data, and then Present shows the item or End lifts the wait.
 * The functions hold no state; the screen's reference is passed along and may be empty by the time
 * of the answer.
 */
#include "menu/economy/rewards/Claims.h"

#include "backend/protocol/InternalMessages.h"
#include "menu/economy/rewards/RewardDescription.h"
#include "menu/economy/rewards/RewardTracker.h"
#include "menu/shell/MenuManager.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "ui/core/UIElement.h"

namespace game {

Callback<tessel::ErrorResponse> Claims::Begin(const Ref<UIElement>& screen) {
  constexpr float kTimeOut = 10;
  MenuManager::Inst()->navigationManager.ShowProcessing(kTimeOut);
  return [screen](const tessel::ErrorResponse&) { End(screen); };
}

void Claims::End(const Ref<UIElement>& screen) {
  // Tested before MenuManager is touched, because the menu may be gone together with the screen.
  if (!screen) return;
  NavigationManager& navigation = MenuManager::Inst()->navigationManager;
  // Ends the wait only if it is still at this screen, so a late answer can't end one elsewhere.
  if (navigation.IsWaitingAt(*screen)) navigation.EndProcessingAt(*screen);
}

void Claims::TakeAnswer(const Shared<PlayerInfo>& playerInfo) {
  auto& data = TesselManager::Inst()->User->Data;
  if (!playerInfo || !data.Value) return;
  data.Value->playerInfo = playerInfo;
  // Replacing the pointer alone would leave the listeners with the old figures.
  data.RaiseOnUpdated();
}

void Claims::Present(const Ref<UIElement>& screen, const TheoreticalItem& item) {
  Callback<> back = screen ? MenuManager::Inst()->navigationManager.WayBack(screen) : Callback<>();
  if (item.itemClass != GD::ItemClass::CHEST)
    return RewardDescription::Create({Shared<TheoreticalItem>::Make(item)})
        .SetSkipSummary(true)
        .SetCallback(back)
        .Reward();
  // An amount of 3 opens three chests, one call each.
  for (int piece = 0; piece < item.amount; ++piece)
    RewardTracker::OpenNewChest(item.id, 0, back, [screen] { End(screen); });
}

}  // namespace game
