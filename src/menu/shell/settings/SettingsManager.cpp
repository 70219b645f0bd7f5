/*
 * Connects the settings screen to sound, vibration, privacy consent and the account. OnInitialize
 * subscribes to events and fills the labels; OnSceneStart then reads the stored values into the
 * switches and attaches their handlers. From there each switch writes its own setting directly,
 * and the buttons open pop-ups. The labels are rewritten when the words change and when the
 * backend has authenticated, as the player's id may have changed by then.
 */
#include "menu/shell/settings/SettingsManager.h"

#include "engine/world/Device.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"
#include "telemetry/consent/PrivacyConsent.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIToggle.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationEvents.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"
#include "ui/settings/SoundSettings.h"
#include "ui/widgets/UIVibration.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(SettingsManager);

namespace {

// A switch writes 0 or -80, and loading counts whatever lies above -70 as on. The gap between the
// two keeps a value near silence from passing for audible.
constexpr float kSilent = -80, kAudible = -70;  // dB

// With nothing stored the default of 0 applies, so sound starts switched on.
bool LoadIsAudible(const Text& volume) { return GameTools::SoundSettings::Inst().LoadFromDisk(volume, 0) > kAudible; }

}  // namespace

void SettingsManager::OnInitialize() {
  GameEvents::OnBackendAuthenticated->Add(this, &SettingsManager::OnBackendAuthenticated);
  LocalizationEvents::OnWordsChanged->Add(this, &SettingsManager::ShowLabels);
  logOutButton->onClickKadraEvent.Add(this, &SettingsManager::SignOutClicked);
  ShowLabels();
}

void SettingsManager::OnSceneStart() {
  SetUpToggle(musicToggle, LoadIsAudible(musicVolumeExposed), &SettingsManager::OnMusicToggleChanged);
  SetUpToggle(sfxToggle, LoadIsAudible(sfxVolumeExposed), &SettingsManager::OnSfxToggleChanged);
  SetUpToggle(vibrationToggle, UIVibration::IsEnabled(), &SettingsManager::OnVibrationToggleChanged);
  if (privacyPolicyButton) privacyPolicyButton->onClickKadraEvent.Add(this, &SettingsManager::ShowPrivacyPolicy);
  OnBackendAuthenticated();  // that is mostly over when the menu comes
}

void SettingsManager::OnSceneDestroy() {
  GameEvents::OnBackendAuthenticated->Remove(this, &SettingsManager::OnBackendAuthenticated);
}

void SettingsManager::ShowLabels() {
  // The id goes through FixOrder by itself, before it is put into the translated words.
  playerIdLabel->SetTextValue(
      Format(Localization::Translate("Player ID : {0}"), LocalizationOrder::FixOrder(LocalPlayerInfo::PlayerID())));
  versionLabel->SetTextValue(LocalizationOrder::FixOrder("v" + Device::Facts->version));
}

void SettingsManager::OnBackendAuthenticated() {
  ShowLabels();
  if (!gdprButton) return;
  Ref<PrivacyConsent> consent = PrivacyConsent::Inst();
  // Hidden when there is no consent object or the country is not under GDPR.
  gdprButton->GetObject()->SetActive(consent && consent->IsCountryInGDPR());
  if (!consent) return;
  // This method runs at scene start and again at each authentication. Without clearing, every run
  // would add one more ShowGDPR to the same click. Other listeners on this button are dropped as
  // well.
  gdprButton->onClickKadraEvent.Clear();
  gdprButton->onClickKadraEvent.Add(consent.Get(), &PrivacyConsent::ShowGDPR);
}

// ---- Switches

void SettingsManager::SetUpToggle(const Ref<UIToggle>& toggle, bool isOn,
                                  void (SettingsManager::*onChanged)(ToggleState)) {
  if (!toggle) return;
  // Set before the handlers are added, so that showing the stored state neither writes it back nor
  // plays the sound.
  toggle->SetState(isOn);
  toggle->onStateChanged.Add(this, onChanged);
  // Added second, after the handler that applies the change.
  toggle->onStateChanged.Add(this, [this](ToggleState) { toggleSound.Invoke(); });
}

void SettingsManager::SwitchVolume(const Text& volume, ToggleState state) {
  // Off is a very low volume, not a stop: what plays goes on unheard.
  GameTools::SoundSettings::Inst().SetFloat(volume, state == ToggleState::On ? 0 : kSilent, true);
}

void SettingsManager::OnVibrationToggleChanged(ToggleState state) {
  UIVibration::SetIsEnabled(state == ToggleState::On);
}

// ---- Buttons

void SettingsManager::SignOutClicked() {
  // Only Yes leads on to ForgetAndReloadScene; Cancel has an empty callback.
  UIPopup::Main()
      ->Clear()
      .AddText(LoKeys::AreYouSure)
      .AddButton(LoKeys::Cancel, {}, ButtonStyle::Red)
      .AddButton(LoKeys::Yes, {TesselManager::Inst()->Auth.get(), &TesselAuth::ForgetAndReloadScene},
                 ButtonStyle::Yellow)
      .AddCloseButtons()
      .Open();
}

void SettingsManager::ShowPrivacyPolicy() {
  // The language's own text comes first, the one set in the field otherwise. The tag in front
  // aligns it to the side from which the language is read.
  Ref<TextAsset> translated = Localization::TextIn("Localization/Privacy");
  UIPopup::Main()
      ->Clear()
      .AddTextValue(Format(LocalizationOrder::IsRightToLeft() ? "<align=right>{0}" : "<align=left>{0}",
                           (translated ? translated : privacyPolicyText)->text))
      .AddButton(LoKeys::Ok)
      .AddCloseButtons()
      .Open();
}

}  // namespace game
