#pragma once

#include "engine/canvas/Canvas.h"
#include "foundation/core/MonoSingleton.h"
#include "ui/core/UIAutonomeElement.h"
#include "ui/core/UIExtendedSlider.h"
#include "ui/localization/LocalizedText.h"

namespace game {

// Covers the screen while scenes change, with one of several pictures. The scene that has loaded hides it.
class UILoadingWindow : public MonoDontDestroySingleton<UILoadingWindow> {
  DESCRIBED(UILoadingWindow, MonoDontDestroySingleton<UILoadingWindow>)

 public:
  FIELD(tipsText, Ref<LocalizedText>);
  FIELD(playerIdText, Ref<LocalizedText>);
  FIELD(progressSlider, Ref<UIExtendedSlider>);
  FIELD(uiElements, List<Ref<UIAutonomeElement>>);
  Event<> OnVisable, OnInvisible;

  bool IsVisible() const { return m_IsVisible; }
  const Ref<UIAutonomeElement>& Element() const { return m_Element; }  // the present picture

  void Show();
  void Show(const Callback<>& callback);  // once it covers everything
  void Hide();
  void SetProgress(float progress, bool tween);
  void ResetProgress();
  void ShowTip(const LocalizedKey& tip);
  void HideTips();
  void SetPlayerIDLabel(const Text& text);  // absent: none

 protected:
  void OnAwake() override;

 private:
  void PickUIElement();
  static Routine DelayedCallback(Callback<> callback);

  FIELD(canvas, Ref<Canvas>);
  bool m_IsVisible = false;
  Ref<UIAutonomeElement> m_Element;
};

}  // namespace game
