/*
 * Drives the bars, texts and icons above a hero from the events of its NetworkPlayerEventTrigger.
 * SetUp waits for the hero and calls Init, which registers the listeners, builds the tweens and
 * then feeds the current values through the same handlers that later changes use. Each bar has a
 * main fill that jumps to the new value and a delayed one that OnEachFrame lets shrink after it.
 * ResetAll undoes Init and leaves trigger null, which handlers that can run late check for. The
 * top and detail slots are filled by other components.
 */
#include "match/presentation/hud/status/PlayerStatusUI.h"

#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "foundation/core/Tools.h"
#include "foundation/time/TaskMaster.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/Teams.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/hud/ShownName.h"
#include "match/presentation/hud/status/PlayerReviveIndicator.h"
#include "match/presentation/hud/status/PlayerStatusUIStamina.h"
#include "match/rules/SceneData.h"
#include "net/NetworkServer.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"
#include "ui/numbers/UINumericalText.h"

namespace game {

REGISTER(PlayerStatusUI);
REGISTER(PlayerStatusUI::Style);

namespace {

// Goes from transparent to white and back, so it ends invisible; 0.1 seconds each way makes a
// flash of 0.2. Without an image the tween is empty.
Tween Flash(const Ref<Image>& foreground, float seconds) {
  if (!foreground) return {};
  foreground->color = Color(1, 1, 1, 0);
  return Tweens::Value(foreground.Get(), &Image::color, &Image::color, Color::White(), seconds)
      .From(Color(1, 1, 1, 0))
      .Ease(Ease::Linear)
      .Loops(2, LoopType::Yoyo);
}

// Gains show at once, losses a moment later.
void TakeGains(const UiRect& main, UiRect& delayed) {
  // The right anchor is the filled share of the bar. With main at 0.8 and delayed at 0.5, delayed
  // jumps to 0.8; the other way round it stays, for FollowLosses to shrink.
  if (main.AnchorMax().x > delayed.AnchorMax().x) delayed.SetAnchorMax(main.AnchorMax());
}
void FollowLosses(const UiRect& main, UiRect& delayed, double since) {
  // Each new loss renews the wait of 0.6 seconds. After it the fill shrinks by 0.9 of the bar a
  // second, so a loss of 45% is gone in half a second.
  if (Clock::Now() - since > 0.6)
    delayed.SetAnchorMax(MoveTowards(delayed.AnchorMax(), main.AnchorMax(), 0.9f * Clock::RealDelta()));
}

void Show(const Ref<Image>& icon, const Ref<Sprite>& sprite, const char* missing) {
  if (!icon) return Log::Error(missing);
  icon->sprite = sprite;
  icon->GetObject()->SetActive(bool(sprite));
}

}  // namespace

// ---- Whose it is

void PlayerStatusUI::OnCreate() {
  // Heroes are shown outside of matches, too.
  if (net::NetworkServer::IsHeadless() || !SceneData::HasInstanceCheck()) return DestroyNow(GetObject());
  stamina = GetInChildren<PlayerStatusUIStamina>();
  reviveIndicator = Get<PlayerReviveIndicator>();
  // A trigger set in the content takes precedence over one found among the parents.
  if (!trigger) trigger = GetInParents<NetworkPlayerEventTrigger>();
}

void PlayerStatusUI::OnFirstFrame() {
  // A slot that was given its sprite before the first frame stays visible.
  for (const Ref<Image>& icon : {detailIcon, topImage})
    if (icon && !icon->sprite) icon->GetObject()->SetActive(false);
  if (trigger) Start(SetUp());
}

Routine PlayerStatusUI::SetUp() {
  co_await Until([this] { return trigger->Hero()->IsReady(); });
  // Can't be decided earlier, as it depends on the character's control, team and data. From here
  // on playerName may be null.
  if (playerName && !IsNameShown()) {
    Destroy(playerName->GetObject());
    playerName = nullptr;
  }
  if (Ref<Canvas> canvas = Get<Canvas>(); canvas && trigger->Target()->IsControlledLocally())
    ++canvas->order;  // in a heap his own bars lie on top
  Init(trigger.Get());
}

bool PlayerStatusUI::IsNameShown() {
  if (showNameWhen == ShowPlayerName::Always) return true;
  NetworkCharacter& character = *trigger->Target();
  if (character.IsControlledLocally() || showNameWhen == ShowPlayerName::Never) return false;
  if (showNameWhen == ShowPlayerName::Teammate) return character.TeamID() == Teams::LocalTeam();
  // What remains is NotLocal, and the local hero has already been ruled out above.
  if (showNameWhen != ShowPlayerName::GroupMember) return true;
  Ref<PlayerData> record = character.Data(),
                  local = NetworkPlayer::HasLocal() ? (*NetworkPlayer::Local)->Data() : nullptr;
  // Without the check for an empty ticket, two players who both have none would pass as one group.
  return record && local && !record->TicketID().IsEmpty() && record->TicketID() == local->TicketID();
}

void PlayerStatusUI::Init(NetworkPlayerEventTrigger* newTrigger) {
  // Comes first, so that a second Init doesn't leave listeners on the former trigger. It clears
  // the trigger field, but newTrigger is a separate pointer and keeps its value even when both
  // were the same.
  ResetAll();
  SuperCoolEffect::OnStop->Add(this, &PlayerStatusUI::OnSuperCoolStop);
  trigger = newTrigger;
  trigger->EnergyChangeListeners.Add(this);
  trigger->HealthChangeListeners.Add(this);
  trigger->HealthStateChangeListeners.Add(this);
  trigger->TeamChangeListeners.Add(this);

  NetworkCharacter& character = *trigger->Target();
  healthSlider->SetMin(0);
  healthSlider->SetMax(character.Hitpoints());
  healthForegroundTween = Flash(healthForeground, 0.1f);
  energyForegroundTween = Flash(energyForeground, 0.05f);
  // Loops without end; EndLowHealth has to stop it.
  auto pulse = [](const Tween& tween) { return tween.From(1).Ease(Ease::OutCirc).Loops(-1, LoopType::Yoyo); };
  lowHealthTweens = {pulse(Tweens::Value(
                         healthFillMain.Get(), [](Image& fill) { return fill.color.a; },
                         [](Image& fill, float alpha) { fill.color.a = alpha; }, 0, 0.25f)),
                     pulse(Tweens::Scale(hitpointsText->GetTransform(), Vector3(1.35f), 0.25f))};
  if (Ref<PlayerData> record = character.Data(); record && playerName) playerName->SetTextValue(ShownName(*record));
  if (levelText) levelText->SetTextValue(LocalizationOrder::FixOrder(character.Level() + 1));  // players count from 1
  // Starts empty, so that the first OnHealthChanded below raises it to the main fill at once and
  // no loss appears to trail. The height stays as laid out.
  healthFillDelayed->GetRect()->SetAnchorMax({0, healthFillDelayed->GetRect()->AnchorMax().y});
  if (energyFillDelayed) energyFillDelayed->SetAnchorMax({0, energyFillDelayed->AnchorMax().y});
  if (energySlider) {
    energySlider->SetMin(0);
    energySlider->SetMax(100);
  }
  if (reviveIndicator) reviveIndicator->OnHeroReady();
  // These calls need the slider ranges and tweens set above. The delta of 0 does no harm, since
  // losses are found by comparing with the slider's old value.
  OnHealthChanded(uint16_t(Tools::Round(character.Health())), 0);
  OnEnergyChanged(uint8_t(Tools::Round(character.Energy())), 0);
  OnHealthStateChanded(character.HealthState());
  OnTeamChanged(character.TeamID());
}

void PlayerStatusUI::ResetAll() {
  SuperCoolEffect::OnStop->Remove(this, &PlayerStatusUI::OnSuperCoolStop);
  if (trigger) {
    trigger->EnergyChangeListeners.Remove(this);
    trigger->HealthChangeListeners.Remove(this);
    trigger->HealthStateChangeListeners.Remove(this);
    trigger->TeamChangeListeners.Remove(this);
  }
  trigger = nullptr;
  healthForegroundTween.Kill();
  energyForegroundTween.Kill();
  // Before the kill, while the tweens can still bring the fill and the text back to their normal
  // look.
  EndLowHealth();
  for (const Tween& tween : lowHealthTweens) tween.Kill();
  lowHealthTweens.clear();
}

void PlayerStatusUI::OnTeamChanged(uint8_t teamId) {
  // Control is asked first, because the local hero is also on the local team and would get the
  // teammate's colours.
  const Style& style = trigger && trigger->Target()->IsControlledLocally() ? local
                       : teamId == Teams::LocalTeam()                      ? teammate
                                                                           : enemy;
  healthFillMain->color = style.fill;
  // A style without a sprite keeps the one already there.
  if (style.fillSprite) healthFillMain->sprite = style.fillSprite;
  if (levelBg && style.lvlBg) levelBg->sprite = style.lvlBg;
  healthFillDelayed->color = style.fillDelayed;
  if (playerName) playerName->SetTextColor(style.name);
}

void PlayerStatusUI::OnDestroying() {
  if (reviveIndicator) reviveIndicator->Destroy();
}

// ---- How it fares

void PlayerStatusUI::OnHealthChanded(uint16_t health, int) {
  if (!trigger || !trigger->Hero()) return;
  NetworkCharacter& character = *trigger->Target();
  healthSlider->SetMax(character.Hitpoints());
  // The slider still holds the previous health here, so this has to precede SetValue. Gains cause
  // no flash and no wait.
  if (healthSlider->Value() > health) {
    healthForegroundTween.Restart();
    lastDamageTimestamp = Clock::Now();
  }
  healthSlider->SetValue(health);
  // Zero health still reads as 1.
  hitpointsText->SetValue(std::max<float>(health, 1));
  // After SetValue, because it compares with the main fill's new width.
  TakeGains(*healthFillMain->GetRect(), *healthFillDelayed->GetRect());
  if (!character.IsControlledLocally() || character.IsAI()) return;
  // The percentage is a fraction: at 0.25 and 1000 hitpoints the pulse runs from 249 down, not at
  // 250. A knocked out hero doesn't pulse.
  bool isLow = character.HealthState() == HealthState::Healthy && health < lowHealthPercentage * character.Hitpoints();
  if (!isLow) return EndLowHealth();
  // A pulse that is already running is left alone, or every further hit would make it jump back to
  // its start.
  for (const Tween& tween : lowHealthTweens)
    if (!tween.IsPlaying()) tween.Restart();
}

void PlayerStatusUI::EndLowHealth() {
  for (const Tween& tween : lowHealthTweens)
    if (tween.IsPlaying()) {
      // Rewinding returns the alpha and the scale to 1, where both tweens begin; just stopping
      // could leave the fill half faded.
      tween.Complete();
      tween.Rewind();
    }
}

void PlayerStatusUI::OnEnergyChanged(uint8_t energy, int delta) {
  if (!energySlider) return;
  if (SuperCoolEffect::IsPlayingNow()) {  // with what the hero has by then
    // Reads the energy when it runs, so several postponed calls agree on the latest value. If an
    // effect is playing then, it waits again. ResetAll may have cleared the trigger meanwhile.
    Callback<> later{this, [this, delta] {
                       if (trigger) OnEnergyChanged(uint8_t(Tools::Round(trigger->Target()->Energy())), delta);
                     }};
    TaskMaster::AddDelayed(later, 1.7);
    return;
  }
  energyForegroundTween.Restart();
  // Like health, compared before the slider takes the new value. The flash above, though, comes
  // with gains as well.
  if (energySlider->Value() > energy) lastEnergyConsumptionTimestamp = Clock::Now();
  energySlider->SetValue(energy);
  if (energyFillDelayed) TakeGains(*energyFillMain, *energyFillDelayed);
}

void PlayerStatusUI::OnHealthStateChanded(HealthState state) {
  if (state != HealthState::Healthy) EndLowHealth();
  // Only the alpha changes; the objects stay active and keep being updated.
  if (healthyCanvasGroup) healthyCanvasGroup->alpha = state == HealthState::Healthy ? 1 : 0;
  if (reviveIndicator) reviveIndicator->OnHealthStateChanded(state);
}

// Applies the current state again when the effect ends.
void PlayerStatusUI::OnSuperCoolStop() {
  if (trigger) OnHealthStateChanded(trigger->Target()->HealthState());
}

void PlayerStatusUI::OnEachFrame() {
  FollowLosses(*healthFillMain->GetRect(), *healthFillDelayed->GetRect(), lastDamageTimestamp);
  if (energyFillDelayed) FollowLosses(*energyFillMain, *energyFillDelayed, lastEnergyConsumptionTimestamp);
}

// ---- What others add

void PlayerStatusUI::HideName(bool isHidden) {
  if (playerName) playerName->GetObject()->SetActive(!isHidden);
}

// False as well when SetUp has removed the name, so that counts as not hidden.
bool PlayerStatusUI::IsNameHidden() const { return playerName && !playerName->GetObject()->IsActive(); }

void PlayerStatusUI::SetTopText(const Text& text) {
  topText->SetTextValue(text);
  topText->GetObject()->SetActive(!text.IsAbsent());
}

void PlayerStatusUI::SetTopImage(const Ref<Sprite>& sprite) { Show(topImage, sprite, "Top Image is not defined"); }

void PlayerStatusUI::RemoveTopImage(const Ref<Sprite>& sprite) {
  // The tint is reset even if another sprite stays, so that no colour carries over to the next
  // icon.
  if (topImage) topImage->color = Color::White();
  // A missing image goes on to SetTopImage too, which logs it.
  if (!topImage || topImage->sprite == sprite) SetTopImage(nullptr);
}

void PlayerStatusUI::SetDetailIcon(const Ref<Sprite>& sprite) {
  Show(detailIcon, sprite, "Detail icon is not defined");
}

void PlayerStatusUI::RemvoeDetailIcon(const Ref<Sprite>& sprite) {
  // Whoever set an earlier icon can't clear one that has replaced it.
  if (!detailIcon || detailIcon->sprite == sprite) SetDetailIcon(nullptr);
}

}  // namespace game
