/*
 * Declares the trackers for steps taken in the menu, each tied through LeadsTo to the screen its
 * mission points to. The plain ones hook themselves up in their own OnInit. The shop ones share
 * the OnInit of TrackShopPurchse and differ in OnItemPurchased, where each handles the purchase
 * response in its own way.
 */
#pragma once

#include "engine/base/Map.h"
#include "missions/trackers/TrackMission.h"

// The trackers that count what the player does between matches, each step at once.
namespace game {

namespace tessel {
// Used here only through a pointer, so this declaration is enough and users of the header need not
// include the record.
struct PurchaseItemResponse;
}

class TrackAddXFriends : public LeadsTo<MissionWays::Screen::Friends> {
  void OnInit() override;

  Set<Text> m_Counted;  // two who ask each other are told of their friendship twice
};

class TrackInviteXFriends : public LeadsTo<MissionWays::Screen::FriendInvite> {
  void OnInit() override;
};

class TrackUpgradeHero : public LeadsTo<MissionWays::Screen::Heroes> {
  void OnInit() override;
};

class TrackClaimLeaderboardReward : public LeadsTo<MissionWays::Screen::Leaderboards> {
  void OnInit() override;
};

class TrackOpenXChests : public LeadsTo<MissionWays::Screen::Shop> {
  void OnInit() override;
};

class TrackSupportMessage : public LeadsTo<MissionWays::Screen::Support> {
  void OnInit() override;
};

class TrackSendTeamMessage : public LeadsTo<MissionWays::Screen::Team> {
  void OnInit() override;
};

// ---- The shop

class TrackShopPurchse : public LeadsTo<MissionWays::Screen::Shop> {
  void OnInit() override;
  virtual void OnItemPurchased(const tessel::PurchaseItemResponse* response) = 0;
};

class TrackPurchaseAnything : public TrackShopPurchse {
  void OnItemPurchased(const tessel::PurchaseItemResponse* response) override;
};

// The second argument puts TrackShopPurchse beneath LeadsTo: the hook stays the same while the
// screen changes from Shop to DailyOffers.
class TrackClaimFreeDailyItem : public LeadsTo<MissionWays::Screen::DailyOffers, TrackShopPurchse> {
  void OnItemPurchased(const tessel::PurchaseItemResponse* response) override;
};

class TrackPurchaseChests : public LeadsTo<MissionWays::Screen::Chests, TrackShopPurchse> {
  void OnItemPurchased(const tessel::PurchaseItemResponse* response) override;
};

class TrackPurchaseDailyItems : public LeadsTo<MissionWays::Screen::DailyOffers, TrackShopPurchse> {
  void OnItemPurchased(const tessel::PurchaseItemResponse* response) override;
};

}  // namespace game
