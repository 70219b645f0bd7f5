#pragma once

#include "engine/base/Color.h"
#include "engine/base/Vector2.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "ui/localization/LocalizedKey.h"

namespace engine {
class RawImage;
class Sprite;
class Texture;
}  // namespace engine

namespace game {

class LocalizedText;
class SpriteContainer;
class UIButtonBase;
struct PlayerProfileModel;

// A player's picture, name and trophies.
class PlayerProfileVisualizer : public Component {
  DESCRIBED(PlayerProfileVisualizer, Component)

 public:
  FIELD(avatar, Ref<RawImage>);
  FIELD(displayName, Ref<LocalizedText>);
  FIELD(trophies, Ref<LocalizedText>);  // may be missing
  FIELD(faces, Ref<SpriteContainer>);   // of heroes, for who has no picture

  const Shared<PlayerProfileModel>& Profile() const { return m_Profile; }
  virtual void Init();
  virtual void Visualize(const Shared<PlayerProfileModel>& profile);

  void OnCreate() override { Init(); }
  void OnEnabled() override;

 private:
  void UpdateAvatar();
  Ref<Texture> Face() const;
  void OnAvatarDownloaded(const Text& url, const Ref<Sprite>& picture);
  void ShowTexture(const Ref<Texture>& texture);

  Shared<PlayerProfileModel> m_Profile;
  Vector2 initialAvatarDeltaSize;
  Text currentAvatarUrl;  // that was asked for
  bool inited = false;
};

// A friend, with his place in the list and when he was last there.
class FriendProfileVisualizer : public PlayerProfileVisualizer {
  DESCRIBED(FriendProfileVisualizer, PlayerProfileVisualizer)

 public:
  static inline const LocalizedKey online = "online", onlineXsecondsAgo = "online{0}sec ago",
                                   onlineXminutesAgo = "online{0}min ago", onlineXhoursAgo = "online{0}h ago",
                                   onlineXdaysAgo = "online{0}d ago";

  FIELD(positionText, Ref<LocalizedText>);
  FIELD(onlineText, Ref<LocalizedText>);  // may be missing
  FIELD(onlineLabelColor, Color) = Color::White();
  FIELD(offlineLabelColor, Color) = Color::White();

  void SetPosition(int index);
  void SetSessionOnline();
  void SetLastSessionTimestamp(int64_t lastSessionUtc);
};

// Somebody who wants to be a friend.
class FriendInviteVisualizer : public PlayerProfileVisualizer {
  DESCRIBED(FriendInviteVisualizer, PlayerProfileVisualizer)

 public:
  FIELD(acceptButton, Ref<UIButtonBase>);
  FIELD(rejectButton, Ref<UIButtonBase>);
};

}  // namespace game
