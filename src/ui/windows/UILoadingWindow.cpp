/*
 * Shows and hides the loading screen with one picture at a time, drawn at random from a list. Show
 * enables the canvas, picks a picture and starts the progress at zero; Hide undoes this and clears
 * the tip. The flag m_IsVisible also tells Attention that the player is busy.
 */
#include "ui/windows/UILoadingWindow.h"

#include "engine/world/Random.h"
#include "ui/localization/LocalizedScene.h"
#include "ui/windows/Attention.h"

namespace game {

REGISTER(UILoadingWindow);

void UILoadingWindow::OnAwake() {
  Attention::Enter(this, Attention::Loading, [this] { return m_IsVisible; });
  LocalizedMultiScene::Inst()->Register(tipsText.Get());
  LocalizedMultiScene::Inst()->Register(playerIdText.Get());
  PickUIElement();
}

void UILoadingWindow::Show() {
  canvas->SetEnabled(true);
  m_IsVisible = true;
  PickUIElement();
  m_Element->Show();
  ResetProgress();
  OnVisable.RaiseGuarded();
}

void UILoadingWindow::Show(const Callback<>& callback) {
  Show();
  if (callback) Start(DelayedCallback(callback));
}

// The callback is taken by value, because the routine outlives the call that started it and a
// reference could dangle after the wait.
Routine UILoadingWindow::DelayedCallback(Callback<> callback) {
  co_await Seconds(0.2);
  callback();
}

void UILoadingWindow::Hide() {
  // Without a picture there is nothing to hide, so a second call raises no event.
  if (!m_Element) return;
  canvas->SetEnabled(false);
  m_IsVisible = false;
  std::exchange(m_Element, {})->Hide();
  OnInvisible.RaiseGuarded();
  ResetProgress();
  HideTips();
}

// Only hides the others; whoever calls it shows the chosen one.
void UILoadingWindow::PickUIElement() {
  m_Element = uiElements[Random::Int(0, uiElements.Count())];
  for (const Ref<UIAutonomeElement>& element : uiElements)
    if (element != m_Element) element->Hide();
}

void UILoadingWindow::SetProgress(float progress, bool tween) {
  if (progressSlider) tween ? progressSlider->Tween(progress) : progressSlider->SetValue(progress);
  // Progress below 0.99 brings a picture back if none is visible, whereas the last stretch leaves
  // things as they are.
  if (progress >= 0.99f || (m_Element && m_Element->IsVisible())) return;
  PickUIElement();
  m_Element->Show();
}

void UILoadingWindow::ResetProgress() {
  if (progressSlider) progressSlider->SetValue(0);
}

void UILoadingWindow::ShowTip(const LocalizedKey& tip) {
  tipsText->GetObject()->SetActive(true);
  tipsText->SetKey(tip);
}

void UILoadingWindow::HideTips() {
  tipsText->SetKey({});
  tipsText->GetObject()->SetActive(false);
}

void UILoadingWindow::SetPlayerIDLabel(const Text& text) {
  playerIdText->SetTextValue(text);
  playerIdText->GetObject()->SetActive(!text.IsAbsent());
}

}  // namespace game
