/*
 * Fills a hero's labels from two sources: level and trophies from the player's own hero, damage,
 * hitpoints, speed and superpower from the content's custom data. OnUpdated is raised last, when
 * the labels are already written.
 */
#include "menu/heroes/views/HeroVisualizer.h"

#include "ui/localization/LocalizationOrder.h"
#include "ui/numbers/GroupedNumber.h"

namespace game {

REGISTER(HeroVisualizer);

namespace {

void Write(const Ref<LocalizedText>& label, int number) {
  if (label) label->SetTextValue(LocalizationOrder::FixOrder(GroupedNumber(float(number))));
}

}  // namespace

void HeroVisualizer::Visualize(const Shared<InventoryHero>& hero) {
  ItemVisualizerBase::Visualize(hero);
  const HeroCustomData& data = *hero->Properties()->customData;
  // A negative lvl is raised to 0 to keep the stat index from going below the list; the label adds
  // one, so lvl 2 is shown as 3.
  int level = std::max(hero->lvl, 0);
  if (levelText) levelText->SetTextValue(hero->IsUnlocked() ? LocalizationOrder::FixOrder(level + 1) : "-");
  Write(trophyText, hero->trophy);
  Write(damageText, data.stats.damage[level]);
  Write(hitpointsText, data.stats.hitpoints[level]);
  if (speedText) speedText->SetKey(Text(EnumText(data.stats.speed)));
  if (superNameText && data.superpower.IsEmpty()) superNameText->SetTextValue("");
  if (superNameText && !data.superpower.IsEmpty()) superNameText->SetKey(data.superpower.First().localizedName);
  OnUpdated.RaiseGuarded(hero);
}

}  // namespace game
