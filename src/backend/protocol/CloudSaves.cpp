/*
 * Registers the cloud save messages under "Tessel.Shared.Queries", a name shared with direct
 * messages and the economy.
 */
#include "backend/protocol/CloudSaves.h"

namespace game::tessel {

REGISTER_PROTOCOL("Tessel.Shared.Queries", CloudSaveRequest, LoadCloudSaveRequest, LoadCloudSaveResponse,
                  RetrieveCloudSaveKeysRequest, RetrieveCloudSaveKeysResponse, DeleteCloudSaveKeysRequest)

}  // namespace game::tessel
