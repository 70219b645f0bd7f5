/*
 * Keeps small pieces of data for each player, as rows of user, key and value. The handlers serve
 * only the player of the session, and the backend's own code can use Read and Write directly. Save
 * goes through Write, which keeps the limits.
 */
#include "backend/local/accounts/CloudSaves.h"

#include "backend/local/LocalBackend.h"
#include "backend/protocol/CloudSaves.h"

namespace game::tessel {
namespace {

constexpr int kMostKeys = 32, kMostBytes = 64 * 1'024;  // of a player

// An empty id means the player himself.
bool IsOwn(const LocalSession& session, const Text& id) { return id.IsEmpty() || id == session.userId; }

Answer<CloudSaveRequest> Save(LocalBackend& backend, LocalSession& session, const CloudSaveRequest& request) {
  if (!IsOwn(session, request.userId)) return ToResponse(ErrorCode::WriteAccessForbidden);
  if (!CloudSaves::Write(backend.store, session.userId, request.data)) return TooLarge();
  return OkResponse();
}

Answer<LoadCloudSaveRequest> Load(LocalBackend& backend, LocalSession& session, const LoadCloudSaveRequest& request) {
  if (!IsOwn(session, request.userId)) return ToResponse(ErrorCode::ReadAccessForbidden);
  LoadCloudSaveResponse response{.userId = session.userId, .data = Fresh};
  // Keys that he has nothing under are simply absent from the answer.
  for (auto rows = backend.store.Query("SELECT key, value FROM saves WHERE user = ?", {session.userId}); rows.Next();)
    if (request.keys.Contains(rows.TextAt(0))) response.data.Set(rows.TextAt(0), rows.BytesAt(1));
  return response;
}

List<Text> KeysOf(Database& store, const Text& userId) {
  auto keys = List<Text>::Empty();
  for (auto rows = store.Query("SELECT key FROM saves WHERE user = ?", {userId}); rows.Next();)
    keys.Add(rows.TextAt(0));
  return keys;
}

Answer<RetrieveCloudSaveKeysRequest> ListKeys(LocalBackend& backend, LocalSession& session,
                                              const RetrieveCloudSaveKeysRequest& request) {
  if (!IsOwn(session, request.userId)) return ToResponse(ErrorCode::ReadAccessForbidden);
  return RetrieveCloudSaveKeysResponse{.userId = session.userId, .keys = KeysOf(backend.store, session.userId)};
}

Answer<DeleteCloudSaveKeysRequest> Delete(LocalBackend& backend, LocalSession& session,
                                          const DeleteCloudSaveKeysRequest& request) {
  if (!IsOwn(session, request.userId)) return ToResponse(ErrorCode::WriteAccessForbidden);
  // KeysOf has finished its query and holds the keys in a list, so no rows are being read while
  // they are deleted.
  for (const Text& key : KeysOf(backend.store, session.userId))
    if (request.keys.Contains(key))
      backend.store.Run("DELETE FROM saves WHERE user = ? AND key = ?", {session.userId, key});
  return OkResponse();
}

}  // namespace

Bytes CloudSaves::Read(Database& store, const Text& userId, const Text& key) {
  auto rows = store.Query("SELECT value FROM saves WHERE user = ? AND key = ?", {userId, key});
  return rows.Next() ? rows.BytesAt(0) : Bytes();
}

// Counts only after writing, because a replaced key adds none and its old bytes no longer count.
// So on false some rows may be written already, and the caller mustn't keep them.
bool CloudSaves::Write(Database& store, const Text& userId, const Map<Text, Bytes>& data) {
  if (data.Count() > kMostKeys) return false;
  for (auto& [key, bytes] : data) {
    if (key.Size() > limits::kName) return false;
    store.Run("INSERT OR REPLACE INTO saves VALUES (?, ?, ?)", {userId, key, bytes});
  }
  // 32 keys with 65536 bytes together still pass; a 33rd key or one more byte doesn't. Unlike sum,
  // total gives 0 and not null for a player without rows.
  return !store.Number("SELECT count(*) > ? OR total(length(value)) > ? FROM saves WHERE user = ?",
                       {kMostKeys, kMostBytes, userId});
}

void AnswerCloudSaves(LocalBackend& backend) {
  backend.On(&Save);
  backend.On(&Load);
  backend.On(&ListKeys);
  backend.On(&Delete);
}

}  // namespace game::tessel
