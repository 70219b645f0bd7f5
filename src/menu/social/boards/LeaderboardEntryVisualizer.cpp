/*
 * Fills a board row from an entry and empties it again. Visualize stores the entry first, because
 * ShowRank and ShowDescription read it from there, then sets score, icon and background. Pictures
 * come from the manager's sprites, the client's cache or a download; in the last case
 * CurrentAvatar lets the manager match the late picture to this row.
 */
#include "menu/social/boards/LeaderboardEntryVisualizer.h"

#include "backend/client/modules/Leaderboards.h"
#include "menu/shared/widgets/FlagIsoImage.h"
#include "menu/social/boards/LeaderboardClient.h"
#include "menu/social/boards/LeaderboardManager.h"
#include "menu/social/boards/LeaderboardVisualizer.h"
#include "models/GD.h"
#include "online/LocalPlayerInfo.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"
#include "ui/localization/PlayerName.h"
#include "ui/widgets/SpriteContainer.h"

namespace game {

REGISTER(LeaderboardEntryVisualizer);

namespace {

constexpr int kCountryLetters = 2;

void ShowSprite(Image& image, const Ref<Sprite>& sprite) {
  image.sprite = sprite;
  image.SetEnabled(bool(sprite));
}

}  // namespace

void LeaderboardEntryVisualizer::Visualize(const Shared<tessel::LeaderboardEntry>& entry,
                                           FormattedNumber& scoreFormat) {
  if (!entry) return ResetUI();
  Entry = entry;
  GetObject()->SetActive(true);
  ShowRank();
  ShowDescription();
  SetReward({});
  scoreText->SetTextValue(entry->score ? LocalizationOrder::FixOrder(scoreFormat.PeekResult(*entry->score)) : "---");
  if (Ref<LeaderboardVisualizer> view = LeaderboardManager::Inst().Current) ShowSprite(*scoreIcon, view->scoreIcon);
  // The player's own colour goes before the stripes, which follow the place among the siblings: 0
  // default, 1 alt, 2 default. A row must therefore be put in its place before it is visualized.
  backgroundImage->color = entry->entityId == LocalPlayerInfo::PlayerID() ? localPlayerColor
                           : GetTransform()->SiblingIndex() % 2 == 1      ? altColor
                                                                          : defaultColor;
}

void LeaderboardEntryVisualizer::ResetUI() {
  Entry = {};
  // Forgotten so that a picture which arrives later isn't put into a row no longer in use.
  CurrentAvatar = {};
  GetObject()->SetActive(false);
}

void LeaderboardEntryVisualizer::ShowRank() {
  std::optional<int> rank = Entry->rank;
  // Ranks count from 0, so rank 0 reads as 1. The wider type keeps the largest int from
  // overflowing.
  rankText->SetTextValue(rank ? LocalizationOrder::FixOrder(int64_t(*rank) + 1) : "-");
  // With three colours, ranks 0 to 2 get a medal and rank 3 none; a negative rank must not become
  // an index.
  bool hasMedal = rank && *rank >= 0 && *rank < medalColors.Count();
  medalImage->GetObject()->SetActive(hasMedal);
  if (hasMedal) medalImage->color = medalColors[*rank];
}

// A field that can't be read is missing, with those after it.
void LeaderboardEntryVisualizer::ShowDescription() {
  auto read = [this](const Text& field) {
    const Bytes* value = Entry->desctiption.Find(field);
    return value ? tessel::Leaderboards::DecodeString(*value) : Text();
  };
  Text name, avatar, country;
  Guard("a player's description", [&] {
    name = read(GD::Leaderboards::DESCR_NAME);
    avatar = read(GD::Leaderboards::DESCR_AVATAR);
    country = read(GD::Leaderboards::DESCR_COUNTRY_CODE);
  });
  SetAvatar(avatar);
  SetCountry(country);
  playerName->SetTextValue(PlayerName::Shown(name));
}

void LeaderboardEntryVisualizer::SetAvatar(const Text& avatar) {
  // Noted even when the picture is at hand, so that a download for the row's former player no
  // longer matches. Until its own arrives, the row shows defaultAvatar.
  CurrentAvatar = avatar;
  LeaderboardManager& manager = LeaderboardManager::Inst();
  LeaderboardClient& client = *LeaderboardClient::Inst();
  Ref<Sprite> sprite;
  if (!avatar.StartsWith("http"))
    sprite = manager.sprites->FallbackGetSprite(avatar);
  else if (const Ref<Sprite>* cached = client.CachedAvatars.Find(avatar))
    sprite = *cached;
  else
    client.DownloadAvatar(avatar);
  avatarImage->sprite = sprite ? sprite : manager.defaultAvatar;
}

void LeaderboardEntryVisualizer::SetCountry(const Text& isoCode) {
  flagImage->SetFlag(isoCode.Size() == kCountryLetters ? isoCode : Text());
}

void LeaderboardEntryVisualizer::SetReward(const Text& rewardId) {
  ShowSprite(*rewardImage, LeaderboardManager::Inst().sprites->FallbackGetSprite(rewardId));
}

}  // namespace game
