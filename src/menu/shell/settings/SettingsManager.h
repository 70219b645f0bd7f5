/*
 * Declares the module behind the settings screen. Its fields are the labels, switches and buttons
 * that the scene supplies, and its handlers are attached to them in code. Music and effects share
 * one path: each handler passes its volume's name to SwitchVolume.
 */
#pragma once

#include "engine/world/Asset.h"
#include "foundation/core/ModuleBase.h"
#include "foundation/scene/SceneCallbacks.h"
#include "ui/sound/SoundClipAction.h"

namespace game {

class LocalizedText;
class MenuManager;
class UIButton;
class UIToggle;
// Declared without its values, which is enough for the signatures here; code that names On or Off
// needs the full definition.
enum class ToggleState;

// The settings: sound, vibration, privacy and signing out.
class SettingsManager : public MonoModuleBase<MenuManager>, public ISceneStartListener, public ISceneDestroyListener {
  DESCRIBED(SettingsManager, Component)

 public:
  FIELD(playerIdLabel, Ref<LocalizedText>);
  FIELD(versionLabel, Ref<LocalizedText>);
  FIELD(logOutButton, Ref<UIButton>);
  // This name and the next serve both to load the stored volume and to set it, so a changed name
  // would no longer find the value stored under the old one.
  FIELD(sfxVolumeExposed, Text) = "SFX Volume";
  FIELD(musicVolumeExposed, Text) = "Music Volume";
  FIELD(privacyPolicyText, Ref<TextAsset>);  // unless Localization/Privacy has one for the language
  FIELD(toggleSound, SoundClipAction);

  // These may be missing.
  FIELD(musicToggle, Ref<UIToggle>);
  FIELD(sfxToggle, Ref<UIToggle>);
  FIELD(vibrationToggle, Ref<UIToggle>);
  FIELD(privacyPolicyButton, Ref<UIButton>);
  FIELD(gdprButton, Ref<UIButton>);

  void OnBackendAuthenticated();
  void OnMusicToggleChanged(ToggleState state) { SwitchVolume(musicVolumeExposed, state); }
  void OnSfxToggleChanged(ToggleState state) { SwitchVolume(sfxVolumeExposed, state); }
  void OnVibrationToggleChanged(ToggleState state);
  void SignOutClicked();
  void ShowPrivacyPolicy();

  void OnSceneStart() override;
  void OnSceneDestroy() override;

 protected:
  void OnInitialize() override;

 private:
  void ShowLabels();
  // Does nothing for a missing switch, so callers needn't check.
  void SetUpToggle(const Ref<UIToggle>& toggle, bool isOn, void (SettingsManager::*onChanged)(ToggleState));
  void SwitchVolume(const Text& volume, ToggleState state);
};

}  // namespace game
