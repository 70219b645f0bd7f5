/*
 * Brings the answers to GetCombined and the pushed messages together in one event, so listeners
 * need not care which it was.
 */
#include "backend/client/modules/UserData.h"

#include "backend/client/messaging/NetworkClient.h"
#include "backend/protocol/PushMessages.h"

namespace game::tessel {

UserData::UserData(TesselClient& manager) : Module(manager) {
  GetCombined.OnResponse.Add(this, [this](const GetCombinedDataResponse& response) {
    // An answer may come without a result; then nothing is raised.
    if (response.result) OnCombinedDataMessage.Raise(*response.result);
  });
  manager.Client->Messages.AddListener<CombinedDataMessage>(
      this, [this](int, const CombinedDataMessage& message) { OnCombinedDataMessage.Raise(message); });
}

}  // namespace game::tessel
