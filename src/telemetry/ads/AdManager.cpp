/*
 * Holds back the advertisement service until the menu is ready and the consent window is not open,
 * then starts it once and updates it from the frame loop. Either the menu or the consent answer
 * can be the last to arrive, so both handlers can lead to StartService. After the start, a new
 * answer goes to the service, and a real-money purchase withdraws the interstitials.
 */
#include "telemetry/ads/AdManager.h"

#include "backend/protocol/Economy.h"
#include "engine/world/Clock.h"
#include "foundation/core/Tools.h"
#include "menu/shell/MenuManager.h"
#include "models/UserDataModel.h"
#include "online/GameEvents.h"
#include "telemetry/ads/AdmobMediationService.h"
#include "telemetry/consent/PrivacyConsent.h"

namespace game {

REGISTER(AdManager);

AdManager::AdManager() : Service(std::make_unique<AdmobMediationService>()) {}

void AdManager::OnAwake() {
  Service->Verbose = verbose;
  Service->SetUp(this);
  GameEvents::OnPersonalizationConsentChanged->Add(this, &AdManager::OnConsentAnswered);
  MenuManager::IsReady->AddListener(Callback<bool>(this, &AdManager::OnMenuReady), true);
}

void AdManager::OnMenuReady(bool isReady) {
  if (isReady && !PrivacyConsent::IsOpened()) StartService();
}

void AdManager::OnConsentAnswered(bool) {
  // An answer that comes before the menu is ready starts nothing; OnMenuReady does it later.
  if (m_HasStarted)
    Service->OnConsentChanged();
  else if (MenuManager::IsReady->Value)
    StartService();
}

void AdManager::StartService() {
  m_HasStarted = true;
  // With the flag set and this listener gone, neither path can start the service a second time.
  MenuManager::IsReady->RemoveListener(Callback<bool>(this, &AdManager::OnMenuReady));
  GameEvents::OnItemPurchased->Add(this, &AdManager::OnItemPurchased);
  Service->Start();
}

void AdManager::OnEachFrame() {
  // The service's own Update skips frames that are not multiples of 10, so this number has to stay
  // a multiple of 10 for each call to count.
  if (Clock::Frames() % 60 == 0) Service->Update();
}

void AdManager::OnItemPurchased(const tessel::PurchaseItemResponse* response) {
  auto isPaid = [](const Shared<PurchaseRecord>& record) {
    return record && record->currency == StoreCurrency::RM && AdServiceBase::IsPaid(record->price);
  };
  if (response->latestPurchases.Find(isPaid)) Service->WithdrawInterstitials();
}

void AdManager::OnDestroying() {
  MonoSingleton::OnDestroying();
  Service->Destroy();
}

void AdManager::GetAdvertisingID(const Callback<Text>& callback) {
  Text id;
  Guard("the advertising id", [&] { id = services::Ads::Inst().AdvertisingId(); });
  Tools::SafeInvoke(callback, id);
}

}  // namespace game
