#include "menu/economy/offers/OfferManager.h"

#include "engine/storage/Preferences.h"
#include "foundation/time/TaskMaster.h"
#include "foundation/time/Time.h"
#include "menu/economy/offers/OfferBase.h"
#include "menu/shell/MenuManager.h"
#include "models/TitleSettings.h"
#include "online/data/FirstSteps.h"
#include "online/data/Title.h"
#include "ui/core/UIElement.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(OfferManager);

namespace {

// At home, and nobody asks him anything.
bool IsAtLeisure() {
  auto asks = [](const Ref<UIPopupWindow>& popup) {
    const bool isNote = popup->popUpType == PopUpType::Toast || popup->popUpType == PopUpType::Notification;
    return popup->IsOpen() && !isNote;
  };
  return MenuManager::Inst()->navigationManager.arenaElement->IsVisible() &&
         !Scenes::FindAll<UIPopupWindow>().Find(asks);
}

}  // namespace

void OfferManager::OnSceneStart() {
  MenuManager::IsReady->AddListener({this, &OfferManager::OnMenuReady}, true);
  for (const Ref<OfferBase>& offer : offers) offer->OnProcessed.Add(this, [this](OfferBase*, bool) { Check(); });
}

void OfferManager::OnDestroying() {
  MonoSingleton::OnDestroying();
  Preferences::Save();
}

void OfferManager::OnMenuReady(bool isReady) {
  constexpr double kFirstLook = 1;  // s
  if (!isReady) return;
  for (const Ref<OfferBase>& offer : offers) offer->Init();
  TaskMaster::AddDelayed({this, &OfferManager::Check}, kFirstLook);
}

bool OfferManager::IsVisable() const {
  return offers.Find([](const Ref<OfferBase>& offer) { return offer->IsVisable(); });
}

void OfferManager::Check() {
  if (*IsTutorialPlaying && (*IsTutorialPlaying)()) return;
  if (FirstSteps::Index != FirstSteps::FTUE_FINISHED_INDEX) return;
  UpdateQueue();
  if (queue.IsEmpty() || IsVisable() || !IsAtLeisure()) return;
  const Shared<OfferSettings>& settings = Title::Settings->Offers.Value;
  int64_t gap = settings ? settings->minDelayBetweenPopUpOffers : 0;
  if (Time::UtcNow() - previousOfferTimestamp > gap * 1000) queue.First()->Show();
}

void OfferManager::UpdateQueue() {
  bool wasWaiting = !queue.IsEmpty();
  queue = offers;
  queue.RemoveIf([](const Ref<OfferBase>& offer) { return !offer->IsAvaliable(); });
  if (wasWaiting && queue.IsEmpty()) previousOfferTimestamp.SetValue(Time::UtcNow());
  std::ranges::sort(queue, {}, [](const Ref<OfferBase>& offer) { return offer->offerPriority; });
}

}  // namespace game
