#pragma once

#include "foundation/scene/SceneCallbacks.h"
#include "menu/shared/items/ListVisualizerBase.h"
#include "menu/social/friends/PlayerProfileVisualizer.h"
#include "models/UserDataModel.h"

namespace game {

struct FriendState;
struct GestureEvent;

enum class SortBy { None, DescendingTotalTrophies, AscendingTotalTrophies, AlphabeticalNames };
ENUM_NAMES(SortBy, None, DescendingTotalTrophies, AscendingTotalTrophies, AlphabeticalNames)

// The player's friends.
class FriendList : public ListVisualizerBase<FriendProfileVisualizer>, public ISceneStartListener {
  DESCRIBED(FriendList, ListVisualizerBase<FriendProfileVisualizer>)

 public:
  static inline const LocalizedKey removeFriendConfirmation = "#removeFriendConfirmation";

  FIELD(friendOptions, Ref<UIElementBase>);
  FIELD(removeFriendButton, Ref<UIButtonBase>);
  FIELD(emptyNote, Ref<Object>);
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

  Ref<FriendProfileVisualizer> selected;
};

}  // namespace game
