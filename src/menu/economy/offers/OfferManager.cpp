/*
 * Chooses which offer opens on the home screen. Check runs a second after the menu is ready and
 * after each answer; it rebuilds the queue of available offers and shows the one that sorts first,
 * if nothing holds it back. The stored timestamp spaces one batch of offers from the next, not the
 * offers within a batch.
 */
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
#include "ui/windows/Attention.h"

namespace game {

REGISTER(OfferManager);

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
  // Must precede the first Check: an unseen offer with intervals gets its first pause here, and
  // would otherwise be available at once.
  for (const Ref<OfferBase>& offer : offers) offer->Init();
  TaskMaster::AddDelayed({this, &OfferManager::Check}, kFirstLook);
}

bool OfferManager::IsVisable() const {
  return offers.Find([](const Ref<OfferBase>& offer) { return offer->IsVisable(); });
}

void OfferManager::Check() {
  // The hook may be unset, and then no tutorial counts as running.
  if (*IsTutorialPlaying && (*IsTutorialPlaying)()) return;
  if (FirstSteps::Index != FirstSteps::FTUE_FINISHED_INDEX) return;
  // Stands ahead of the tests below, so that a queue which has run empty is noticed even away from
  // the home screen.
  UpdateQueue();
  const bool isAtHome = MenuManager::Inst()->navigationManager.arenaElement->IsVisible();
  if (queue.IsEmpty() || !isAtHome || Attention::IsTaken(Attention::ToOffer)) return;
  const Shared<OfferSettings>& settings = Title::Settings->Offers.Value;
  int64_t gap = settings ? settings->minDelayBetweenPopUpOffers : 0;
  // The setting is in seconds and the clock in milliseconds: a gap of 60 has to be exceeded by
  // 60,000.
  if (Time::UtcNow() - previousOfferTimestamp > gap * 1000) queue.First()->Show();
}

void OfferManager::UpdateQueue() {
  bool wasWaiting = !queue.IsEmpty();
  queue = offers;
  queue.RemoveIf([](const Ref<OfferBase>& offer) { return !offer->IsAvaliable(); });
  // Just the step from waiting to empty starts the gap. Further checks of an empty queue don't
  // push it on.
  if (wasWaiting && queue.IsEmpty()) previousOfferTimestamp.SetValue(Time::UtcNow());
  std::ranges::sort(queue, {}, [](const Ref<OfferBase>& offer) { return offer->offerPriority; });
}

}  // namespace game
