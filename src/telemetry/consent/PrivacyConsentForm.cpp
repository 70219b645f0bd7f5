#include "telemetry/consent/PrivacyConsentForm.h"

#include "online/GameEvents.h"
#include "telemetry/consent/PrivacyConsent.h"
#include "ui/core/UIButtonBase.h"

namespace game {

REGISTER(PrivacyConsentForm);

void PrivacyConsentForm::OnCreate() {
  acceptButton->onClickKadraEvent.Add(this, &PrivacyConsentForm::Toggle);
  rejectButton->onClickKadraEvent.Add(this, &PrivacyConsentForm::Toggle);
  okButton->onClickKadraEvent.Add(this, &PrivacyConsentForm::Confirm);
  // A consent that was given holds for all networks: their switches would do nothing.
  optionsButton->GetObject()->SetActive(PrivacyConsent::GetStatus() != ConsentStatus::Obtained);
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

void PrivacyConsentForm::Decline() {
  isAccepted = false;
  Confirm();
}

void PrivacyConsentForm::Confirm() {
  if (isAccepted) PrivacyConsent::SetStatus(ConsentStatus::Obtained);
  GameEvents::OnPersonalizationConsentChanged->RaiseGuarded(isAccepted);
  Destroy(GetObject());
}

}  // namespace game
