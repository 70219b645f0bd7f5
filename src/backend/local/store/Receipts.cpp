/*
 * Lets a repeated request get its first answer again instead of being carried out twice. Find
 * looks for an answer by user, receipt and kind of request, and Keep stores one once the request
 * has succeeded. Requests without a receipt pass through both untouched.
 */
#include "backend/local/store/Receipts.h"

#include "backend/local/Limits.h"
#include "backend/local/sessions/LocalSessions.h"
#include "backend/local/store/Database.h"
#include "backend/protocol/Receipt.h"
#include "backend/protocol/TypeIdProvider.h"
#include "engine/base/MessagePack.h"

namespace game::tessel {
namespace {

Text ReceiptOf(const AnyMessage& request) {
  const Text* receipt = FindReceipt(request.Class(), request.As<Request>());
  return receipt ? *receipt : Text();
}

int KindOf(const AnyMessage& message) { return TypeIdProvider::GetId(message.Class()); }

}  // namespace

// One that was given to another kind of request is none for this one.
std::optional<AnyAnswer> Receipts::Find(const Text& userId, const AnyMessage& request) {
  Text receipt = ReceiptOf(request);
  if (receipt.IsEmpty()) return {};
  // An error rather than nothing, which would let the request be carried out as a new one.
  if (receipt.Size() > limits::kName) return AnyAnswer(TooLarge());
  auto rows = m_Store.Query("SELECT reply, answer FROM receipts WHERE user = ? AND receipt = ? AND request = ?",
                            {userId, receipt, KindOf(request)});
  if (!rows.Next()) return {};
  const ClassInfo* reply = TypeIdProvider::AssemblyFindType(uint16_t(rows.IntAt(0)));
  return reply ? std::optional(AnyAnswer(*reply, rows.BlobAt(1))) : std::nullopt;
}

void Receipts::Keep(const LocalSession& session, const AnyMessage& request, const AnyAnswer& answer) {
  Text receipt = ReceiptOf(request);
  if (receipt.IsEmpty() || answer.IsError()) return;
  std::vector<uint8_t> body;
  Pack(body, answer.Class(), &answer.As<Response>());
  const auto& [userId, device] = std::tie(session.userId, session.device);
  // Fails if this user's receipt is already stored for this kind of request, so Find must have
  // come first.
  m_Store.Run("INSERT INTO receipts (user, receipt, request, reply, answer, device) VALUES (?, ?, ?, ?, ?, ?)",
              {userId, receipt, KindOf(request), KindOf(answer), body, device});
  // The highest numbers are the newest. LIMIT -1 sets no limit and OFFSET skips the newest 20, so
  // the 21st and older go. IS, unlike =, also matches a null device.
  m_Store.Run(
      "DELETE FROM receipts WHERE number IN (SELECT number FROM receipts WHERE user = ? AND device IS ? "
      "ORDER BY number DESC LIMIT -1 OFFSET ?)",
      {userId, device, kKept});
  m_Store.Run(
      "DELETE FROM receipts WHERE number IN (SELECT number FROM receipts WHERE user = ? "
      "ORDER BY number DESC LIMIT -1 OFFSET ?)",
      {userId, kMostOfPlayer});
}

}  // namespace game::tessel
