/*
 * Fills, opens, closes and empties pop-up boxes, whose texts, images and answers are copies of
 * templates. Callers add content first and then call Open, which looks at the answers present at
 * that moment to fit their widths and to choose keys. Closing goes through Finish, which empties
 * the box before it is hidden. The copies are kept in one list, so that emptying finds them again.
 * A pop-up also registers with its class, in the list of windows or in the single slot of its
 * type.
 */
#include "ui/windows/UIPopup.h"

#include "engine/base/Log.h"
#include "engine/canvas/UiRect.h"
#include "engine/world/Clock.h"
#include "foundation/time/TaskMaster.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizedScene.h"
#include "ui/widgets/UIBackKey.h"
#include "ui/widgets/UIEnterKey.h"
#include "ui/windows/Attention.h"
#include "ui/windows/NetworkRawImage.h"

namespace game {

REGISTER(UIPopupWindow);
REGISTER(UIPopup);

namespace {

List<Ref<UIPopupButton>> AnswersAmong(const List<Ref<Component>>& parts) {
  List<Ref<UIPopupButton>> answers;
  for (const Ref<Component>& part : parts)
    if (Ref<UIPopupButton> answer = part->Get<UIPopupButton>()) answers.Add(answer);
  return answers;
}

template <class T>
bool IsAnyActive(const List<Ref<T>>& parts) {
  return std::ranges::any_of(parts, [](const Ref<T>& part) { return part && part->GetObject()->IsActive(); });
}

// A toast and a notification share their place: the second one stands below the first.
void StandBeside(UIPopupWindow& notice, const Ref<UIPopupWindow>& other) {
  Ref<UiRect> rect = notice.Get<UiRect>(), taken = other ? other->Get<UiRect>() : Ref<UiRect>();
  if (!rect || !taken) return;
  // The higher position counts as the first place, since either box may have been moved down
  // earlier. Say both stand at -20 and this one is 100 high: beside an open other it goes to -120.
  // If it opens again after the other has closed, the maximum is still -20 and it moves back up.
  float top = std::max(rect->AnchoredPosition().y, taken->AnchoredPosition().y);
  bool isFree = !other->IsOpen() || taken->AnchoredPosition().y < top;
  rect->SetAnchoredPosition(Vector2(rect->AnchoredPosition().x, isFree ? top : top - rect->SizeDelta().y));
}

}  // namespace

void UIPopupWindow::OnCreate() {
  if (popUpType == PopUpType::Window) {
    All().windows.Add(this);
  } else if (Ref<UIPopupWindow>& single = All().single[int(popUpType)]; !single) {
    single = this;
  } else {
    // The first pop-up of a type keeps the slot. A later one destroys its own object and returns
    // before it subscribes to anything.
    return Destroy(GetObject());
  }
  if (popUpType != PopUpType::Toast && popUpType != PopUpType::Notification)
    Attention::Enter(this, Attention::Popup, [this] { return IsOpen(); });
  if (!uiElement) uiElement = Get<UIAutonomeElement>();
  uiElement->onHideKadraEvents.Add(this, &UIPopupWindow::OnHidden);
  if (etalonText) etalonText->GetObject()->SetActive(false);
  if (etalonNetworkRawImage) etalonNetworkRawImage->GetObject()->SetActive(false);
  for (const Ref<UIAutonomeButton>& button : closeButtons) {
    button->onClickKadraEvent.Add(this, &UIPopupWindow::OnCloseClicked);
    button->GetObject()->SetActive(false);
  }
  if (Ref<InputField> field = inputField ? inputField->Get<InputField>() : Ref<InputField>())
    field->OnEntered.Add(this, [this](const Text&) {  // among several answers the Enter key chooses none
      if (auto answers = AnswersAmong(spawnedObjects); answers.Count() == 1) answers.First()->Press();
    });
}

void UIPopupWindow::OnDestroying() {
  // The slot is emptied by its holder alone, so the end of a duplicate leaves the first one
  // registered.
  if (popUpType == PopUpType::Window)
    All().windows.Remove(this);
  else if (Ref<UIPopupWindow>& single = All().single[int(popUpType)]; single == this)
    single = nullptr;
}

void UIPopupWindow::OnEachFrame() {
  if (hasCloseTimer && IsOpen() && Clock::Now() > closeTimestamp) Close();
}

UIPopupWindow& UIPopupWindow::SetCloseTimer(float seconds) {
  // A time of 0.01 or less counts as no timer. After SetCloseTimer(0), Open therefore still
  // applies a defaultCloseTimer of 3. The count starts at this call, not when the pop-up opens.
  hasCloseTimer = seconds > 0.01f;
  closeTimestamp = Clock::Now() + seconds;
  return *this;
}

// ---- Filling it

UIPopupWindow& UIPopupWindow::SetTitle(const LocalizedKey& txtKey) {
  return SetTitleValue(Localization::Translate(txtKey.key));
}

UIPopupWindow& UIPopupWindow::SetTitleValue(const Text& txt) {
  if (!titleText) return *this;
  titleText->SetTextValue(txt);
  titleText->GetObject()->SetActive(!txt.IsEmpty());
  if (enableOnTitle) enableOnTitle->GetObject()->SetActive(!txt.IsEmpty());
  return *this;
}

UIPopupWindow& UIPopupWindow::AddText(const LocalizedKey& txtKey) {
  LocalizedText& text = Spawn(etalonText);
  text.SetKey(txtKey);
  LocalizedScene::Inst()->Register(&text);
  text.GetObject()->SetActive(true);
  return *this;
}

UIPopupWindow& UIPopupWindow::AddTextValue(const Text& txtValue) {
  LocalizedText& text = Spawn(etalonText);
  text.SetTextValue(txtValue);
  text.GetObject()->SetActive(true);
  return *this;
}

UIPopupWindow& UIPopupWindow::AddImage(const Text& url) {
  if (!etalonNetworkRawImage) {
    Log::Error("Network Raw image is not defined");
    return *this;
  }
  NetworkRawImage& image = Spawn(etalonNetworkRawImage);
  image.multyUrl = MultyUrl::Create(url);
  image.fetchOnAwake = true;
  image.GetObject()->SetActive(true);
  return *this;
}

Ref<UIPopUpInputFieldBase> UIPopupWindow::AddInputField(bool activate) {
  if (!inputField) {
    Log::Error("Input field is not defined");
    return {};
  }
  // Clear drops the text, limit and callbacks of the last use, so a caller sets his own on the
  // returned field after this call, not before.
  inputField->Clear();
  inputField->GetObject()->SetActive(true);
  if (activate) TaskMaster::AddFrameDelayed({inputField.Get(), &UIPopUpInputFieldBase::ActivateInputField}, 10);
  return inputField;
}

UIPopupWindow& UIPopupWindow::AddButton(const LocalizedKey& txtKey, const Callback<>& action, ButtonStyle style,
                                        bool closeOnClicked) {
  return AddButtonWithText(txtKey.key, action, style, closeOnClicked);
}

UIPopupWindow& UIPopupWindow::AddButtonWithText(const Text& text, const Callback<>& action, ButtonStyle style,
                                                bool closeOnClicked) {
  const Ref<UIPopupButton>* etalon =
      popupButtons.Find([&](const Ref<UIPopupButton>& button) { return button->style == style; });
  if (!etalon) {
    Log::Error(Text("A pop-up has no button of the style ") + EnumText(style));
    return *this;
  }
  UIPopupButton& button = Spawn(*etalon);
  // The button needs its window before it can be clicked, so this comes before Generate, which
  // activates it.
  button.Initialize(static_cast<IPopUpWindow*>(this));
  button.Generate(text, action, closeOnClicked);
  return *this;
}

UIPopupWindow& UIPopupWindow::AddCloseButtons(const Callback<>& action, const List<int>& specifyIndexes) {
  // No indexes means all close buttons, while {1} shows just the second. An index without a button
  // is ignored.
  for (int i = 0; i < closeButtons.Count(); ++i)
    if (specifyIndexes.IsEmpty() || specifyIndexes.Contains(i)) closeButtons[i]->GetObject()->SetActive(true);
  return AddCloseCallback(action);
}

UIPopupWindow& UIPopupWindow::AddCloseCallback(const Callback<>& action) {
  onCloseListeners.Add(action);
  return *this;
}

// ---- Opening and closing

UIPopupWindow& UIPopupWindow::Clear() {
  // Close does not touch the close listeners, so they are dropped below without being called. An
  // open pop-up is emptied twice on this path and TimesEmptied grows by 2, so compare that count
  // for equality rather than expecting steps of one.
  Close();
  Empty();  // what was added without being opened, too
  if (inputField) inputField->Clear();
  onCloseListeners.Clear();
  return *this;
}

void UIPopupWindow::Open() {
  if (IsOpen()) return;
  if (!hasCloseTimer && defaultCloseTimer >= 0) SetCloseTimer(defaultCloseTimer);
  m_IsFilled = true;
  if (popUpType == PopUpType::Toast) StandBeside(*this, All().single[int(PopUpType::Notification)]);
  if (popUpType == PopUpType::Notification) StandBeside(*this, All().single[int(PopUpType::Toast)]);
  auto answers = AnswersAmong(spawnedObjects);
  if (answers.Count() <= 2)  // more fill their row as they are
    for (const Ref<UIPopupButton>& answer : answers) answer->FitWords();
  // Where there is nothing to do but to read, the keys do as well. A ban's "Quit" must not pass unread.
  const bool asksForText = IsAnyActive<UIPopUpInputFieldBase>({inputField});
  // A lone "OK" without an action gets both keys. A lone answer beside a text field gets Enter
  // only, and two answers get neither. The keys are components of the spawned answer, so they go
  // with it when the pop-up is emptied.
  const bool isNote =
      !asksForText && answers.Count() == 1 && answers.First()->OnlyCloses() && !IsAnyActive(closeButtons);
  if (isNote) answers.First()->GetObject()->AddComponent<UIBackKey>();
  if (isNote || (asksForText && answers.Count() == 1)) answers.First()->GetObject()->AddComponent<UIEnterKey>();
  // The second one of a double tap falls beside the window that the first has opened.
  for (const Ref<UIAutonomeButton>& button : closeButtons) button->SetLastClickTime(Clock::Real());
  uiElement->Show();
}

void UIPopupWindow::Close() {
  if (!IsOpen()) return;
  // Finishing comes before hiding: when the hide event then reaches OnHidden, m_IsFilled is
  // already false and the pop-up is not finished a second time.
  Finish();
  uiElement->Hide();
}

// By a screen that hid it, for instance. After a Close it may have been filled again meanwhile.
void UIPopupWindow::OnHidden() {
  if (!m_IsFilled) return;
  Finish();
  onCloseListeners.Clear();
}

void UIPopupWindow::Finish() {
  All().lastClosedTime = Clock::Real();
  Empty();
  // The input field is no spawned copy, so Empty leaves it alone. Its own OnClose delivers the
  // text, if somebody still waits for it, and hides the field.
  if (inputField) inputField->OnClose();
}

void UIPopupWindow::Empty() {
  ++m_TimesEmptied;
  m_IsFilled = false;
  hasCloseTimer = false;
  // The list is taken out before the loop, so the member is already empty and ready for new
  // content while the old copies are being removed.
  for (const Ref<Component>& spawned : std::exchange(spawnedObjects, {})) {
    if (!spawned) continue;
    spawned->GetObject()->SetActive(false);  // what is added in this frame takes its place
    Destroy(spawned->GetObject());
  }
  for (const Ref<UIAutonomeButton>& button : closeButtons) button->GetObject()->SetActive(false);
  SetTitleValue({});
}

void UIPopupWindow::OnClick() {
  if (inputField) inputField->OnClick();
}

void UIPopupWindow::OnCloseClicked() {
  if (!IsOpen()) return;  // an answer came first
  // The listeners are copied, and the originals cleared, before any of them runs. One of them can
  // thus fill and open this same pop-up again without losing the callbacks it adds.
  auto listeners = onCloseListeners.Snapshot();
  Close();
  onCloseListeners.Clear();
  listeners();
}

}  // namespace game
