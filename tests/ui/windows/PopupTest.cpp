/*
 * Checks pop-ups that put a question: chained calls fill the window, Open shows it, and a click on
 * an answer closes it and runs the callback. One window serves question after question, so several
 * tests look for texts, buttons or listeners left over from the one before. Others cover typed
 * text, the registry of single pop-ups, and toasts that close on their own. Callbacks write to one
 * string, which shows both who answered and in what order.
 */
#include "ui/windows/PopupTest.h"

#include "engine/input/Input.h"
#include "engine/world/Clock.h"

namespace game {
namespace {

TEST_F(PopupTest, AnswersRunAfterTheClose) {
  popup->Clear().SetTitle("Are you sure?").AddText("#leaveConfirm").AddTextValue("Mia").AddCloseButtons();
  popup->AddButton("Yes", {popup.Get(), [&] { told += popup->IsOpen() ? "open " : "closed "; }});
  // With false as the last argument the click answers but leaves the pop-up open.
  popup->AddButtonWithText("Later", Tell("later"), ButtonStyle::Red, false);
  popup->Open();
  // Only the two added texts count, not the title or the button labels.
  EXPECT_EQ(Texts().Count(), 2);
  Click(1);
  EXPECT_TRUE(popup->IsOpen());
  Run(0.5);
  double now = Clock::Real();
  Click(0);
  EXPECT_EQ(told, "later closed ");
  EXPECT_GT(UIPopup::LastClosedTime(), now);
  popup->Open();
  EXPECT_EQ(Texts().Count() + Shown<UIAutonomeButton>().Count(), 0) << "it is empty again";
}

TEST_F(PopupTest, TakesOneAnswer) {
  popup->Clear().AddButton("Delete", Tell("delete")).AddButton("Cancel", Tell("cancel")).AddCloseButtons(Tell("close"));
  popup->Open();
  Run(0.5);
  // Taken before the first press, because Shown finds active buttons only and the pop-up is
  // closing from then on.
  auto answers = Shown<UIPopupButton>();
  answers[1]->Press();
  answers[0]->Press();
  popup->closeButtons[0]->Press();
  Run(0.5);
  EXPECT_EQ(told, "delete ");
}

// What a listener waits for is the next click on a close button of the same question.
TEST_F(PopupTest, CloseListenersDontOutliveTheirQuestion) {
  auto ask = [&](const char* name) -> UIPopupWindow& {
    popup->Clear().SetTitle("Quit").AddCloseButtons(Tell(name)).Open();
    return *popup;
  };
  auto clickClose = [&] {
    popup->closeButtons[0]->Press();
    Run(0.2);
  };
  // Four questions end without a click on their close button: by the timer, by Clear, by being
  // replaced before they open, and by Hide.
  ask("timer").SetCloseTimer(0.1f);
  Run(0.3);
  EXPECT_FALSE(popup->IsOpen());
  ask("cleared").Clear();
  popup->AddTextValue("never opened").AddCloseCallback(Tell("never opened"));
  ask("hidden");
  popup->uiElement->Hide();
  EXPECT_EQ(Texts().Count(), 0);
  // This question has no listener of its own, so its click would run whatever the four before had
  // left behind.
  popup->AddCloseButtons().Open();
  clickClose();
  EXPECT_EQ(told, "");
  ask("clicked");
  clickClose();
  EXPECT_EQ(told, "clicked ");
  EXPECT_FALSE(popup->IsOpen());
}

TEST_F(PopupTest, TypedTextComesOneFrameAfterTheClick) {
  Text clicked, closed;
  auto ask = [&] {
    clicked = closed = {};
    popup->Clear().AddButton("Join", Tell("joined")).AddCloseButtons();
    Ref<UIPopUpInputFieldBase> field = popup->AddInputField(true);
    field->SetOnClickCallback([&](const Text& text) { clicked = text, told += "typed "; });
    field->SetOnCloseCallback([&](const Text& text) { closed = text; });
    popup->Open();
    // Focus arrives after the ninth step and by the twelfth. The text is set only then.
    Run(9 * kStep);
    bool hadFocus = field->Get<InputField>()->HasFocus();
    Run(3 * kStep);
    EXPECT_EQ(std::pair(hadFocus, field->Get<InputField>()->HasFocus()), std::pair(false, true));
    field->SetText("XK42");
  };
  ask();
  Click(0);
  // The button's own answer runs first, then the field hands over its text. Closing instead, as
  // below, reaches only the close callback.
  EXPECT_EQ(told, "joined typed ");
  EXPECT_EQ(std::pair(clicked, closed), std::pair(Text("XK42"), Text()));
  ask();
  popup->OnCloseClicked();
  Run(0.1);
  EXPECT_EQ(std::pair(clicked, closed), std::pair(Text(), Text("XK42")));
  ask();
  Input::PressKey(Key::Enter);
  Run(0.5);
  EXPECT_EQ(clicked, "XK42") << "the Enter key gives the only answer";
}

// A screen may hide it with an animation; who asks meanwhile has his question kept.
TEST_F(PopupTest, KeepsWhatIsAddedWhileItHides) {
  // Inactive at first, so that the hide animation is in place before the pop-up wakes.
  popup = CloneInactive(Resources::Load<UIPopup>("Prefabs/Interface/PopUp"));
  auto fade = NewObject("Fade", popup->uiElement.Get())->AddComponent<TweenAnimation>();
  fade->kind = "scale";
  fade->duration = 0.2f;
  popup->uiElement->onHideAnimations.AddIfMissing(fade);
  popup->GetObject()->SetActive(true);
  popup->Clear().AddTextValue("first").Open();
  popup->uiElement->Hide();
  popup->Clear().AddTextValue("second");
  // Outlasts the fade of 0.2 seconds. The end of hiding empties a pop-up, but here it must spare
  // "second", which was added meanwhile.
  Run(0.5);
  popup->Open();
  EXPECT_EQ(Texts().Count(), 1);
}

// A kind that is never created here: its Main and GetWindow must stay empty while those of UIPopup
// are filled, since each kind has its own register.
class OtherPopup : public UIPopupBase<OtherPopup> {
  DESCRIBED(OtherPopup, UIPopupWindow)
};
REGISTER(OtherPopup);

TEST_F(PopupTest, EachKindHasItsSingleOnes) {
  Ref<Object> second = Clone(Resources::Load<Object>("Prefabs/Interface/PopUps"));
  Frame();
  EXPECT_EQ(UIPopup::Main(), popup);
  // The second set finds its places taken, so its pop-ups are gone after a frame and the first
  // ones stay registered.
  EXPECT_EQ(second->GetAllInChildren<UIPopup>().Count(), 0);
  EXPECT_FALSE(OtherPopup::Main() || OtherPopup::GetWindow(0) || UIPopup::GetWindow(PopUpType::Window));
  Ref<UIPopup> window = Clone(Resources::Load<UIPopup>("Prefabs/Interface/PopUp"));
  EXPECT_EQ(UIPopup::GetWindow(PopUpType::Window), window);
  DestroyNow(popups);
  EXPECT_FALSE(UIPopup::Main());
}

TEST_F(PopupTest, ToastsGoByThemselves) {
  UIPopup::Toast()->Clear().SetTitleValue("Copied").Open();
  Run(2.4);
  EXPECT_TRUE(UIPopup::Toast()->IsOpen());
  Run(0.3);
  EXPECT_FALSE(UIPopup::Toast()->IsOpen());
  // A toast has no place for a field or a picture. Asking for one logs a line, and AddInputField
  // returns an empty reference.
  ExpectLine("Input field is not defined");
  EXPECT_FALSE(UIPopup::Toast()->AddInputField(true));
  ExpectLine("Network Raw image is not defined");
  UIPopup::Toast()->AddImage("http://nowhere/a.png");
}

TEST_F(PopupTest, TwoNoticesStandOneBelowTheOther) {
  Ref<UIPopup> toast = UIPopup::Toast(), notification = UIPopup::Notification();
  auto height = [](const Ref<UIPopup>& notice) { return notice->Get<UiRect>()->AnchoredPosition().y; };
  // Measured before either notice opens, this is the place that whichever opens first will get.
  float top = height(toast);
  notification->Clear().SetTitleValue("The search has ended").Open();
  toast->Clear().SetTitleValue("Kim joined").Open();
  EXPECT_EQ(height(notification), top);
  EXPECT_LT(height(toast), top - 100);
  // Long enough for both to go, which frees the top place for the next toast.
  Run(4);
  toast->Clear().SetTitleValue("Lou joined").Open();
  EXPECT_EQ(height(toast), top);
}

}  // namespace
}  // namespace game
