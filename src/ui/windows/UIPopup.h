#pragma once

#include "engine/world/Object.h"
#include "ui/core/UIAutonomeElement.h"
#include "ui/localization/LocalizedKey.h"
#include "ui/windows/UIPopUpInputField.h"
#include "ui/windows/UIPopupButton.h"

namespace game {

class NetworkRawImage;

// A box that code fills with texts, pictures and answers, anew each time:
//   if (Ref<UIPopup> popup = UIPopup::Main(); popup && !popup->IsOpen())
//     popup->Clear().SetTitle("Are you sure?").AddButton(LoKeys::Yes, {this, &Room::Leave}).AddCloseButtons().Open();
// Whatever closes it also empties it.
class UIPopupWindow : public Component, public IPopUpWindow {
  DESCRIBED(UIPopupWindow, Component)

 public:
  FIELD(uiElement, Ref<UIAutonomeElement>);  // what opens and closes; its own object's, unless content names one
  FIELD(closeButtons, List<Ref<UIAutonomeButton>>);
  FIELD(popupButtons, List<Ref<UIPopupButton>>);  // one template for each style
  FIELD(titleText, Ref<LocalizedText>);
  FIELD(enableOnTitle, Ref<UiRect>);
  FIELD(etalonText, Ref<LocalizedText>);  // the template of all texts
  FIELD(etalonNetworkRawImage, Ref<NetworkRawImage>);
  FIELD(inputField, Ref<UIPopUpInputFieldBase>);
  FIELD(popUpType, PopUpType) = PopUpType::Window;
  FIELD(defaultCloseTimer, float) = -1;  // seconds; none until above 0.01

  virtual UIPopupWindow& SetCloseTimer(float seconds);  // of game time
  // A key that no language has is shown itself.
  virtual UIPopupWindow& SetTitle(const LocalizedKey& txtKey);
  virtual UIPopupWindow& SetTitleValue(const Text& txt);  // none hides it
  virtual UIPopupWindow& AddText(const LocalizedKey& txtKey);
  virtual UIPopupWindow& AddTextValue(const Text& txtValue);
  virtual UIPopupWindow& AddImage(const Text& url);
  virtual Ref<UIPopUpInputFieldBase> AddInputField(bool activate);
  virtual UIPopupWindow& AddButton(const LocalizedKey& txtKey, const Callback<>& action = {},
                                   ButtonStyle style = ButtonStyle::Default, bool closeOnClicked = true);
  virtual UIPopupWindow& AddButtonWithText(const Text& text, const Callback<>& action = {},
                                           ButtonStyle style = ButtonStyle::Default, bool closeOnClicked = true);
  virtual UIPopupWindow& AddCloseButtons(const Callback<>& action = {}, const List<int>& specifyIndexes = {});
  virtual UIPopupWindow& AddCloseCallback(const Callback<>& action);  // for the next click on one of those
  virtual UIPopupWindow& Clear();

  bool IsOpen() const { return uiElement && uiElement->IsVisible(); }
  int TimesEmptied() const { return m_TimesEmptied; }  // whoever has filled it sees by this whether it is still his
  void Open() override;
  void Close() override;
  void OnClick() override;
  virtual void OnCloseClicked();

  void OnCreate() override;
  void OnDestroying() override;
  void OnEachFrame() override;

 protected:
  // All pop-ups of one class.
  struct Registered {
    Ref<UIPopupWindow> single[5];  // by PopUpType
    List<Ref<UIPopupWindow>> windows;
    double lastClosedTime = 0;
  };
  virtual Registered& All() const = 0;

  template <class T>
  T& Spawn(const Ref<T>& etalon) {  // a copy beside it, until the pop-up is emptied
    Ref<T> copy = Clone(etalon, etalon->GetTransform()->Parent());
    spawnedObjects.Add(copy);
    return *copy;
  }

 private:
  void Empty();
  void Finish();
  void OnHidden();

  List<Ref<Component>> spawnedObjects;
  bool hasCloseTimer = false;
  double closeTimestamp = 0;
  Event<> onCloseListeners;
  bool m_IsFilled = false;  // open, as far as it knows
  int m_TimesEmptied = 0;
};

// The base of a kind of pop-up, whose single ones don't compete with those of other kinds.
//   class UIPurchasePopup : public UIPopupBase<UIPurchasePopup> { ...
template <class T>
class UIPopupBase : public UIPopupWindow {
 public:
  static Ref<T> Main() { return GetWindow(PopUpType::Main); }
  static Ref<T> Toast() { return GetWindow(PopUpType::Toast); }
  static Ref<T> Notification() { return GetWindow(PopUpType::Notification); }
  static Ref<T> Dark() { return GetWindow(PopUpType::Dark); }
  static Ref<T> GetWindow(PopUpType type) {
    return type == PopUpType::Window ? GetWindow(0) : As(s_All->single[int(type)]);
  }
  static Ref<T> GetWindow(int index) { return index < s_All->windows.Count() ? As(s_All->windows[index]) : Ref<T>(); }
  static double LastClosedTime() { return s_All->lastClosedTime; }  // real time

 protected:
  Registered& All() const override { return *s_All; }

 private:
  static Ref<T> As(const Ref<UIPopupWindow>& window) { return static_cast<T*>(window.Get()); }
  static inline PerWorld<Registered> s_All;
};

class UIPopup : public UIPopupBase<UIPopup> {
  DESCRIBED(UIPopup, UIPopupWindow)
};

}  // namespace game
