#pragma once

#include "backend/client/TesselClient.h"
#include "backend/client/messaging/MessageHandler.h"
#include "backend/client/messaging/MessageSerializer.h"
#include "backend/client/modules/DirectMessageInfo.h"
#include "backend/protocol/DirectMessages.h"

namespace game::tessel {

struct DirectMessage;
struct DirectMessageCollection;

// What users write to each other. The backend keeps it unless the options say otherwise.
//   client.DirectMessages->Inbox.AddListener<FriendRequestMessage>(this, &Friends::OnRequest);
//   client.DirectMessages->Send(friendId, TeamInviteMessage{.teamCode = team}, DirectMessageOptions::DoNotStore);
class UserDirectMessages : public Module<TesselClient> {
  using ErrorCallback = Callback<ErrorResponse>;

 public:
  using Handler = MessageHandler<DirectMessageInfo>;

  explicit UserDirectMessages(TesselClient& manager);

  static constexpr int64_t START_UTC = 1'577'836'800'000;  // the numbers count from here on

  Handler Inbox;
  Handler Outbox;  // also hears what is sent, once the backend has it

  // Returns the message's number at once. Other handlers may stand in for those above.
  template <std::derived_from<Message> T>
  int64_t Send(Text targetUser, T message, DirectMessageOptions options, Callback<> callback = {},
               ErrorCallback errorCallback = {}, Ref<Handler> handler = {}) {
    int64_t id = NextMessageId();
    MessageSerializer::RentedWriter stored = MessageSerializer::RentWriter();
    stored->WriteInt64(id);
    MessageSerializer::WriteMessage(*stored, message);
    if (!handler.WasSet()) handler = &Outbox;
    Manager.Request(
        SendDirectMessageRequest{.targetUser = targetUser, .options = options, .messages = {stored->ToArray()}},
        {this,
         [=, message = std::move(message)](const OkResponse&) {
           if (handler) handler->TryInvokeHandler({targetUser, id}, message);
           callback();
         }},
        std::move(errorCallback));
    return id;
  }

  // The stored ones come as if they were sent now. Without partners those of all.
  void FetchInbox(List<Text> partnerIds = {}, int startIndex = 0, int stopIndex = -1, Ref<Handler> handler = {},
                  ErrorCallback errorCallback = {});
  void FetchOutbox(List<Text> partnerIds = {}, int startIndex = 0, int stopIndex = -1, Ref<Handler> handler = {},
                   ErrorCallback errorCallback = {});
  void FetchInboxPartners(Callback<PartnerListResponse> callback, ErrorCallback errorCallback = {});
  void FetchOutboxPartners(Callback<PartnerListResponse> callback, ErrorCallback errorCallback = {});

  void TrimInbox(List<Text> partnerIds, int startIndex, int stopIndex, Callback<OkResponse> callback = {},
                 ErrorCallback errorCallback = {});
  void TrimOutbox(List<Text> partnerIds, int startIndex, int stopIndex, Callback<OkResponse> callback = {},
                  ErrorCallback errorCallback = {});
  void RemoveInboxMessage(Text partnerId, int64_t msgId, Callback<RemoveDirectMessageResponse> callback = {},
                          ErrorCallback errorCallback = {});
  void RemoveOutboxMessage(Text partnerId, int64_t msgId, Callback<RemoveDirectMessageResponse> callback = {},
                           ErrorCallback errorCallback = {});

  // In milliseconds, to the second.
  static int64_t GetMessageUTCTime(int64_t msgId) { return msgId / 1000 * 1000 + START_UTC; }

 private:
  int64_t NextMessageId();
  template <class TRequest>
  void FetchPartners(Callback<PartnerListResponse> callback, ErrorCallback errorCallback);
  template <class TRequest>
  void Fetch(TRequest request, Ref<Handler> handler, ErrorCallback errorCallback);
  void OnUserDirectMessage(int, const DirectMessage& message);

  int m_LastMsgId = 0;  // the last three digits of the last number
};

}  // namespace game::tessel
