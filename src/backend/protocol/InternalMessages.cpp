/*
 * Registers the connection's own messages, words errors for people to read, and tells which
 * failures are worth another try.
 */
#include "backend/protocol/InternalMessages.h"

#include "engine/base/Format.h"

namespace game::tessel {

REGISTER_PROTOCOL("Tessel.Messaging.InternalMessages", ErrorMessage, ErrorResponse, PingMessage, PongMessage,
                  PasueKeepAliveMessage)

Text ErrorMessage::ToText() const {
  Text text = Format("ErrorCode : {0}", InternalErrorCode(code));
  return message.IsEmpty() ? text : text + "\nMessage : " + message;
}

Text ErrorResponse::ToText() const {
  // Prints the bare number, since the code may come from ErrorCode or GroupErrorCode.
  Text text = Format("ErrorCode ({0})", code);
  return message.IsEmpty() ? text : text + " Message : " + message;
}

bool IsRefusedForNow(const ErrorResponse& error) {
  using enum ErrorCode;
  // Group codes such as 101 match none of these four, so they count as final.
  auto code = ErrorCode(error.code);
  return code == Unknown || code == Unauthorized || code == Locked || code == TooManyRequests;
}

bool IsLostOrRefusedForNow(const ErrorResponse& error) {
  // Adds 408, where no answer came in time, to the refusals above.
  return error.code == int(ErrorCode::RequestTimeout) || IsRefusedForNow(error);
}

}  // namespace game::tessel
