/*
 * Sends the player's message to support as a logged event, and asks for feedback after a match
 * whose rating lies in a configured range. Sending doesn't wait for the outcome: the player is
 * thanked and the field emptied first, and an error puts the text back. A persistent hash of the
 * last message keeps the same text from being sent twice in a row, even across runs.
 */
#include "menu/shell/support/SupportWindow.h"

#include "backend/client/modules/UserEvents.h"
#include "engine/canvas/DropDown.h"
#include "foundation/core/Tools.h"
#include "foundation/time/TaskMaster.h"
#include "menu/economy/offers/OfferManager.h"
#include "menu/economy/result/RateMatchResultUI.h"
#include "menu/shell/MenuManager.h"
#include "models/TitleSettings.h"
#include "online/Errands.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/data/Title.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIElement.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/LocalizationEvents.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(SupportWindow);

namespace {

constexpr int kShortestMessage = 3, kLongestMessage = 1500, kLongestEmail = 200;

void Toast(const LocalizedKey& text) { UIPopup::Toast()->Clear().SetTitle(text).Open(); }

// The same in every run, and never 0.
int HashOf(const Text& message) { return ElementID(message); }

}  // namespace

void SupportWindow::OnSceneStart() {
  LocalizationEvents::OnLanguageChanged->Add(this, [this](LanguagePreset*) { Refresh(); });
  sendButton->onClickKadraEvent.Add(this, &SupportWindow::OnSendClicked);
  emailField->OnEdited.Add(this, &SupportWindow::OnEmailValueChanged);
  MenuManager::IsReady->AddListener({this, &SupportWindow::OnMenuReady}, true);
  Refresh();
}

void SupportWindow::Refresh() {
  sectionDropdown->Clear();
  // Added in the order of the array, because OnSendClicked looks up the section by the dropdown's
  // index.
  for (const LocalizedKey& section : dropdownOptionsLocalized) sectionDropdown->Add(section.Value());
  if (Text email = LocalPlayerInfo::Email; !email.IsEmpty()) emailField->SetText(email);
}

void SupportWindow::OnEmailValueChanged(const Text& email) {
  // Half-typed addresses are not stored, so the last valid one survives while he edits.
  if (Tools::IsValidEmail(email)) LocalPlayerInfo::Email.SetValue(email);
}

void SupportWindow::OnSendClicked() {
  Text message = messageField->GetText(), email = emailField->GetText();
  // The bounds are inclusive: 3 and 1500 units pass, 2 and 1501 don't. An empty email is accepted.
  if (message.Units() < kShortestMessage || message.Units() > kLongestMessage || email.Units() > kLongestEmail)
    return Toast(invalidMessage);
  if (!Errands::IsSignedIn()) return Toast(LocalizedKey("#message_not_sent"));

  MenuManager::Inst()->navigationManager.arenaElement->Show();
  Toast(messageIsSent);
  messageField->SetText("");
  // A repeated message gets the same thanks but isn't sent. The section goes out as its key, which
  // doesn't change with the player's language.
  if (HashOf(message) != lastSentMessage) Send(dropdownOptionsLocalized[sectionDropdown->Index()].key, email, message);
}

void SupportWindow::Send(const Text& section, const Text& email, const Text& message) {
  auto giveBack = [=, this](const tessel::ErrorResponse&) {
    // No message hashes to 0, so the same text can be sent again after a failure.
    lastSentMessage.SetValue(0);
    // Only an empty field gets the message back; anything typed since is kept.
    if (messageField->GetText().IsEmpty()) messageField->SetText(message);
  };
  TesselManager::Inst()->Client->Events->Log.Execute(
      {.name = "support_message", .parameters = {{"section", section}, {"email", email}, {"message", message}}}, {},
      {this, giveBack});
  lastSentMessage.SetValue(HashOf(message));
  GameEvents::OnSupportMessageSent->RaiseGuarded(section, email, message);
}

// ---- After a bad match

void SupportWindow::OnMenuReady(bool ready) {
  if (!ready) return;
  const PersistentFloat& rating = RateMatchResultUI::LastMatchRating;
  if (Title::Settings->Other.Value->askForFeedbackMatchRating.InRange(rating))
    TaskMaster::AddFrameDelayed({this, &SupportWindow::AskForFeedback}, 2);
  // Reset whether or not he is asked, so that one rating can't prompt again when the menu is next
  // ready.
  rating.SetValue(rating.DefaultValue);
}

void SupportWindow::AskForFeedback() {
  // An open offer wins. The question is then dropped, not postponed, since the rating has been
  // reset by now.
  if (OfferManager::HasInstanceCheck() && OfferManager::Inst()->IsVisable()) return;
  UIPopup::Main()
      ->Clear()
      .AddText(askGiveUsFeedback)
      .AddButton(LoKeys::No)
      .AddButton(LoKeys::Yes, {uiElement.Get(), &UIElement::Show}, ButtonStyle::Green)
      .AddCloseButtons()
      .Open();
}

}  // namespace game
