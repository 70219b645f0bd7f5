/*
 * Builds and checks the signed parts of logging in. A request carries a key made of time and
 * random characters, with a hash over it that the receiver computes again from the same secret. A
 * device's proof signs a packed statement instead, and an error's data may say what the login
 * still lacks.
 */
#include "backend/protocol/Accounts.h"

#include "backend/protocol/Hashing.h"
#include "backend/protocol/PushMessages.h"
#include "engine/base/MessagePack.h"
#include "foundation/core/Tools.h"
#include "foundation/math/Convert.h"
#include "foundation/math/RandomGenerator.h"
#include "foundation/time/Time.h"
#include "models/UserDataModel.h"

namespace game::tessel {

REGISTER_PROTOCOL("Tessel.Shared.Queries", OkResponse, CombinedDataParams, DeviceProof, LogInObstacle, LogInRequestBase,
                  LogInWithCustomIDRequest, LogInWithDeviceIDRequest, LogInWithFacebookRequest,
                  LogInWithGooglePlayGamesServicesRequest, LogInWithGameCenterRequest, LogInResponse,
                  GetCombinedDataRequest, GetCombinedDataResponse, LinkAccountResponse, LinkFacebookAccountRequest,
                  LinkGooglePlayGamesServicesRequest, LinkGameCenterRequest, LinkDeviceIdRequest, LinkCustomIdRequest,
                  UnlinkFacebookAccountRequest, UnlinkGooglePlayGamesServicesRequest, UnlinkGameCenterRequest,
                  UnlinkDeviceIdRequest, UnlinkCustomIdRequest, UpdateDisplayNameRequest, GetUserSessionsRequest,
                  GetUserSessionsResponse, GetLastUserSessionsRequest, GetLastUserSessionsResponse,
                  ShortenStringRequest, ShortenStringResponse, UnshortenStringRequest, UnshortenStringResponse,
                  LogUserEventRequest)

std::vector<uint8_t> DeviceProof::Statement(const Text& challenge) const {
  std::vector<uint8_t> statement;
  // Signer and verifier must pack the same texts in the same order. The list keeps each text's
  // length, so neighbours can't run into one another.
  Pack(statement, List<Text>{"log-in", challenge, near, far, dialled});
  return statement;
}

LogInObstacle LogInObstacle::Of(const ErrorResponse& error) {
  try {
    if (!error.data.IsEmpty()) return Unpack<LogInObstacle>({error.data.begin(), error.data.end()});
  } catch (const FormatFault&) {}  // of another kind
  return {};
}

void LogInRequestBase::GenerateHash(const Text& secret) {
  // The time goes first, since VerifyHash reads it from before the colon. The hash covers the
  // whole key and so has to be made after it.
  key = Format("{0}:{1}", Time::UtcNow(), RandomGenerator::RandomString(12, Convert::ALPHABET_62));
  hash = Hashing::Sign(key, secret, secret);
}

bool LogInRequestBase::VerifyHash(const Text& secret, int64_t expireDurationMs) const {
  std::vector<Text> parts = key.Split(':');
  if (parts.size() < 2) return false;
  auto signedUtc = Tools::ParseNumber<int64_t>(parts[0]);
  // With a duration of 60,000 at time 1,000,000, keys from 940,000 on still count. A time that
  // can't be parsed ends the check before it is used.
  return signedUtc && *signedUtc >= Time::UtcNow() - expireDurationMs && hash == Hashing::Sign(key, secret, secret);
}

}  // namespace game::tessel
