/*
 * Fills a player's row with name, trophies and picture, and for friends also with position and
 * last presence. A picture is asked for by address and arrives through an event of the shared
 * LeaderboardClient, so each row compares the address with currentAvatarUrl before showing it.
 * Until then a hero's face, picked by the player's id, stands in. Init must run before a texture
 * is shown, because it records the size that pictures are fitted into.
 */
#include "menu/social/friends/PlayerProfileVisualizer.h"

#include "engine/canvas/RawImage.h"
#include "menu/social/boards/LeaderboardClient.h"
#include "models/GD.h"
#include "models/UserDataModel.h"
#include "online/data/TesselTime.h"
#include "ui/core/UIButtonBase.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"
#include "ui/localization/PlayerName.h"
#include "ui/numbers/GroupedNumber.h"
#include "ui/widgets/AspectMode.h"
#include "ui/widgets/SpriteContainer.h"

namespace game {

REGISTER(PlayerProfileVisualizer);
REGISTER(FriendProfileVisualizer);
REGISTER(FriendInviteVisualizer);

void PlayerProfileVisualizer::Init() {
  // A second call must do nothing: it would add the listener twice and take an already adjusted
  // size for the initial one.
  if (std::exchange(inited, true)) return;
  initialAvatarDeltaSize = avatar->GetRect()->Size();
  LeaderboardClient::Inst()->OnAvatarDownloaded.Add(this, &PlayerProfileVisualizer::OnAvatarDownloaded);
}

void PlayerProfileVisualizer::OnEnabled() {
  // Makes up for a Visualize that came while the row was inactive, when UpdateAvatar asked for no
  // picture.
  if (m_Profile) UpdateAvatar();
}

void PlayerProfileVisualizer::Visualize(const Shared<PlayerProfileModel>& profile) {
  m_Profile = profile;
  displayName->SetTextValue(PlayerName::Shown(profile->displayName));
  if (trophies)
    trophies->SetTextValue(LocalizationOrder::FixOrder(GroupedNumber(float(profile->stats->totalTrophies))));
  UpdateAvatar();
}

// Another player chose the address: the boards' client fetches only small pictures, and each once.
void PlayerProfileVisualizer::UpdateAvatar() {
  const Text& url = m_Profile->avatarUrl;
  if (url.IsEmpty()) {
    // Forgets the former address, so that a picture still on its way can't replace the face.
    currentAvatarUrl = {};
    return ShowTexture(Face());
  }
  // Just for an avatar without a texture; otherwise the old picture stays until the new one is
  // there.
  if (!avatar->texture) ShowTexture(Face());
  // Inactive rows leave before currentAvatarUrl is set, so the check lets them through once they
  // are enabled.
  if (url == currentAvatarUrl || !GetObject()->IsActiveInHierarchy()) return;
  // Has to be set before the lines below, as OnAvatarDownloaded drops pictures of other addresses,
  // cached ones included.
  currentAvatarUrl = url;
  LeaderboardClient& client = *LeaderboardClient::Inst();
  Ref<Sprite> known = client.CachedAvatars.Get(url);
  known ? OnAvatarDownloaded(url, known) : client.DownloadAvatar(url);
}

// The same one each time.
Ref<Texture> PlayerProfileVisualizer::Face() const {
  const List<Text>& heroes = GD::IDs::HERO_IDS;
  unsigned sum = 0;
  // For the id "ab" the sum is 97, then 97 * 31 + 98 = 3105; with 10 heroes that picks index 5.
  // The unsigned types make overflow wrap and keep the index from going negative. The list of
  // heroes must not be empty.
  for (char letter : m_Profile->id.View()) sum = sum * 31 + uint8_t(letter);
  return faces->GetSprite(heroes[int(sum % unsigned(heroes.Count()))])->texture;
}

void PlayerProfileVisualizer::OnAvatarDownloaded(const Text& url, const Ref<Sprite>& picture) {
  if (url == currentAvatarUrl) ShowTexture(picture->texture);
}

void PlayerProfileVisualizer::ShowTexture(const Ref<Texture>& texture) {
  avatar->texture = texture;
  if (texture)
    Utility::AdjustRectSize(*avatar->GetRect(), AspectMode::FitIn, initialAvatarDeltaSize,
                            texture->Size().x / texture->Size().y);
}

// ---- A friend

void FriendProfileVisualizer::SetPosition(int index) {
  GetTransform()->SetSiblingIndex(index);
  // Counted from one for the reader: index 0 shows as 1.
  positionText->SetTextValue(LocalizationOrder::FixOrder(index + 1));
}

void FriendProfileVisualizer::SetSessionOnline() {
  if (!onlineText) return;
  onlineText->GetObject()->SetActive(true);
  onlineText->SetTextColor(onlineLabelColor);
  onlineText->SetTextValue(online.Value().ToUpper());
}

void FriendProfileVisualizer::SetLastSessionTimestamp(int64_t lastSessionUtc) {
  if (!onlineText) return;
  // A time of zero or less hides the label, though its text is still set below.
  onlineText->GetObject()->SetActive(lastSessionUtc > 0);
  // A timestamp ahead of the clock would give negative seconds; it counts as just now.
  int64_t seconds = std::max(int64_t(TesselTime::SecondsSince(lastSessionUtc)), int64_t(0));
  // Takes the largest unit that fits, and the division drops the rest: 90,000 s is 1 day, 7,300 s
  // is 2 hours, 59 s stays 59 seconds.
  auto [key, unit] = seconds >= 86'400  ? std::pair(&onlineXdaysAgo, 86'400)
                     : seconds >= 3'600 ? std::pair(&onlineXhoursAgo, 3'600)
                     : seconds >= 60    ? std::pair(&onlineXminutesAgo, 60)
                                        : std::pair(&onlineXsecondsAgo, 1);
  onlineText->SetTextColor(offlineLabelColor);
  onlineText->SetTextValue(Format(key->Value(), LocalizationOrder::FixOrder(seconds / unit)));
}

}  // namespace game
