/*
 * Declares the screen component that shows and copies the player's short code, takes in other
 * players' codes and handles invite links. The code is static and shared within a world, while the
 * typed text and the thumbnail belong to the instance.
 */
#pragma once

#include "engine/base/Event.h"
#include "engine/base/Map.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/scene/SceneCallbacks.h"
#include "menu/economy/offers/ThumbnailVisualizer.h"

namespace game {

class InviteFriendsOffer;
class LocalizedText;
class UIButtonBase;
class UIElement;

// The ways to new friends: by the player's short code and by his link.
class AddFriendsUI : public Component, public ISceneStartListener {
  DESCRIBED(AddFriendsUI, Component)

 public:
  // Written into shared links and looked up in received ones, so changing it would make links
  // already sent go unrecognised.
  static constexpr const char* FRIEND_INVITE_PARAM = "friend_invite";
  // May stay empty for a while after that too, until the requested code arrives.
  static inline PerWorld<Text> ShortPlayerId;  // absent until the screen has been shown

  FIELD(parentElement, Ref<UIElement>);
  FIELD(inviteFriends, Ref<InviteFriendsOffer>);
  FIELD(yourId, Ref<LocalizedText>);
  FIELD(inviteButton, Ref<UIButtonBase>);
  FIELD(copyIdButton, Ref<UIButtonBase>);
  FIELD(openAddFriendPanel, Ref<UIButtonBase>);
  FIELD(friendsInviteThumbnail, ThumbnailVisualizerResource);

  static void AddFriend(const Text& userId, const Callback<bool>& callback = {});  // see FriendRequests
  CALLABLE(ShowInviteFirends) void ShowInviteFirends();
  void ShareInvite();
  void OpenAddFriendPanel();

  void OnSceneStart() override;

 private:
  void OnShow();
  void ShowShortId();
  void OnCopyId();
  void OnAddFriend(const Text& text);
  void OnAddFriendResult(bool ok);
  void OnMenuReady(bool ready);
  void UpdateThumbnail();
  void OnLinkReceived(const Text& link, const Map<Text, Text>& queryParams);

  // Kept between openings of the question, and emptied once a request succeeds.
  Text inputText;
  Ref<ThumbnailVisualizer> thumbnail;
};

}  // namespace game
