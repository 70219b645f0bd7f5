#include "backend/protocol/Accounts.h"

#include "backend/protocol/Hashing.h"
#include "backend/protocol/PushMessages.h"
#include "foundation/core/Tools.h"
#include "foundation/math/Convert.h"
#include "foundation/math/RandomGenerator.h"
#include "foundation/time/Time.h"
#include "models/UserDataModel.h"

namespace game::tessel {

REGISTER_PROTOCOL("Tessel.Shared.Queries", OkResponse, CombinedDataParams, LogInRequestBase, LogInWithCustomIDRequest,
                  LogInWithDeviceIDRequest, LogInWithFacebookRequest, LogInWithGooglePlayGamesServicesRequest,
                  LogInWithGameCenterRequest, LogInResponse, GetCombinedDataRequest, GetCombinedDataResponse,
                  LinkAccountResponse, LinkFacebookAccountRequest, LinkGooglePlayGamesServicesRequest,
                  LinkGameCenterRequest, LinkDeviceIdRequest, LinkCustomIdRequest, UnlinkFacebookAccountRequest,
                  UnlinkGooglePlayGamesServicesRequest, UnlinkGameCenterRequest, UnlinkDeviceIdRequest,
                  UnlinkCustomIdRequest, UpdateDisplayNameRequest, GetUserSessionsRequest, GetUserSessionsResponse,
                  GetLastUserSessionsRequest, GetLastUserSessionsResponse, ShortenStringRequest, ShortenStringResponse,
                  UnshortenStringRequest, UnshortenStringResponse, LogUserEventRequest)

void LogInRequestBase::GenerateHash(const Text& secret) {
  key = Format("{0}:{1}", Time::UtcNow(), RandomGenerator::RandomString(12, Convert::ALPHABET_62));
  hash = Hashing::Sign(key, secret, secret);
}

bool LogInRequestBase::VerifyHash(const Text& secret, int64_t expireDurationMs) const {
  std::vector<Text> parts = key.Split(':');
  if (parts.size() < 2) return false;
  auto signedUtc = Tools::ParseNumber<int64_t>(parts[0]);
  return signedUtc && *signedUtc >= Time::UtcNow() - expireDurationMs && hash == Hashing::Sign(key, secret, secret);
}

}  // namespace game::tessel
