#pragma once

#include "backend/local/LocalBackend.h"
#include "backend/local/social/LocalGroups.h"

namespace game::tessel {

// Who may ask what of a group. Changes are told to all members, and so their number is limited.
enum class Access { Member, MemberChanges, LeaderChanges };

// The request of a member about his group.
struct GroupCall {
  LocalGroups& groups;
  LocalGroup& group;
  LocalSession& session;
  LocalBackend& backend;
};

// A game shows the code's name right behind the words.
inline ErrorResponse Refusal(GroupErrorCode code, const Text& why) { return ToResponse(code, why + " "); }

inline ErrorResponse NoSuchGroup() { return Refusal(GroupErrorCode::DoesNotExist, "There is no such team or room."); }
inline ErrorResponse NoSuchMember() { return Refusal(GroupErrorCode::MemberDoesNotExist, "It has no such member."); }
inline ErrorResponse TooManyGroups() { return Refusal(GroupErrorCode::LimitReached, "Leave a group first."); }
inline ErrorResponse IsBarred() { return Refusal(GroupErrorCode::Forbidden, "Its leader has removed you."); }
inline ErrorResponse NoPlace() { return Refusal(GroupErrorCode::MemberLimitReached, "There is no place free."); }

AnyAnswer AnswerMember(LocalBackend& backend, LocalSession& session, LocalGroup* group, Access access,
                       FunctionRef<AnyAnswer(const GroupCall&)> answer);

// Requests about groups name them by `groupId`, those about rooms by `id`.
template <class TRequest>
void OnMember(LocalBackend& backend, Access access, Answer<TRequest> (*answer)(const GroupCall&, const TRequest&)) {
  backend.OnSession(ClassOf<TRequest>(), [=, &backend](LocalSession& session, const AnyMessage& message) {
    const TRequest& request = message.As<TRequest>();
    LocalGroup* group;
    if constexpr (requires { request.groupId; })
      group = backend.groups->Find(request.groupId);
    else
      group = backend.groups->FindRoom(request.id);
    return AnswerMember(backend, session, group, access,
                        [&](const GroupCall& call) -> AnyAnswer { return answer(call, request); });
  });
}

}  // namespace game::tessel
