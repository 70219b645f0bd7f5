/*
 * Brings the menu up, opens it when the backend is ready and takes it down. OnCreate sets up
 * navigation and then the modules; OnFirstFrame shows the arena screen and either opens at once or
 * leaves the rest to AwaitBackend, with a loading window up if there is one. Both ways meet in
 * Open. OnDestroying undoes the set-up and resets the shared flags, so that the next menu starts
 * from not ready.
 */
#include "menu/shell/MenuManager.h"

#include "engine/canvas/Canvas.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Screen.h"
#include "engine/motion/Tween.h"
#include "menu/economy/offers/ThumbnailManager.h"
#include "menu/economy/pass/BattlePassManager.h"
#include "menu/economy/rewards/RewardManager.h"
#include "menu/economy/road/TrophyRoadManager.h"
#include "menu/economy/shop/ShopManager.h"
#include "menu/heroes/EmoteManager.h"
#include "menu/heroes/HeroDescriptionUI.h"
#include "menu/heroes/HeroManager.h"
#include "menu/heroes/SkinManager.h"
#include "menu/shell/NextMatch.h"
#include "menu/shell/settings/SettingsManager.h"
#include "menu/shell/support/SupportWindow.h"
#include "menu/social/boards/LeaderboardManager.h"
#include "menu/social/friends/AddFriendsUI.h"
#include "menu/social/friends/FriendInviteList.h"
#include "menu/social/friends/FriendList.h"
#include "menu/social/friends/PotentialTeammateList.h"
#include "menu/social/play/EventsUI.h"
#include "menu/social/play/PlayButton.h"
#include "menu/social/play/SelectGameModesButton.h"
#include "menu/social/rooms/RoomListUI.h"
#include "menu/social/rooms/RoomUI.h"
#include "menu/social/team/CreateTeamsUI.h"
#include "menu/social/team/TeamMemberVisualizer.h"
#include "menu/social/team/TeammateInviteUI.h"
#include "missions/panel/MissionsUI.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/data/MenuState.h"
#include "ui/core/TweenPlayer.h"
#include "ui/core/UIElement.h"
#include "ui/windows/UILoadingWindow.h"
#include "ui/windows/UISceneLoader.h"

namespace game {

REGISTER(MenuManager);

// One that fails doesn't take the others with it.
void MenuManager::ForEachModule(FunctionRef<void(MonoModuleBase<MenuManager>&)> work) {
  // The array fixes the order for both SetUp and Destroy; a module missing here gets neither.
  MonoModuleBase<MenuManager>* modules[] = {
      heroManager.Get(),  heroDescription.Get(), battlePass.Get(),  trophyRoad.Get(),      skinManager.Get(),
      emoteManager.Get(), rewardManager.Get(),   shopManager.Get(), settingsManager.Get(), leaderboardManager.Get(),
      missionsUI.Get(),   roomListUI.Get(),      roomUI.Get()};
  for (MonoModuleBase<MenuManager>* module : modules)
    if (module) Guard(module->Info().name, [&] { work(*module); });
}

void MenuManager::OnCreate() {
  HasInstanceCheck();
  navigationManager.SetUp(this);
  ForEachModule([this](auto& module) { module.SetUp(this); });
  TesselManager::Inst()->Inventory->RemoveExpiredItems();
  // Stays false until Open, unless the menu is ready already.
  raycaster->hasInput = IsReady->Value;
  *MenuState::IsOpening = true;
}

void MenuManager::OnFirstFrame() {
  Screen::DrawWhenReady();
  navigationManager.arenaElement->Show();
  if (IsReady->Value) {
    Open();
    return menuMusic.Invoke();
  }
  if (UILoadingWindow::HasInstanceCheck()) UILoadingWindow::Inst()->Show();
  Start(AwaitBackend());
}

Routine MenuManager::AwaitBackend() {
  while (!TesselManager::Inst()->IsReady.Value) co_await NextFrame();
  co_await NextFrame();
  // Before Open: listeners run while input is still off, and Open can see whether one of them has
  // started a scene load or ordered a match, in which case the loading window stays.
  IsReady->UpdateValue(true);
  Open();
  menuMusic.Play();
}

void MenuManager::Open() {
  raycaster->hasInput = true;
  *MenuState::IsOpening = false;
  // Whoever heard that it is ready may have led on at once, or is about to.
  if (UILoadingWindow::HasInstanceCheck() && !UISceneLoader::IsLoading() && !NextMatch::IsOrdered())
    UILoadingWindow::Inst()->Hide();
}

void MenuManager::OnDestroying() {
  MonoSingleton::OnDestroying();
  // Without navigation set up there are no modules to end, and the shared flags are left alone.
  if (!navigationManager.IsInitialized()) return;
  navigationManager.Destroy();
  ForEachModule([](auto& module) { module.Destroy(); });
  for (const Ref<TweenPlayer>& player : GetAllInChildren<TweenPlayer>()) player->Kill();
  *MenuState::IsOpening = false;
  // Last, so listeners hear of the end when the modules are already destroyed.
  IsReady->TryUpdateValue(false);
}

}  // namespace game
