/*
 * Turns the player's tick and buttons into one answer. Toggle only flips the tick; every answer
 * ends in Confirm, which records the result, announces it and destroys the form. Without a tick
 * the status stays as it is, and only the current log-in is remembered as declined.
 */
#include "telemetry/consent/PrivacyConsentForm.h"

#include "online/GameEvents.h"
#include "telemetry/consent/PrivacyConsent.h"
#include "ui/core/UIButtonBase.h"

namespace game {

REGISTER(PrivacyConsentForm);

namespace {

bool IsGiven() { return PrivacyConsent::GetStatus() == ConsentStatus::Obtained; }

}  // namespace

// A consent that was given is final and holds for all networks.
void PrivacyConsentForm::OnCreate() {
  // With a consent already given the boxes get no handler, so the tick can't be taken off.
  isAccepted = IsGiven();
  if (!isAccepted)
    for (const auto& box : {acceptButton, rejectButton}) box->onClickKadraEvent.Add(this, &PrivacyConsentForm::Toggle);
  okButton->onClickKadraEvent.Add(this, &PrivacyConsentForm::Confirm);
  refuseButton->onClickKadraEvent.Add(this, &PrivacyConsentForm::Refuse);
  for (const auto& choice : {refuseButton, optionsButton}) choice->GetObject()->SetActive(!isAccepted);
  GetTransform()->MoveToFirst();
  Refresh();
}

void PrivacyConsentForm::Toggle() {
  isAccepted = !isAccepted;
  Refresh();
}

void PrivacyConsentForm::Refresh() {
  acceptButton->GetObject()->SetActive(!isAccepted);
  rejectButton->GetObject()->SetActive(isAccepted);
  okButton->GetObject()->SetActive(isAccepted);
}

void PrivacyConsentForm::MakeClosable() {
  for (const Ref<UiRect>& way : enableIfClosable) way->GetObject()->SetActive(true);
}

// The player may have switched a network off.
void PrivacyConsentForm::Close() { IsGiven() ? Destroy(GetObject()) : Decline(); }

void PrivacyConsentForm::Refuse() {
  // Cleared before Decline announces the answer, so listeners already find the network bits gone.
  ConsentChoices::Options.SetValue(uint64_t(GDPROption::None));
  Decline();
}

void PrivacyConsentForm::Decline() {
  // Without the tick Confirm can't store Obtained, whatever the box showed.
  isAccepted = false;
  Confirm();
}

void PrivacyConsentForm::Confirm() {
  isAccepted ? PrivacyConsent::SetStatus(ConsentStatus::Obtained) : PrivacyConsent::WaitForNextLogIn();
  GameEvents::OnPersonalizationConsentChanged->RaiseGuarded(isAccepted);
  Destroy(GetObject());
}

}  // namespace game
