/*
 * Offers reads of leaderboards, writes of scores and descriptions, and the conversion of
 * description values. Answers come through callbacks, and no board is cached, so each complete
 * read asks the backend again.
 */
#pragma once

#include "backend/client/TesselClient.h"
#include "backend/protocol/Leaderboards.h"

namespace game::tessel {

class Leaderboards : public Module<TesselClient> {
 public:
  using Module::Module;

  // Incomplete requests fail at once, with a BadRequest.
  void GetLeaderboard(GetLeaderboardRequest request, Callback<GetLeaderboardResponse> callback = {},
                      Callback<ErrorResponse> errorCallback = {});
  // Needs an entityId besides type and name.
  void GetLeaderboardAroundEntity(GetLeaderboardAroundEntityRequest request,
                                  Callback<GetLeaderboardAroundEntityResponse> callback = {},
                                  Callback<ErrorResponse> errorCallback = {});
  // Needs a granularity above 0 besides type and name.
  void GetLeaderboardHistogram(GetLeaderboardHistogramRequest request,
                               Callback<GetLeaderboardHistogramResponse> callback = {},
                               Callback<ErrorResponse> errorCallback = {});

  // Unlike the reads, this and the two below aren't checked for completeness before they are sent.
  void PostLeaderboardScore(Text leaderboardType, Text leaderboardName, Text entityId, float score,
                            Callback<OkResponse> callback = {}, Callback<ErrorResponse> errorCallback = {});
  // Text values must be turned into Bytes first, for which EncodeString serves.
  void PostLeaderboardEntityDescription(Text entityId, Map<Text, Bytes> description, Callback<OkResponse> callback = {},
                                        Callback<ErrorResponse> errorCallback = {});
  void RemoveLeaderboardScore(Text leaderboardType, Text leaderboardName, Text entityId,
                              Callback<OkResponse> callback = {}, Callback<ErrorResponse> errorCallback = {});

  // Values of descriptions.
  static Bytes EncodeString(const Text& value);
  static Text DecodeString(const Bytes& value);  // throws FormatFault

 private:
  // Sends a complete request, moving it and both callbacks out of the caller's variables;
  // otherwise calls errorCallback at once.
  template <class TRequest>
  void Read(bool isComplete, TRequest& request, Callback<typename TRequest::Reply>& callback,
            Callback<ErrorResponse>& errorCallback);
};

}  // namespace game::tessel
