#pragma once

#include "engine/base/Json.h"
#include "foundation/core/ModuleBase.h"
#include "models/UserDataModel.h"
#include "online/data/DataContainer.h"

namespace game {

class TesselManager;

namespace tessel {
struct CombinedDataMessage;
struct CombinedDataParams;
struct GetCombinedDataResponse;
struct LinkAccountResponse;
}  // namespace tessel

// What the backend keeps of the player. Whatever it sends comes through here, to be handed on.
class TesselUserData : public ModuleBase<TesselManager> {
 public:
  DataContainer<Shared<UserAccountInfo>> Account;
  DataContainer<Shared<UserDataModel>> Data;
  DataContainer<Shared<game::RemoteSettings>> RemoteSettings;
  DataContainer<Shared<game::ShopStorefront>> ShopStorefront;

  bool IsFetched() const { return Account.HasValue() && Data.HasValue(); }
  int TotalTrophies() const;

  void OnCombinedDataMessage(const tessel::CombinedDataMessage& message);  // what is absent stays as it was
  void FetchCombinedData(const tessel::CombinedDataParams& dataParams,
                         const Callback<tessel::GetCombinedDataResponse>& callback = {});
  void PostDisplayName(const Text& displayName);  // shown at once; made to have 3 to 25 characters
  void RaiseAllOnUpdated();

 protected:
  void OnInitialize() override;

 private:
  void OnLinkAccountResponse(const tessel::LinkAccountResponse& response);
  void Unlink(Text UserAccountInfo::*identity);

  Text m_NewName;  // until the backend has taken it
};

namespace Extensions {

// One of the remote settings; the default when there is none that can be read.
template <class T>
T Get(const Shared<RemoteSettings>& target, const Text& key, T defaultValue) {
  if (const Text* json = target ? target->settings.Find(key) : nullptr)
    Guard("the remote setting " + key, [&] { defaultValue = FromJson<T>(*json); });
  return defaultValue;
}

}  // namespace Extensions

}  // namespace game
