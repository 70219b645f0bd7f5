/*
 * Shows one friend's marker on the road, with name, avatar and place all read from the profile
 * kept under FriendId. Refresh redoes the three of them. An avatar comes either at once from the
 * leaderboard's cache or later through its download event.
 */
#include "menu/economy/road/TrophyRoadFriend.h"

#include "menu/economy/road/TrophyRoadManager.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/boards/LeaderboardClient.h"
#include "models/UserDataModel.h"
#include "online/TesselManager.h"
#include "online/social/TesselFriends.h"
#include "ui/localization/PlayerName.h"
#include "ui/widgets/AspectMode.h"

namespace game {

REGISTER(TrophyRoadFriend);

namespace {

Shared<PlayerProfileModel> ProfileOf(const Text& friendId) {
  return TesselManager::Inst()->Friends->Profiles.Get(friendId);
}

}  // namespace

int TrophyRoadFriend::TrophiesOf(const Text& friendId) {
  Shared<PlayerProfileModel> profile = ProfileOf(friendId);
  return profile && profile->stats ? profile->stats->totalTrophies : 0;
}

void TrophyRoadFriend::OnCreate() {
  LeaderboardClient::Inst()->OnAvatarDownloaded.Add(this, [this](const Text& url, const Ref<Sprite>& sprite) {
    // The event tells of other players' avatars too, so only the address this marker asked for
    // last is accepted; a late answer for an earlier one is dropped.
    if (url == m_AvatarUrl) SetAvatar(sprite->texture, Color::White());
  });
}

void TrophyRoadFriend::Refresh() {
  Shared<PlayerProfileModel> profile = ProfileOf(FriendId);
  if (displayName) displayName->SetTextValue(profile ? PlayerName::Shown(profile->displayName) : Text(""));
  UpdateAvatar(profile ? profile->avatarUrl : Text());
  profile ? UpdatePosition(GetTotalTrophies()) : Log::Error("Friend is null or not found");
}

void TrophyRoadFriend::UpdatePosition(int trophies) {
  Vector2 length = MenuManager::Inst()->trophyRoad->progressSliderRect->Size();
  Vector2 place = rectTransform->AnchoredPosition();
  int axis = isVerticalLayout ? 1 : 0;
  // Only the road's own axis is written. At half of a bar 1000 long, a delta of -5 gives 495.
  place[axis] = TrophyRoadManager::GetSliderPosition(trophies) * length[axis] + positionDelta[axis];
  rectTransform->SetAnchoredPosition(place);
}

// Another player chose the address, so it goes the bounded way of the boards' avatars.
void TrophyRoadFriend::UpdateAvatar(const Text& url) {
  // Kept before the download begins, since the handler in OnCreate compares against it.
  m_AvatarUrl = url;
  LeaderboardClient& avatars = *LeaderboardClient::Inst();
  if (const Ref<Sprite>* known = avatars.CachedAvatars.Find(url)) return SetAvatar((*known)->texture, Color::White());
  SetAvatar(defaultAvatarIco, defaultAvatarColor);
  // A hidden marker asks for nothing; OnEnabled refreshes it and asks then.
  if (GetObject()->IsActiveInHierarchy()) avatars.DownloadAvatar(url);
}

void TrophyRoadFriend::SetAvatar(const Ref<Texture>& texture, Color color) {
  UiRect& rect = *avatar->Get<UiRect>();
  // Measured once, before the first fitting changes the rect. Measuring again later would fit each
  // avatar into the shrunken size of the last.
  if (initialAvatarSize.x < 1) initialAvatarSize = rect.Size();
  avatar->texture = texture;
  avatar->color = color;
  if (texture)
    Utility::AdjustRectSize(rect, AspectMode::FitIn, initialAvatarSize, texture->Size().x / texture->Size().y);
}

}  // namespace game
