#pragma once

#include <deque>

#include "ui/core/UIElementBase.h"
#include "ui/localization/LocalizedText.h"

namespace engine {
class Image;
class Sprite;
}  // namespace engine

namespace game {

// A notice that hides by itself.
//   toast->SetLabelText(name, 0).SetImage(crown, 0).Show();
//   toast->Schedule().SetLabelText("Sudden death").SetDuration(3);     // once that has had its time
class UINotification : public Component {
  DESCRIBED(UINotification, Component)

 public:
  struct ScheduledNotification {
    Text labelText;
    float duration = 2;

    ScheduledNotification& SetLabelText(const Text& text) { return labelText = text, *this; }
    ScheduledNotification& SetDuration(float seconds) { return duration = seconds, *this; }
    void Play(UINotification& target) const;
  };

  FIELD(m_Element, Ref<UIElementBase>);
  FIELD(labels, List<Ref<LocalizedText>>);
  FIELD(images, List<Ref<Image>>);
  FIELD(dontClearOnHide, bool) = false;
  FIELD(unlimitedDuration, bool) = false;
  FIELD(defaultDuraton, float) = 2;  // seconds of game time

  const Ref<UIElementBase>& Element() const { return m_Element; }
  int ShownCount() const { return m_ShownCount; }

  UINotification& Show(float duration = -1);  // not above 0: the default
  UINotification& Hide();                     // what is scheduled waits on
  UINotification& SetLabelText(const Text& text, int index);
  UINotification& SetLabelKey(const LocalizedKey& key, int index);
  UINotification& SetImage(const Ref<Sprite>& sprite, int index);
  UINotification& SetCallback(const Callback<>& action);  // once, when it hides
  virtual void Clear();
  ScheduledNotification& Schedule();

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  void OnHidden();

  double hideTimestamp = 0;
  int m_ShownCount = 0;
  Event<> callback;
  std::deque<ScheduledNotification> scheduled;
};

}  // namespace game
