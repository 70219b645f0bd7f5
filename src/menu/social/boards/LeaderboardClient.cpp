/*
 * Posts scores, answers reads from a cache or the backend, and downloads avatars one after
 * another. A match result posts what the match itself earned and notes whether totals are due; the
 * response to the reward grant then posts those totals. A read hashes its request, tries
 * CachedResults under that key, and only then asks the backend, whose reply Caching stores on its
 * way to the reader. A change of scene empties both caches and the avatar queue.
 */
#include "menu/social/boards/LeaderboardClient.h"

#include "backend/client/modules/Leaderboards.h"
#include "backend/client/modules/UserInventory.h"
#include "engine/web/WebRequest.h"
#include "engine/world/Resources.h"
#include "engine/world/Workers.h"
#include "foundation/time/Time.h"
#include "match/players/PlayerData.h"
#include "match/presentation/hud/result/FinalResultUI.h"
#include "menu/social/boards/LeaderboardUtility.h"
#include "online/Errands.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"

namespace game {

REGISTER(LeaderboardClient);

namespace {

constexpr const char* kMain = "main";
constexpr double kAvatarTime = 10;  // s
// 1 << 20 is 1048576 bytes for the file; the side limits width and height alike.
constexpr int kAvatarBytes = 1 << 20, kAvatarSide = 1'024;

// Some boards add up, so a score that may have arrived is not sent again.
void Post(const Text& type, const Text& name, int score, double wait = 0) {
  // Only a refusal for now leads to another attempt, after kPause; with any other error the score
  // is dropped. The lambdas copy their values because they may run after Post has returned.
  auto onError = [=](const tessel::ErrorResponse& error) {
    if (tessel::IsRefusedForNow(error)) Post(type, name, score, Errands::kPause);
  };
  auto post = [=] {
    LeaderboardClient::Backend().PostLeaderboardScore(type, name, LocalPlayerInfo::PlayerID(), float(score), {},
                                                      onError);
  };
  Errands::WhenSignedIn(post, wait);
}

// Until he is signed in again there is nobody to ask.
bool CanAsk(const Callback<tessel::ErrorResponse>& errorCallback) {
  if (Errands::IsSignedIn()) return true;
  errorCallback(tessel::ToResponse(tessel::ErrorCode::Unauthorized));
  return false;
}

uint32_t HashOf(const Text& text) { return uint32_t(std::hash<std::string_view>()(text.View())); }
uint32_t HashOf(auto number) { return uint32_t(number); }

// Folds the values from left to right, so their order counts: Mix(1, 2) gives (17 * 31 + 1) * 31 +
// 2 = 16370, but Mix(2, 1) gives 16400. Overflow just wraps, as the type is unsigned.
uint32_t Mix(const auto&... values) {
  uint32_t hash = 17;
  ((hash = hash * 31 + HashOf(values)), ...);
  return hash;
}

// Ids and fields count in any order.
uint32_t KeyOf(const tessel::GetLeaderboardRequest& ask) {
  uint32_t hash = Mix(ask.type, ask.name, ask.version, ask.fromRank, ask.toRank, ask.order, ask.flags);
  for (const Text& id : ask.searchIds) hash += HashOf(id);
  for (const Text& field : ask.descriptionFields) hash += HashOf(field);
  return hash;
}

uint32_t KeyOf(const tessel::GetLeaderboardHistogramRequest& ask) {
  return Mix(ask.type, ask.name, ask.version, ask.fromRank, ask.toRank, ask.granularity, ask.order, ask.flags);
}

// Empty for what is no picture, or too large a one.
Picture DecodeAvatar(const Bytes& file) {
  // The longer side decides: 1024 by 1024 passes, 1025 by 10 comes back empty.
  std::optional<Picture> picture = DecodePicture({file.begin(), file.end()});
  return picture && std::max(picture->width, picture->height) <= kAvatarSide ? *picture : Picture();
}

}  // namespace

tessel::Leaderboards& LeaderboardClient::Backend() { return *TesselManager::Inst()->Client->Leaderboards; }

void LeaderboardClient::OnFirstFrame() {
  FinalResultUI::OnMatchResultReceived->Add(this, &LeaderboardClient::OnMatchResultReceived);
  TesselManager::Inst()->Client->Inventory->GrantMatchReward.OnResponse.Add(
      this, [this](const tessel::GrantMatchRewardResponse& response) { PostTotals(response.heroId); });
  Scenes::OnActiveChanged->Add(this, [this](const Text&, const Text&) { OnActiveSceneChanged(); });
}

void LeaderboardClient::OnActiveSceneChanged() {
  CachedResults.clear();
  queuedAvatars.Clear();
  // The map is emptied before its sprites are unloaded, so no lookup can find one that is going
  // away. The texture goes first because it is reached through the sprite. A download already
  // under way is not cancelled here.
  for (const auto& [url, avatar] : std::exchange(CachedAvatars, {})) {
    Resources::Unload(avatar->texture);
    Resources::Unload(avatar);
  }
}

// ---- Scores

void LeaderboardClient::OnMatchResultReceived(const MatchResultMessage* result) {
  Ref<PlayerData> record = GameplayUtility::FindLocalRecord(*result);
  const PlayerReward* reward = record ? result->RewardOf(record->PlayerID()) : nullptr;
  // No trophies means no changed totals, so nothing will be due when the reward is granted.
  m_AreTotalsDue = reward && reward->trophies != 0;
  if (reward && reward->playerId == result->mvpBonus.playerId) Post(GD::Leaderboards::TYPE_GLOBAL_MVP, kMain, 1);
  if (m_AreTotalsDue) Post(GD::Leaderboards::TYPE_GLOBAL_DAILY, kMain, reward->trophies);
}

// Only once the reward has been granted: before, they would be a match behind.
void LeaderboardClient::PostTotals(const Text& heroId) {
  // Taking the flag clears it, so one result leads to one round of totals, and a grant without a
  // counted result posts nothing.
  if (!std::exchange(m_AreTotalsDue, false)) return;
  TesselManager& session = *TesselManager::Inst();
  int total = session.User->TotalTrophies();
  Post(GD::Leaderboards::TYPE_GLOBAL, kMain, total);
  if (LeaderboardUtility::HasCountry()) Post(GD::Leaderboards::TYPE_LOCAL, LeaderboardUtility::OwnCountry(), total);
  // A hero's board is a global one named by his id; a hero missing from the inventory is skipped.
  if (Shared<InventoryHero> hero = session.Inventory->Heroes.Find(heroId))
    Post(GD::Leaderboards::TYPE_GLOBAL, heroId, hero->trophy);
}

// ---- Reading

double LeaderboardClient::CachedResult::Age() const { return Time::ElapsedSinceUTC(utc); }

template <class Response>
bool LeaderboardClient::TryAnswer(uint32_t key, float maxAgeSeconds, const Callback<Response>& callback) {
  // Every read first drops whatever is older than MAX_CACHE_AGE, so old replies don't pile up
  // while a scene lasts.
  std::erase_if(CachedResults, [](const auto& entry) { return entry.second.Age() > MAX_CACHE_AGE; });
  auto cached = CachedResults.find(key);
  // A clock that was set back gives a negative age, which counts as 0. With a maxAgeSeconds of 0
  // the test therefore never finds a reply young enough, and the caller goes on to ask.
  if (cached == CachedResults.end() || std::max(cached->second.Age(), 0.0) >= maxAgeSeconds) return false;
  const Response* response = std::get_if<Response>(&cached->second.value);
  // The reader gets a copy, because it may itself cause the cache to change. A reply of the other
  // kind under this key makes get_if return null, which counts as a miss.
  if (response) Guard("a leaderboard's reader", [&] { callback(Response(*response)); });
  return response;
}

template <class Response>
Callback<Response> LeaderboardClient::Caching(uint32_t key, const Callback<Response>& callback) {
  // The reply is stored after its reader has run, and stamped with the time of arrival, so its age
  // doesn't include the wait.
  return {this, [=, this](const Response& response) {
            Guard("a leaderboard's reader", [&] { callback(response); });
            CachedResults[key] = {Time::UtcNow(), response};
          }};
}

void LeaderboardClient::GetLeaderboard(float maxAgeSeconds, const tessel::GetLeaderboardRequest& request,
                                       const Callback<tessel::GetLeaderboardResponse>& callback,
                                       const Callback<tessel::ErrorResponse>& errorCallback) {
  uint32_t key = KeyOf(request);
  // The cache is tried before the sign-in, so a kept reply is still readable while signed out.
  // Otherwise CanAsk has already called errorCallback when it returns false.
  if (!TryAnswer(key, maxAgeSeconds, callback) && CanAsk(errorCallback))
    Backend().GetLeaderboard(request, Caching(key, callback), errorCallback);
}

void LeaderboardClient::GetLeaderboardHistogram(float maxAgeSeconds,
                                                const tessel::GetLeaderboardHistogramRequest& request,
                                                const Callback<tessel::GetLeaderboardHistogramResponse>& callback,
                                                const Callback<tessel::ErrorResponse>& errorCallback) {
  uint32_t key = KeyOf(request);
  if (!TryAnswer(key, maxAgeSeconds, callback) && CanAsk(errorCallback))
    Backend().GetLeaderboardHistogram(request, Caching(key, callback), errorCallback);
}

// ---- Avatars

void LeaderboardClient::DownloadAvatar(const Text& url) {
  if (!IsAnyAvatarAllowed && !url.ToLower().StartsWith("https://")) return;
  // An address that is waiting or under way is not queued again; all rows that want it hear of it
  // through the one event.
  if (url == m_FetchedAvatar || queuedAvatars.Contains(url)) return;
  queuedAvatars.Add(url);
  // A non-empty m_FetchedAvatar means that the routine is running and will reach the new address
  // by itself. The queue must be filled first, as the routine ends on an empty one.
  if (m_FetchedAvatar.IsEmpty()) Start(FetchAvatars());
}

Routine LeaderboardClient::FetchAvatars() {
  while (!queuedAvatars.IsEmpty()) {
    m_FetchedAvatar = queuedAvatars.First();
    queuedAvatars.RemoveAt(0);
    auto hosts = IsAnyAvatarAllowed ? WebRequest::Hosts::Any : WebRequest::Hosts::Public;
    WebRequest request = co_await WebRequest::Get(m_FetchedAvatar, kAvatarTime, kAvatarBytes, hosts);
    // A failed download raises no event, so rows keep the picture they have, and the queue goes
    // on.
    if (!request.IsSuccess()) continue;
    // Decoding runs on a worker. The lambdas hold their own copies of the body and the address, so
    // they don't lean on request or m_FetchedAvatar.
    co_await Workers::Run(this, [file = request.Body()] { return DecodeAvatar(file); },
                          {this, [this, url = m_FetchedAvatar](const std::optional<Picture>& picture) {
                             KeepAvatar(url, picture.value_or(Picture()));
                           }});
  }
  // Cleared only once the queue is empty, which lets DownloadAvatar start a new routine.
  m_FetchedAvatar = {};
}

void LeaderboardClient::KeepAvatar(const Text& url, const Picture& picture) {
  if (picture.IsEmpty()) return Log::Error("Unable to get load texture from URL " + url);
  // A sprite already kept for this address stays, as rows may be showing it; the event is raised
  // in either case.
  if (!CachedAvatars.Contains(url)) CachedAvatars.Set(url, Sprite::FromTexture(Texture::Create(picture)));
  OnAvatarDownloaded.RaiseGuarded(url, Ref(*CachedAvatars.Find(url)));
}

}  // namespace game
