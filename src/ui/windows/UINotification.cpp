/*
 * Shows a short message for a limited time, then hides it and plays the next one in the queue. The
 * setters switch on the labels and images they fill and return the notification, so that calls can
 * be chained up to Show. Clear switches these parts off again, by default after each hiding.
 */
#include "ui/windows/UINotification.h"

#include "engine/canvas/Image.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"

namespace game {

REGISTER(UINotification);

void UINotification::OnCreate() {
  if (m_ShownCount == 0) hideTimestamp = Clock::Now() + defaultDuraton;  // else its first show has just woken it
  m_Element->onHideKadraEvents.Add(this, &UINotification::OnHidden);
}

void UINotification::OnEachFrame() {
  // Only a visible notification runs out, so the queue moves on only when one that was shown ends.
  if (unlimitedDuration || !m_Element->IsVisible() || Clock::Now() < hideTimestamp) return;
  m_Element->Hide();
  if (scheduled.empty()) return;
  OnHidden();  // the next one doesn't wait for the end of its animation
  ScheduledNotification next = scheduled.front();
  scheduled.pop_front();
  next.Play(*this);
}

void UINotification::OnHidden() {
  auto listeners = callback.Snapshot();
  // Emptied before the listeners run, so that one of them hiding the notification again doesn't
  // call them twice.
  callback.Clear();
  listeners();
  if (!dontClearOnHide) Clear();
}

UINotification& UINotification::Show(float duration) {
  ++m_ShownCount;
  // A duration of zero or less means the default one.
  hideTimestamp = Clock::Now() + (duration > 0 ? duration : defaultDuraton);
  m_Element->Show();
  return *this;
}

UINotification& UINotification::Hide() {
  m_Element->Hide();
  return *this;
}

UINotification& UINotification::SetLabelText(const Text& text, int index) {
  labels[index]->SetTextValue(text);
  labels[index]->GetObject()->SetActive(true);
  return *this;
}

UINotification& UINotification::SetLabelKey(const LocalizedKey& key, int index) {
  labels[index]->SetKey(key);
  labels[index]->GetObject()->SetActive(true);
  return *this;
}

UINotification& UINotification::SetImage(const Ref<Sprite>& sprite, int index) {
  images[index]->sprite = sprite;
  images[index]->GetObject()->SetActive(true);
  return *this;
}

// Kept until the next hiding or Clear, so it has to be set after a Clear.
UINotification& UINotification::SetCallback(const Callback<>& action) {
  callback.Add(action);
  return *this;
}

void UINotification::Clear() {
  callback.Clear();
  auto reset = [](Component& part) {
    part.GetObject()->SetActive(false);
    part.GetTransform()->SetLocalScale(Vector3(1));
  };
  for (const Ref<LocalizedText>& label : labels) {
    label->SetTextValue("");
    reset(*label);
  }
  for (const Ref<Image>& image : images) {
    image->sprite = nullptr;
    reset(*image);
  }
}

// Shows nothing yet: the caller fills in the entry it gets, which is valid only until its turn
// comes.
UINotification::ScheduledNotification& UINotification::Schedule() { return scheduled.emplace_back(); }

void UINotification::ScheduledNotification::Play(UINotification& target) const {
  // Clearing comes first, or it would wipe the new label and leave parts of the former message
  // standing.
  target.Clear();
  target.SetLabelText(labelText, 0).Show(duration);
}

}  // namespace game
