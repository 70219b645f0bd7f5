#pragma once

#include <variant>

#include "backend/protocol/Leaderboards.h"
#include "engine/graphics/Sprite.h"
#include "engine/world/Routine.h"
#include "foundation/core/MonoSingleton.h"

namespace game {

struct MatchResultMessage;

namespace tessel {
class Leaderboards;
struct ErrorResponse;
}  // namespace tessel

// The way to the backend's leaderboards, over all scenes: it posts the player's scores after each match, keeps what was
// read for a while, and fetches avatars.
class LeaderboardClient : public MonoSingleton<LeaderboardClient> {
  DESCRIBED(LeaderboardClient, MonoSingleton<LeaderboardClient>)

 public:
  static constexpr double MAX_CACHE_AGE = 1200;  // s

  struct CachedResult {
    int64_t utc = 0;
    std::variant<tessel::GetLeaderboardResponse, tessel::GetLeaderboardHistogramResponse> value;

    double Age() const;
  };

  std::unordered_map<uint32_t, CachedResult> CachedResults;  // by the request's hash
  Map<Text, Ref<Sprite>> CachedAvatars;                      // by address; both end with the scene
  Event<Text, Ref<Sprite>> OnAvatarDownloaded;

  static tessel::Leaderboards& Backend();

  // A reply that is young enough comes at once.
  void GetLeaderboard(float maxAgeSeconds, const tessel::GetLeaderboardRequest& request,
                      const Callback<tessel::GetLeaderboardResponse>& callback,
                      const Callback<tessel::ErrorResponse>& errorCallback = {});
  void GetLeaderboardHistogram(float maxAgeSeconds, const tessel::GetLeaderboardHistogramRequest& request,
                               const Callback<tessel::GetLeaderboardHistogramResponse>& callback,
                               const Callback<tessel::ErrorResponse>& errorCallback = {});
  void DownloadAvatar(const Text& url);  // another player chose it: only small pictures, by https and from outside
  static inline PerWorld<bool> IsAnyAvatarAllowed;  // for tests, whose pictures come from this device

  void OnFirstFrame() override;

 private:
  void OnMatchResultReceived(const MatchResultMessage* result);
  void PostTotals(const Text& heroId);
  void OnActiveSceneChanged();
  template <class Response>
  bool TryAnswer(uint32_t key, float maxAgeSeconds, const Callback<Response>& callback);
  template <class Response>
  Callback<Response> Caching(uint32_t key, const Callback<Response>& callback);
  Routine FetchAvatars();
  void KeepAvatar(const Text& url, const Picture& picture);

  List<Text> queuedAvatars;
  Text m_FetchedAvatar;  // under way
  bool m_AreTotalsDue = false;
};

}  // namespace game
