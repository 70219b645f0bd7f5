#include "menu/shared/purchase/Purchases.h"

#include "backend/client/TesselClient.h"
#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/UserData.h"
#include "foundation/core/Tools.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"

namespace game {

namespace {

void RefetchFrom(const Ref<TesselManager>& session) {
  if (!session || !session->Client->Client->Connected()) return;
  if (session->Auth->State.Value != TesselAuth::AuthState::Authenticated) return;
  tessel::CombinedDataParams wanted;
  wanted.userData = wanted.userInventory = true;
  session->User->FetchCombinedData(wanted);
}

}  // namespace

Callback<tessel::ErrorResponse> Purchases::RefetchOnError(Callback<> onFailed) {
  return [onFailed, session = TesselManager::Inst()](const tessel::ErrorResponse&) {
    Tools::SafeInvoke(onFailed);
    RefetchFrom(session);
  };
}

void Purchases::Refetch() { RefetchFrom(TesselManager::Inst()); }

}  // namespace game
