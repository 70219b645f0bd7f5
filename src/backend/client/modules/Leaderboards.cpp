/*
 * Turns leaderboard calls into backend requests. The reads pass through one gate that refuses
 * incomplete requests on the device, while posts and removals go out unchecked and leave the
 * judgement to the backend. Two static helpers convert text to and from the bytes that entity
 * descriptions hold.
 */
#include "backend/client/modules/Leaderboards.h"

#include "backend/client/utility/FastReader.h"

namespace game::tessel {
namespace {

// Works for each read request, as they all have a type and a name.
template <class TRequest>
bool IsNamed(const TRequest& request) {
  return !request.type.IsEmpty() && !request.name.IsEmpty();
}

}  // namespace

// The caller works out isComplete before this moves the request away. The template can stay in
// this file because only the methods below use it.
template <class TRequest>
void Leaderboards::Read(bool isComplete, TRequest& request, Callback<typename TRequest::Reply>& callback,
                        Callback<ErrorResponse>& errorCallback) {
  // The error callback runs before the method returns, and nothing is sent.
  if (!isComplete) return errorCallback(ToResponse(ErrorCode::BadRequest));
  Manager.Request(std::move(request), std::move(callback), std::move(errorCallback));
}

void Leaderboards::GetLeaderboard(GetLeaderboardRequest request, Callback<GetLeaderboardResponse> callback,
                                  Callback<ErrorResponse> errorCallback) {
  Read(IsNamed(request), request, callback, errorCallback);
}

void Leaderboards::GetLeaderboardAroundEntity(GetLeaderboardAroundEntityRequest request,
                                              Callback<GetLeaderboardAroundEntityResponse> callback,
                                              Callback<ErrorResponse> errorCallback) {
  // Around an entity the backend needs to know which one, so an empty entityId is refused as well.
  Read(IsNamed(request) && !request.entityId.IsEmpty(), request, callback, errorCallback);
}

void Leaderboards::GetLeaderboardHistogram(GetLeaderboardHistogramRequest request,
                                           Callback<GetLeaderboardHistogramResponse> callback,
                                           Callback<ErrorResponse> errorCallback) {
  // A granularity of 0 or less is refused: with type and name set, 0 ends in BadRequest and 1 is
  // sent.
  Read(IsNamed(request) && request.granularity > 0, request, callback, errorCallback);
}

void Leaderboards::PostLeaderboardScore(Text leaderboardType, Text leaderboardName, Text entityId, float score,
                                        Callback<OkResponse> callback, Callback<ErrorResponse> errorCallback) {
  Manager.Request(PostLeaderboardScoreRequest{.type = std::move(leaderboardType),
                                              .name = std::move(leaderboardName),
                                              .entityId = std::move(entityId),
                                              .score = score},
                  callback, errorCallback);
}

// The description belongs to the entity alone: no leaderboard type or name goes with it.
void Leaderboards::PostLeaderboardEntityDescription(Text entityId, Map<Text, Bytes> description,
                                                    Callback<OkResponse> callback,
                                                    Callback<ErrorResponse> errorCallback) {
  Manager.Request(
      PostLeaderboardEntityDescriptionRequest{.entityId = std::move(entityId), .description = std::move(description)},
      callback, errorCallback);
}

void Leaderboards::RemoveLeaderboardScore(Text leaderboardType, Text leaderboardName, Text entityId,
                                          Callback<OkResponse> callback, Callback<ErrorResponse> errorCallback) {
  Manager.Request(
      RemoveLeaderboardScoreRequest{
          .type = std::move(leaderboardType), .name = std::move(leaderboardName), .entityId = std::move(entityId)},
      callback, errorCallback);
}

// Copies the bytes of the text as they are, without a length or a terminator: "ab" becomes the two
// bytes 0x61 0x62. DecodeString therefore takes the whole value as text.
Bytes Leaderboards::EncodeString(const Text& value) {
  std::string_view text = value;
  return Bytes(std::vector<uint8_t>(text.begin(), text.end()));
}

Text Leaderboards::DecodeString(const Bytes& value) { return FastReader::ToText({value.begin(), value.end()}); }

}  // namespace game::tessel
