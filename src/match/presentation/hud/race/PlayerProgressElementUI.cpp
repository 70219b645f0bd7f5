/*
 * Fills one row of a race's standings with portrait, name, place and progress. Init binds the row
 * to a runner and shows it, Refresh then reads his place and progress from the shared
 * PlayerProgress list, and Clear unbinds and hides the row so that another runner can have it.
 */
#include "match/presentation/hud/race/PlayerProgressElementUI.h"

#include "engine/canvas/Image.h"
#include "foundation/core/Tools.h"
#include "match/presentation/hud/ShownName.h"
#include "match/rules/modes/race/PlayerProgress.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"
#include "ui/widgets/SpriteContainer.h"

namespace game {

REGISTER(PlayerProgressElementUI);

void PlayerProgressElementUI::OnCreate() {
  punghTween = Tweens::Punch(GetTransform(), PosePart::Scale, Vector3(0.1f), 0.4f, 1, 1);
}

void PlayerProgressElementUI::Init(PlayerData* player) {
  // A refused player changes nothing, so the row stays free.
  if (player->TeamID() != targetTeamId) return Log::Error("Wrong team id");
  TargetPlayer = player;
  playerImage->sprite = spriteContainer->GetSprite(player->HeroId());
  playerNameText->SetTextValue(ShownName(*player));
  for (const Ref<LocalizedText>& text : {playerNameText, progressText})
    text->SetTextColor(player->IsControlledLocally() ? localPlayerColor : playerColor);
  // Until the first Refresh the row's position among its siblings stands in for the runner's
  // place.
  ShowPlace(GetTransform()->SiblingIndex());
  SetProgress(0);
  GetObject()->SetActive(true);
}

void PlayerProgressElementUI::ShowPlace(int index) {
  positionText->SetTextValue(LocalizationOrder::FixOrder(index + 1));
}

void PlayerProgressElementUI::SetProgress(float progress) {
  constexpr float kLeastChange = 0.0101f;  // a hundredth is none, however it was rounded
  float value = Tools::Round(progressMultiplier * progress, roundToDecimals);
  // Skips rewriting an unchanged text: with multiplier 100 and no decimals, 0.126 and 0.128 both
  // give 13.
  if (std::abs(value - prevProgress) < kLeastChange) return;
  prevProgress = value;
  progressText->SetTextValue(LocalizationOrder::FixOrder(Format(progressTextFormat, value)));
}

void PlayerProgressElementUI::Refresh() {
  int index = PlayerProgress::IndexOf(TargetPlayer);
  if (index < 0) return Log::Error("Unable to find player progress entry");
  // A smaller index is a better place, so going from 2 to 1 plays the punch and falling back does
  // not.
  if (index < ProgressIndex && !punghTween.IsPlaying()) punghTween.Restart();
  ProgressIndex = index;
  ShowPlace(index);
  SetProgress((*PlayerProgress::List)[index].progress);
}

void PlayerProgressElementUI::Clear() {
  TargetPlayer = nullptr;
  playerImage->sprite = nullptr;
  playerNameText->SetTextValue("");
  progressText->SetTextValue("");
  // Without this a row cleared at 0 would skip the next Init's SetProgress(0) and keep an empty
  // text.
  prevProgress = kNoProgress;
  GetObject()->SetActive(false);
}

}  // namespace game
