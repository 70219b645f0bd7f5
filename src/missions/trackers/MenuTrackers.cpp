/*
 * Advances missions for what is done outside a fight, such as adding friends, upgrading heroes,
 * opening chests, writing messages and shopping. OnInit ties each tracker to one game event, and
 * the condition for counting it goes to AdvanceIf. The shop trackers share a subscription made in
 * their base class and differ only in how they judge the purchase.
 */
#include "missions/trackers/MenuTrackers.h"

#include "backend/protocol/Economy.h"
#include "backend/protocol/Missions.h"
#include "models/ShopStorefront.h"
#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"

namespace game {
namespace {

// Gives null when the response lists no purchases, so callers must test the result.
Shared<PurchaseRecord> LastRecord(const tessel::PurchaseItemResponse* response) {
  return response->latestPurchases.IsEmpty() ? nullptr : response->latestPurchases.Last();
}

}  // namespace

void TrackAddXFriends::OnInit() {
  // The set of counted ids keeps the same friend from counting twice.
  GameEvents::OnFriendAdded->Add(this, [this](const Text& userId) { AdvanceIf(m_Counted.Add(userId)); });
}

void TrackInviteXFriends::OnInit() {
  GameEvents::OnFriendJoinedUsingDeepLink->Add(this, [this](const auto&...) { AdvanceIf(true); });
}

void TrackUpgradeHero::OnInit() {
  GameEvents::OnHeroUpgraded->Add(this, [this](const Text& heroId, int) {
    // A mission that names no heroes accepts an upgrade of any.
    AdvanceIf(m_mission->heroes.IsEmpty() || m_mission->heroes.Contains(heroId));
  });
}

void TrackClaimLeaderboardReward::OnInit() {
  GameEvents::OnLeaderboardRewardClaimed->Add(this, [this](const auto&...) { AdvanceIf(true); });
}

void TrackOpenXChests::OnInit() {
  GameEvents::OnChestOpened->Add(this, [this](const auto&...) { AdvanceIf(true); });
}

void TrackSupportMessage::OnInit() {
  GameEvents::OnSupportMessageSent->Add(this, [this](const auto&...) { AdvanceIf(true); });
}

void TrackSendTeamMessage::OnInit() {
  // A message counts only if somebody else is in the team to read it.
  GameEvents::OnTeamMessageSent->Add(this, [this] { AdvanceIf(TeamSize() > 1); });
}

// ---- The shop

void TrackShopPurchse::OnInit() { GameEvents::OnItemPurchased->Add(this, &TrackShopPurchse::OnItemPurchased); }

void TrackPurchaseAnything::OnItemPurchased(const tessel::PurchaseItemResponse* response) { AdvanceIf(true); }

void TrackClaimFreeDailyItem::OnItemPurchased(const tessel::PurchaseItemResponse* response) {
  Shared<PurchaseRecord> record = LastRecord(response);
  // A price is a float, so anything up to 0.01 passes as free, while 0.99 doesn't.
  AdvanceIf(record && record->price <= 0.01f);
}

void TrackPurchaseChests::OnItemPurchased(const tessel::PurchaseItemResponse* response) {
  // One chest among the items is enough, and a bundle with two still counts as one purchase.
  AdvanceIf(std::ranges::any_of(response->claimedItems, [](const Shared<TheoreticalItem>& item) {
    return item && GD::ItemClass::ExtractFromId(item->id) == GD::ItemClass::CHEST;
  }));
}

void TrackPurchaseDailyItems::OnItemPurchased(const tessel::PurchaseItemResponse* response) {
  Shared<PurchaseRecord> record = LastRecord(response);
  Shared<ShopStorefront> shop = TesselManager::Inst()->User->ShopStorefront.Value;
  // The purchase is matched by store id against the daily items now on offer. Without a record or
  // a loaded storefront there is nothing to compare, and it isn't counted.
  if (!record || !shop || !shop->dailyItems) return;
  AdvanceIf(std::ranges::any_of(shop->dailyItems->item, [&](const Shared<StorefrontItem>& item) {
    return item && item->storeId == record->storeId;
  }));
}

}  // namespace game
