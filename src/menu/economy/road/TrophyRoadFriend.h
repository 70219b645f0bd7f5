/*
 * Declares the marker for a friend on the road, which looks its friend up by id whenever it
 * refreshes instead of keeping the profile.
 */
#pragma once

#include "engine/canvas/RawImage.h"
#include "engine/graphics/Sprite.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "ui/localization/LocalizedText.h"

namespace game {

// A friend, where his trophies put him on the road.
class TrophyRoadFriend : public Component {
  DESCRIBED(TrophyRoadFriend, Component)

 public:
  FIELD(rectTransform, Ref<UiRect>);
  FIELD(avatar, Ref<RawImage>);
  FIELD(displayName, Ref<LocalizedText>);
  FIELD(defaultAvatarIco, Ref<Texture>);
  FIELD(defaultAvatarColor, Color) = Color::White();
  FIELD(isVerticalLayout, bool) = false;
  FIELD(positionDelta, Vector2) = Vector2(-5, 0);

  // To be set before the marker is enabled, because OnEnabled refreshes from it at once.
  Text FriendId;

  static int TrophiesOf(const Text& friendId);  // 0 for a stranger
  int GetTotalTrophies() const { return TrophiesOf(FriendId); }

  void Refresh();
  void UpdatePosition(int trophies);
  void UpdateAvatar(const Text& url);
  void SetAvatar(const Ref<Texture>& texture, Color color);

  void OnCreate() override;
  void OnEnabled() override { Refresh(); }

 private:
  // The frame into which every later avatar is fitted.
  Vector2 initialAvatarSize;
  // The address wanted now, against which finished downloads are checked.
  Text m_AvatarUrl;
};

}  // namespace game
