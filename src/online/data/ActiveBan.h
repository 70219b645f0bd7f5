#pragma once

#include "models/UserDataModel.h"
#include "online/data/TesselTime.h"

namespace game {

// The first of his bans that holds now, or none.
inline Shared<UserBanRecord> ActiveBan(const Shared<UserDataModel>& data) {
  if (!data) return {};
  const int64_t now = TesselTime::ServerUtc();
  auto ban = data->banRecords.Find(
      [=](const Shared<UserBanRecord>& record) { return record && record->startUtc < now && now < record->endUtc; });
  return ban ? *ban : Shared<UserBanRecord>();
}

}  // namespace game
