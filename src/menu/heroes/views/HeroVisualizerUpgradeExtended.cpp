/*
 * Adds to the extended view what the next level gains in damage and hitpoints, and prepares the
 * video description of the first superpower. The base runs first, then the gains are written, then
 * Explain fills the trigger.
 */
#include "menu/heroes/views/HeroVisualizerUpgradeExtended.h"

#include "engine/world/Object.h"
#include "menu/heroes/views/SuperpowerFilm.h"
#include "menu/shared/popups/VideoDescriptionTrigger.h"
#include "ui/localization/LocalizationOrder.h"

namespace game {

REGISTER(HeroVisualizerUpgradeExtended);

namespace {

void WriteGain(const Ref<LocalizedText>& label, const InventoryHero& hero, const List<int>& byLevel) {
  if (!label) return;
  label->GetObject()->SetActive(hero.IsUpgradeable());
  if (!hero.IsUpgradeable()) return;
  // With 100 at this level and 115 at the next, the label reads +15. The check above keeps lvl + 1
  // from being read when there is no next level.
  label->SetTextValue(LocalizationOrder::FixOrder(Format("+{0}", byLevel[hero.lvl + 1] - byLevel[hero.lvl])));
}

}  // namespace

void HeroVisualizerUpgradeExtended::Visualize(const Shared<InventoryHero>& hero) {
  HeroVisualizerExtended::Visualize(hero);
  const HeroCustomData& data = *hero->Properties()->customData;
  WriteGain(damageUpgradeValue, *hero, data.stats.damage);
  WriteGain(hitpointsUpgradeValue, *hero, data.stats.hitpoints);
  if (videoDescriptionTrigger && !data.superpower.IsEmpty()) Explain(data.superpower.First());
}

void HeroVisualizerUpgradeExtended::Explain(const ProgressiveSuperpower& power) {
  VideoDescriptionTrigger& trigger = *videoDescriptionTrigger;
  // The clip is swapped only when the path differs, so showing the same hero again keeps the
  // current one. The exchange puts the new clip in place and returns the old, which is then
  // unloaded.
  if (VideoClipResource film = SuperpowerFilm(power); film.resourcePath != trigger.videoResource.resourcePath)
    std::exchange(trigger.videoResource, film).Unload();
  trigger.still = spriteContainer->GetSprite(ItemId());
  trigger.title = {};
  trigger.description = power.localizedDescription;
}

}  // namespace game
