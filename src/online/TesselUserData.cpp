/*
 * Hands out what the backend sends of the player: each part of a combined message goes to the
 * container, static store or module that keeps it, and CheckReady is called at the end. A new
 * display name is shown before the backend has agreed to it. Until the answer comes, m_NewName
 * guards it against older data, and a refusal puts the former name back. Answers about linked
 * accounts change Account alone.
 */
#include "online/TesselUserData.h"

#include "backend/client/modules/UserAccounts.h"
#include "backend/client/modules/UserData.h"
#include "backend/protocol/PushMessages.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"
#include "online/social/TesselFriends.h"

namespace game {

void TesselUserData::OnInitialize() {
  tessel::TesselClient& client = *m_Manager->Client;
  tessel::UserAccounts& accounts = *client.Accounts;
  accounts.LinkFacebookAccount.OnResponse.Add(this, &TesselUserData::OnLinkAccountResponse);
  accounts.LinkGameCenter.OnResponse.Add(this, &TesselUserData::OnLinkAccountResponse);
  accounts.LinkPlayServices.OnResponse.Add(this, &TesselUserData::OnLinkAccountResponse);
  // The answer's content isn't needed: that it came is enough to empty the one identity here.
  accounts.UnlinkFacebookAccount.OnResponse.Add(this, [this](const auto&) { Unlink(&UserAccountInfo::facebookId); });
  accounts.UnlinkGameCenter.OnResponse.Add(this, [this](const auto&) { Unlink(&UserAccountInfo::gameCenterId); });
  accounts.UnlinkPlayServices.OnResponse.Add(this, [this](const auto&) { Unlink(&UserAccountInfo::playGamesId); });
  client.Data->OnCombinedDataMessage.Add(this, &TesselUserData::OnCombinedDataMessage);
}

int TesselUserData::TotalTrophies() const {
  int trophies = 0;
  for (const Shared<InventoryHero>& hero : m_Manager->Inventory->Heroes) trophies += hero->trophy;
  return trophies;
}

void TesselUserData::OnCombinedDataMessage(const tessel::CombinedDataMessage& message) {
  // The clock is set first, so that listeners called further down reckon with the server's time.
  TesselTime::SetServerUtcTime(message.serverUtc);
  if (message.userAccount) {
    m_NewName = {};  // a log-in knows what came of it
    // An account without an address leaves the one stored on the device alone.
    if (!message.userAccount->email.IsEmpty()) LocalPlayerInfo::Email.SetValue(message.userAccount->email);
    Account.UpdateValue(message.userAccount);
  }
  // Catalogue and title data go in before user data and inventory, whose listeners may look things
  // up in them.
  if (!message.catalog.IsAbsent()) SharedCatalog::Update(message.catalog);
  if (!message.titleData.IsAbsent()) Title::Update(message.titleData);
  if (message.userData) {
    if (!m_NewName.IsAbsent()) message.userData->displayName = m_NewName;  // they may be older
    // Must come before the inventory's Update, which takes held items off the new counts. The
    // other way round he would see the rewards in his stock before they have been presented.
    m_Manager->Inventory->HoldSeasonRewards(*message.userData);
    Data.UpdateValue(message.userData);
  }
  if (message.userInventory) m_Manager->Inventory->Update(*message.userInventory);
  if (!message.friendProfiles.IsAbsent()) m_Manager->Friends->Update(message.friendProfiles);
  if (message.remoteSettings) RemoteSettings.UpdateValue(message.remoteSettings);
  if (message.shopStorefront) ShopStorefront.UpdateValue(message.shopStorefront);
  m_Manager->CheckReady();
}

void TesselUserData::FetchCombinedData(const tessel::CombinedDataParams& dataParams,
                                       const Callback<tessel::GetCombinedDataResponse>& callback) {
  // Failures go to Unasked, so they are logged and no pop-up opens.
  m_Manager->Client->Data->GetCombined.Execute({.parameters = Shared<tessel::CombinedDataParams>::Make(dataParams)},
                                               callback, m_Manager->Error->Unasked());
}

void TesselUserData::PostDisplayName(const Text& displayName) {
  if (displayName.IsEmpty()) return Log::Error("Display name should be at least 1 character long");
  constexpr int kLongest = 25;
  int units = displayName.Units();
  // Short names are padded with blanks to three units: "A" becomes " A " and "Al" becomes "Al ".
  // Longer ones are cut to 25.
  Text name = units == 1 ? " " + displayName + " " : units == 2 ? displayName + " " : displayName.Cut(kLongest);
  // Compared after the padding, so that posting "Al" again finds "Al " and sends nothing.
  if (!Data.Value || Data.Value->displayName == name) return;
  auto onAnswer = [=, this](const auto&) {
    // If he has chosen another name meanwhile, m_NewName belongs to that request and has to stay
    // until its own answer.
    if (m_NewName == name) m_NewName = {};
  };
  auto takeBack = [=, this, former = Data.Value->displayName](const tessel::ErrorResponse& error) {
    onAnswer(error);
    // Going from Ann to Bob to Eve, a refusal of Bob finds Eve on show and leaves her there.
    if (!Data.Value || Data.Value->displayName != name) return;
    Data.Value->displayName = former;
    Data.RaiseOnUpdated();
  };
  // Both are set before the request goes out, so user data that arrives before the answer gets the
  // new name written into it.
  Data.Value->displayName = m_NewName = name;
  Data.RaiseOnUpdated();
  m_Manager->Client->Accounts->UpdateDisplayName.Execute({.displayName = name}, {this, onAnswer}, {this, takeBack});
}

void TesselUserData::RaiseAllOnUpdated() {
  Account.RaiseOnUpdated();
  Data.RaiseOnUpdated();
  RemoteSettings.RaiseOnUpdated();
  ShopStorefront.RaiseOnUpdated();
}

void TesselUserData::OnLinkAccountResponse(const tessel::LinkAccountResponse& response) {
  if (response.account) Account.UpdateValue(response.account);
}

void TesselUserData::Unlink(Text UserAccountInfo::*identity) {
  // The field is changed in place, so the event has to be raised by hand.
  if (!Account.Value) return;
  *Account.Value.*identity = nullptr;
  Account.RaiseOnUpdated();
}

}  // namespace game
