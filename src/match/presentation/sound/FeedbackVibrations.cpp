/*
 * Turns match events into haptic presets for the player on this device. The damage event is
 * already the local player's own, while score changes and defeats come for others too and are
 * filtered by IsControlledLocally.
 */
#include "match/presentation/sound/FeedbackVibrations.h"

#include "match/players/ModeEventsBase.h"
#include "match/players/PlayerData.h"
#include "match/rules/ModeManagerBase.h"
#include "ui/widgets/UIVibration.h"

namespace game {

REGISTER(FeedbackVibrations);

void FeedbackVibrations::OnFirstFrame() {
  ModeEventsBase::OnLocalPlayerTookDamage->Add(this, &FeedbackVibrations::OnLocalPlayerTookDamage);
  ModeEventsBase::OnPlayerScoreChange->Add(this, &FeedbackVibrations::OnPlayerScoreChange);
  ModeEventsBase::OnPlayerKnockedOut->Add(this, &FeedbackVibrations::OnPlayerDefeated);
  ModeEventsBase::OnPlayerKilled->Add(this, &FeedbackVibrations::OnPlayerDefeated);
}

void FeedbackVibrations::OnLocalPlayerTookDamage(const Hit& hit) {
  bool isHeavy =
      IsFlagSet(hit.flags, DamageFlags::Critical | DamageFlags::PowerPunch) || hit.type == DamageType::ThrownObject;
  UIVibration::Vibrate(isHeavy ? HapticPreset::HeavyImpact : HapticPreset::MediumImpact);
}

void FeedbackVibrations::OnPlayerScoreChange(PlayerData* player, float score, float oldScore) {
  // Only gains above 0.99 count: from 3 to 4 is felt, from 3 to 3.5 is not, and neither is a loss.
  if (!ModeManagerBase::HasInstance() || score - oldScore <= 0.99f || !player->IsControlledLocally()) return;
  GameplayMode mode = ModeManagerBase::Inst()->GameplayMode();
  if (mode != GameplayMode::Race && mode != GameplayMode::Brawl) UIVibration::Vibrate(HapticPreset::Success);
}

void FeedbackVibrations::OnPlayerDefeated(const Hit& hit) {
  // Knock-outs and kills both arrive here. Either side may be none, so each is tested before it is
  // asked.
  if (hit.attacker && hit.attacker->IsControlledLocally())
    UIVibration::Vibrate(HapticPreset::Success);
  else if (hit.victim && hit.victim->IsControlledLocally())
    UIVibration::Vibrate(HapticPreset::Failure);
}

}  // namespace game
