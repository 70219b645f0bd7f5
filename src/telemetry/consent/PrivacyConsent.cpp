/*
 * Decides from the signed-in account's country whether a consent is needed, stores and announces
 * the status, and shows the form. Check is the listener on the account. Outside the listed
 * countries it settles on NotRequired; inside them on Required, and the form opens unless this
 * very log-in has declined already. Once the consent is obtained, Check changes nothing.
 */
#include "telemetry/consent/PrivacyConsent.h"

#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "telemetry/consent/PrivacyConsentForm.h"
#include "ui/windows/Attention.h"

namespace game {

REGISTER(PrivacyConsent);

namespace {

Shared<UserAccountInfo> Account() {
  return TesselManager::HasInstanceCheck() ? TesselManager::Inst()->User->Account.Value : nullptr;
}

// The player's own. When a broken line comes back, the game signs in without him, and he has answered already.
struct LogIn {
  Ref<TesselManager> session;
  Text accountId;

  // Reads the account without a test, so one must be signed in.
  static LogIn Current() { return {TesselManager::Inst(), Account()->id}; }
  // Both members must match: the same account in a new session counts as a new log-in and is asked
  // again.
  bool operator==(const LogIn&) const = default;
};
PerWorld<LogIn> s_Declined;

}  // namespace

void PrivacyConsent::OnCreate() {
  *Status = GetStatus();
  Attention::Enter(this, Attention::Consent, [this] { return bool(consentForm); });
}

void PrivacyConsent::OnFirstFrame() {
  if (TesselManager::HasInstanceCheck())
    TesselManager::Inst()->User->Account.AddListener(Callback<>(this, &PrivacyConsent::Check), true);
}

void PrivacyConsent::SetStatus(ConsentStatus status) {
  if (status == GetStatus()) return;
  ConsentChoices::Status.SetValue(int(status));
  *Status = status;
  // Raised after both the stored and the shared status are written, so listeners read the new one
  // from either.
  OnConsentStatusChanged->RaiseGuarded(status);
}

bool PrivacyConsent::IsOpened() { return HasInstanceCheck() && Inst()->consentForm; }

bool PrivacyConsent::IsCountryInGDPR() const { return Account() && gdprCountries.Contains(Account()->country); }

void PrivacyConsent::Check() {
  if (*Status == ConsentStatus::Obtained) return;
  if (!Account()) return Log::Error("Error, not logged in");
  if (!IsCountryInGDPR()) return SetStatus(ConsentStatus::NotRequired);
  SetStatus(ConsentStatus::Required);
  if (*s_Declined != LogIn::Current()) ShowForm();
}

void PrivacyConsent::WaitForNextLogIn() { *s_Declined = LogIn::Current(); }

void PrivacyConsent::ShowGDPR() {
  ShowForm();
  consentForm->MakeClosable();
}

void PrivacyConsent::ShowForm() {
  if (!consentForm) consentForm = Clone(gdprFormPrefab.Value(), GetTransform());
  consentForm->GetObject()->SetActive(true);
}

}  // namespace game
