/*
 * Holds the widgets of a board row together with the entry they show. Rows are reused: Visualize
 * fills one for whichever player comes next, and ResetUI clears it, so nothing should count on a
 * row staying with the same player.
 */
#pragma once

#include "engine/base/Color.h"
#include "engine/base/Shared.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Image;
}

namespace game {

class FlagIsoImage;
class FormattedNumber;
class LocalizedText;

namespace tessel {
struct LeaderboardEntry;
}

// One player's row on a leaderboard.
class LeaderboardEntryVisualizer : public Component {
  DESCRIBED(LeaderboardEntryVisualizer, Component)

 public:
  FIELD(backgroundImage, Ref<Image>);
  FIELD(rankText, Ref<LocalizedText>);
  FIELD(medalImage, Ref<Image>);
  // Their number decides how many ranks get a medal.
  FIELD(medalColors, List<Color>);  // of the first ranks
  FIELD(avatarImage, Ref<Image>);
  FIELD(flagImage, Ref<FlagIsoImage>);
  FIELD(rewardImage, Ref<Image>);
  FIELD(playerName, Ref<LocalizedText>);
  FIELD(scoreText, Ref<LocalizedText>);
  FIELD(scoreIcon, Ref<Image>);
  FIELD(defaultColor, Color) = Color(1, 0.95f, 0.73f, 1);
  FIELD(altColor, Color) = Color(1, 0.95f, 0.73f, 1);  // of every other row
  FIELD(localPlayerColor, Color) = Color(1, 0.95f, 0.73f, 1);

  // Null while the row is reset; ShowRank and ShowDescription need it set.
  Shared<tessel::LeaderboardEntry> Entry;
  // The manager compares it with the address of each downloaded avatar, so it must change with the
  // player.
  Text CurrentAvatar;  // a picture's id, or an address

  void Visualize(const Shared<tessel::LeaderboardEntry>& entry, FormattedNumber& scoreFormat);
  void ResetUI();  // and hides it
  void SetAvatar(const Text& avatar);
  void SetCountry(const Text& isoCode);
  void SetReward(const Text& rewardId);

 private:
  void ShowRank();
  void ShowDescription();
};

}  // namespace game
