/*
 * Declares the list of the player's friends, with its sorting and the options panel for one
 * friend. The rows mirror the session's profiles: the private methods are driven by the events
 * that OnSceneStart subscribes to, and those that add or remove rows must end in Rebuild.
 */
#pragma once

#include "foundation/scene/SceneCallbacks.h"
#include "menu/shared/items/ListVisualizerBase.h"
#include "menu/social/friends/PlayerProfileVisualizer.h"
#include "models/UserDataModel.h"

namespace game {

struct FriendState;
struct GestureEvent;

// The player's friends.
class FriendList : public ListVisualizerBase<FriendProfileVisualizer>, public ISceneStartListener {
  DESCRIBED(FriendList, ListVisualizerBase<FriendProfileVisualizer>)

 public:
  enum class SortBy { None, DescendingTotalTrophies, AscendingTotalTrophies, AlphabeticalNames };

  static inline const LocalizedKey removeFriendConfirmation = "#removeFriendConfirmation";

  FIELD(friendOptions, Ref<UIElementBase>);
  FIELD(removeFriendButton, Ref<UIButtonBase>);
  // May be missing; shown while the list has no rows.
  FIELD(emptyNote, Ref<Object>);
  // Read at each Rebuild, so a new value takes effect with the next one and not by itself.
  FIELD(sorting, SortBy) = SortBy::None;

  Ref<FriendProfileVisualizer> Create(const Text& playerId) override;

  void OnSceneStart() override;

 private:
  using Profiles = List<Shared<PlayerProfileModel>>;

  void UpdateVisualization();
  void AddOrUpdate(const Profiles& profiles);
  void Remove(const Profiles& profiles);
  void UpdateState(const Shared<FriendState>& state);
  void Rebuild();
  void OnSelect(FriendProfileVisualizer* element);
  void OnGestureEvent(const GestureEvent&);
  void OnRemoveFriendClick();

  // Stays set after the panel is hidden; null until a row is first clicked.
  Ref<FriendProfileVisualizer> selected;
};
// Has to name the same values as the enum above.
ENUM_NAMES(FriendList::SortBy, None, DescendingTotalTrophies, AscendingTotalTrophies, AlphabeticalNames)

}  // namespace game
