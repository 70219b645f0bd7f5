/*
 * Shows one reward tier as the picture of its first drop and the share of players it covers.
 * Visualize keeps the share in m_Share, so that OnEnabled can write the text again without the
 * tier.
 */
#include "menu/social/boards/LeaderboardRewardVisualizer.h"

#include "engine/canvas/Image.h"
#include "engine/world/Object.h"
#include "foundation/core/Tools.h"
#include "menu/social/boards/LeaderboardManager.h"
#include "menu/social/boards/LeaderboardUtility.h"
#include "ui/localization/LocalizedText.h"
#include "ui/widgets/SpriteContainer.h"

namespace game {

REGISTER(LeaderboardRewardVisualizer);

Text LeaderboardRewardVisualizer::PictureOf(const LeaderboardSettings::LeaderboardReward& tier) {
  return tier.rewards.IsEmpty() || tier.rewards.First().drops.IsEmpty() ? Text()
                                                                        : tier.rewards.First().drops.First().id;
}

void LeaderboardRewardVisualizer::Visualize(const LeaderboardSettings::LeaderboardReward* tier) {
  GetObject()->SetActive(tier != nullptr);
  if (!tier) return;
  image->sprite = LeaderboardManager::Inst().sprites->FallbackGetSprite(PictureOf(*tier));
  // Without a sprite the image is switched off, while the share still shows.
  image->SetEnabled(bool(image->sprite));
  m_Share = tier->topPercentage;
  ShowShare();
}

void LeaderboardRewardVisualizer::ShowShare() {
  // The test below sees rounded values: 0.004 to 1 gives "1" alone, while 1 to 5 gives "1-5".
  float from = Tools::Round(m_Share.min, 2), to = Tools::Round(m_Share.max, 2);
  text->SetTextValue(LeaderboardUtility::Percent(from <= 0 ? Format("{0}", to) : Format("{0}-{1}", from, to)));
}

}  // namespace game
