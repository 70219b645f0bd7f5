/*
 * Lets a handler return either the reply to its request or an error through one type. Both
 * constructors of the wrapper convert implicitly, so the bare reply or an ErrorResponse can be
 * returned as it is, and the class of the message inside tells later which of them it was.
 */
#pragma once

#include "backend/client/messaging/AnyMessage.h"
#include "backend/protocol/InternalMessages.h"

namespace game::tessel {

// The reply to a request, or an error.
struct AnyAnswer : AnyMessage {
  using AnyMessage::AnyMessage;

  // Compares addresses, which relies on there being one class object for each message type.
  bool IsError() const { return &Class() == &ClassOf<ErrorResponse>(); }
  // Ask IsError() first, since a reply is no ErrorResponse.
  const ErrorResponse& Error() const { return As<ErrorResponse>(); }
};

template <class TReply>
struct ReplyOrError : AnyAnswer {
  ReplyOrError(TReply reply) : AnyAnswer(std::move(reply)) {}
  ReplyOrError(ErrorResponse error) : AnyAnswer(std::move(error)) {}
};

template <class TRequest>
using Answer = ReplyOrError<typename TRequest::Reply>;

// The same refusals of many areas.
inline ErrorResponse TooLarge() { return ToResponse(ErrorCode::BadRequest, "It is too large."); }
inline ErrorResponse TooFast() { return ToResponse(ErrorCode::TooManyRequests, "Not so fast."); }
inline ErrorResponse NoRoom() { return ToResponse(ErrorCode::Locked, "The host's disk is full."); }
inline ErrorResponse NoMatchServer() { return ToResponse(ErrorCode::Locked, "There is no match server free."); }
inline ErrorResponse TooManyMatches() { return ToResponse(ErrorCode::Locked, "Too many matches come from one place."); }
inline ErrorResponse NoSuchPlayer() { return ToResponse(ErrorCode::BadRequest, "There is no such player."); }

}  // namespace game::tessel
