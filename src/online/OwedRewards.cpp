/*
 * Sees that match rewards reach the player although the backend may fail. Add puts each into a
 * list in the preferences, and Begin has the first one sent once he is signed in. The answer goes
 * to OnGranted or OnFailed, which drop the reward, send it again or first refetch. DropFirst then
 * begins the next one, and m_IsBusy keeps a second run from starting meanwhile.
 */
#include "online/OwedRewards.h"

#include "backend/client/modules/UserInventory.h"
#include "foundation/prefs/PersistentObject.h"
#include "online/Errands.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"

namespace game {

struct OwedReward {
  DESCRIBED(OwedReward)
  FIELD(playerId, Text);
  FIELD(request, tessel::GrantMatchRewardRequest);
  // Set before the request goes out and stored with it, so that after a restart the reward is
  // checked with HasArrived before it is sent again.
  FIELD(isUnanswered, bool) = false;
  FIELD(trophies, int) = 0;  // of the hero, when it was sent
  FIELD(coins, int) = 0;
};

REGISTER(OwedReward);
REGISTER(OwedRewards);

namespace {

using Owed = List<OwedReward>;

const PersistentObject<Owed> kOwed{"owed_rewards", Owed::Empty()};

TesselUserInventory& Inventory() { return *TesselManager::Inst()->Inventory; }

void Keep(const Owed& owed) {
  kOwed.SetValue(owed);
  Preferences::Save();  // before the backend can hear of it
}

// The backend gives no receipts, but only matches change a hero's trophies. In doubt it is not asked for twice.
bool HasArrived(const OwedReward& reward) {
  Shared<InventoryHero> hero = Inventory().Heroes.Find(reward.request.heroId);
  // Trophies stop at zero. A hero with 3 who loses 8 falls to 0, which shows; one with 0 stays
  // there, so the coins must tell instead.
  bool movesTrophies = std::max(reward.trophies + reward.request.trophies, 0) != reward.trophies;
  // If it was sent at 120 trophies, a hero who still has 120 hasn't got it, and any other number
  // counts as arrived.
  if (hero && hero->IsUnlocked() && movesTrophies) return hero->trophy != reward.trophies;
  // With no coins in it either, nothing could show its arrival, and it counts as arrived.
  return reward.request.rewardCoins == 0 || Inventory().Coins.Value != reward.coins;
}

// Runs before each sending, so that HasArrived compares with the values just before the latest
// try.
void MarkAsSent(OwedReward& reward) {
  Shared<InventoryHero> hero = Inventory().Heroes.Find(reward.request.heroId);
  reward.isUnanswered = true;
  reward.trophies = hero ? hero->trophy : 0;
  reward.coins = Inventory().Coins.Value;
}

void Take(const tessel::GrantMatchRewardResponse& response) {
  auto& data = TesselManager::Inst()->User->Data;
  if (data.Value) data.Value->playerInfo = response.playerInfo;
  // The data is changed in place, so its listeners must be told explicitly, as with the boosters
  // and heroes below.
  data.RaiseOnUpdated();
  TesselUserInventory& inventory = Inventory();
  inventory.UpdateCurrency(response.currency);
  if (auto doubler = inventory.Boosters.Find(Text(GD::Boosters::KEY_DOUBLER_BOOSTER)))
    doubler->count = response.keyBoosterCount;
  inventory.Boosters.RaiseOnUpdated();
  if (auto hero = inventory.Heroes.Find(response.heroId)) hero->trophy = response.trophies;
  inventory.Heroes.RaiseOnUpdated();
}

}  // namespace

void OwedRewards::Add(const tessel::GrantMatchRewardRequest& request) {
  Owed owed = kOwed;
  // The id is kept with the reward because another account may be playing when its turn comes.
  owed.Add({.playerId = LocalPlayerInfo::PlayerID(), .request = request});
  Keep(owed);
  Begin();
}

void OwedRewards::Begin() {
  if (m_IsBusy || kOwed.Value().IsEmpty()) return;
  m_IsBusy = true;
  Errands::WhenSignedIn({this, &OwedRewards::SendFirst});
}

// Only while the inventory is the backend's.
void OwedRewards::SendFirst() {
  Owed owed = kOwed;
  // Another account's reward is dropped, not kept for his return.
  if (owed.IsEmpty() || owed[0].playerId != LocalPlayerInfo::PlayerID()) return DropFirst();
  if (owed[0].isUnanswered && HasArrived(owed[0])) return DropFirst();
  MarkAsSent(owed[0]);
  // Stored before sending: if the program ends before the answer, the mark and the values to
  // compare are there at the next start.
  Keep(owed);
  Send(owed[0].request);
}

void OwedRewards::Send(const tessel::GrantMatchRewardRequest& request) {
  tessel::TesselClient& client = *TesselManager::Inst()->Client;
  auto& grant = client.Inventory->GrantMatchReward;
  auto onAnswer = [this, &grant](const tessel::GrantMatchRewardResponse& response) {
    OnGranted(response);
    grant.OnResponse.Raise(response);
  };
  // A repeat goes straight through the client, and onAnswer then raises OnResponse itself, after
  // OnGranted has taken the answer in.
  if (m_HasFailed)
    client.Request(request, {this, onAnswer}, {this, &OwedRewards::OnFailed});
  else
    grant.Execute(request, {this, &OwedRewards::OnGranted}, {this, &OwedRewards::OnFailed});
}

void OwedRewards::OnGranted(const tessel::GrantMatchRewardResponse& response) {
  Take(response);
  DropFirst();
}

void OwedRewards::OnFailed(const tessel::ErrorResponse& error) {
  m_HasFailed = true;
  // The mark stays set here, so SendFirst compares the refetched inventory before it sends again.
  if (Errands::MayHaveArrived(error)) return Errands::Refetch({this, &OwedRewards::SendFirst});
  Owed owed = kOwed;
  // A refusal that isn't just for now ends this reward, so that it can't block those behind it.
  if (owed.IsEmpty() || !Errands::IsRefusedForNow(error)) return DropFirst();
  // It was refused, so it can't have arrived. With the mark left on, a change of trophies from
  // another match would pass for this reward and drop it.
  owed[0].isUnanswered = false;
  Keep(owed);
  Errands::WhenSignedIn({this, &OwedRewards::SendFirst}, Errands::kPause);
}

void OwedRewards::DropFirst() {
  Owed owed = kOwed;
  if (!owed.IsEmpty()) owed.RemoveAt(0);
  Keep(owed);
  // Cleared before Begin, which returns at once while m_IsBusy is set. The next reward starts
  // without the failure of this one.
  m_IsBusy = m_HasFailed = false;
  Begin();
}

}  // namespace game
