/*
 * Declares the menu's root, which ties navigation, modules and screens together. It treats its
 * references in two ways: the modules are set up and destroyed by it, in a fixed order, while the
 * others are just held. IsReady is the shared signal that the menu is open for use; it turns true
 * once the backend is ready, and false when the root is destroyed.
 */
#pragma once

#include "engine/world/Routine.h"
#include "foundation/core/MonoSingleton.h"
#include "menu/shell/NavigationManager.h"
#include "online/data/DataContainer.h"
#include "ui/sound/SoundClipAction.h"

namespace engine {
class Camera;
class Canvas;
}  // namespace engine

namespace game {

// The fields hold references, so names suffice here, and a file that includes this one doesn't
// take in each screen's header.
class AddFriendsUI;
class BattlePassManager;
class CreateTeamsUI;
class EmoteManager;
class EventsUI;
class FriendInviteList;
class FriendList;
class HeroDescriptionUI;
class HeroManager;
class LeaderboardManager;
class MissionsUI;
class PlayButton;
class PotentialTeammateList;
class RewardManager;
class RoomListUI;
class RoomUI;
class SelectGameModesButton;
class SettingsManager;
class ShopManager;
class SkinManager;
class SupportWindow;
class TeamMemberVisualizer;
class TeammateInviteUI;
class ThumbnailManager;
class TrophyRoadManager;

// The root of the menu. It stays behind the loading window, deaf to touches, until the backend's data are in.
//   MenuManager::IsReady->AddListener({this, &Offers::OnMenuReady}, true);
class MenuManager : public MonoSingleton<MenuManager> {
  DESCRIBED(MenuManager, MonoSingleton<MenuManager>)

 public:
  // Static, so it can be listened to without a MenuManager at hand.
  static inline PerWorld<DataContainer<bool>> IsReady;  // false again whenever the menu ends

  FIELD(navigationManager, NavigationManager);
  // Its hasInput is the switch for touches: set from IsReady in OnCreate, turned on in Open.
  FIELD(raycaster, Ref<Canvas>);  // of all screens
  FIELD(menuCamera, Ref<Camera>);

  // Set up and ended in this order, after the navigation.
  FIELD(heroManager, Ref<HeroManager>);
  FIELD(heroDescription, Ref<HeroDescriptionUI>);
  FIELD(battlePass, Ref<BattlePassManager>);
  FIELD(trophyRoad, Ref<TrophyRoadManager>);
  FIELD(skinManager, Ref<SkinManager>);
  FIELD(emoteManager, Ref<EmoteManager>);
  FIELD(rewardManager, Ref<RewardManager>);
  FIELD(shopManager, Ref<ShopManager>);
  FIELD(settingsManager, Ref<SettingsManager>);
  FIELD(leaderboardManager, Ref<LeaderboardManager>);
  FIELD(missionsUI, Ref<MissionsUI>);
  FIELD(roomListUI, Ref<RoomListUI>);
  // A module added to this group also needs a place in the array of ForEachModule.
  FIELD(roomUI, Ref<RoomUI>);

  // These look after themselves.
  FIELD(playButton, Ref<PlayButton>);
  FIELD(selectModeButton, Ref<SelectGameModesButton>);
  FIELD(friendList, Ref<FriendList>);
  FIELD(friendInviteList, Ref<FriendInviteList>);
  FIELD(potentialTeammateList, Ref<PotentialTeammateList>);
  FIELD(freindAddUI, Ref<AddFriendsUI>);
  FIELD(createTeamsUI, Ref<CreateTeamsUI>);
  FIELD(eventsUI, Ref<EventsUI>);
  FIELD(teammateInviteUI, Ref<TeammateInviteUI>);
  FIELD(teamMemberVisualizers, List<Ref<TeamMemberVisualizer>>);
  FIELD(supportWindow, Ref<SupportWindow>);
  FIELD(thumbnails, Ref<ThumbnailManager>);

  FIELD(menuMusic, SoundClipAction);

  void OnCreate() override;
  void OnFirstFrame() override;
  // The back key and the end of a wait are noticed here.
  void OnEachFrame() override { navigationManager.Update(); }
  void OnDestroying() override;

 private:
  // Skips empty references and guards each call under the module's name.
  void ForEachModule(FunctionRef<void(MonoModuleBase<MenuManager>&)> work);
  Routine AwaitBackend();
  // Reached from OnFirstFrame or from AwaitBackend, never both in one start.
  void Open();
};

}  // namespace game
