#pragma once

#include "foundation/core/MonoSingleton.h"
#include "foundation/core/ResourceReference.h"
#include "models/CountryCode.h"
#include "telemetry/consent/ConsentChoices.h"

namespace game {

class PrivacyConsentForm;
using PrivacyConsentFormResourceReference = ResourceReference<PrivacyConsentForm>;

// Asks players of the countries that demand it for their consent to personalised advertisements: whenever they log in,
// until they give it, but not when a broken line comes back.
class PrivacyConsent : public MonoSingleton<PrivacyConsent> {
  DESCRIBED(PrivacyConsent, MonoSingleton<PrivacyConsent>)

 public:
  FIELD(gdprCountries, List<CountryCode>);
  FIELD(gdprFormPrefab, PrivacyConsentFormResourceReference);

  static inline PerWorld<ConsentStatus> Status;
  static inline PerWorld<Event<ConsentStatus>> OnConsentStatusChanged;

  static ConsentStatus GetStatus() { return ConsentStatus(ConsentChoices::Status.Value()); }  // as it is stored
  static void SetStatus(ConsentStatus status);
  static bool IsOpened();  // the form

  bool IsCountryInGDPR() const;
  void Check();
  void ShowGDPR();  // for who asks for it
  static void WaitForNextLogIn();

  void OnCreate() override;
  void OnFirstFrame() override;

 private:
  void ShowForm();

  Ref<PrivacyConsentForm> consentForm;
};

}  // namespace game
