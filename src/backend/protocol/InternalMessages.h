#pragma once

#include "backend/protocol/Message.h"

namespace game::tessel {

// What the library says by itself.
enum class InternalErrorCode { Unknown = 0, Unauthorized = 401, RequestTimeout = 408, TooManyRequests = 429 };
ENUM_NAMES(InternalErrorCode, Unknown, Unauthorized, RequestTimeout, TooManyRequests)

// What the backend says. Requests about groups may also fail with a GroupErrorCode.
enum class ErrorCode {
  Unknown = 0,
  BadRequest = 400,
  Unauthorized = 401,
  Forbidden = 403,
  RequestTimeout = 408,
  Locked = 423,
  TooManyRequests = 429,
  ReadAccessForbidden = 4032,
  WriteAccessForbidden = 4033
};
ENUM_NAMES(ErrorCode, Unknown, BadRequest, Unauthorized, Forbidden, RequestTimeout, Locked, TooManyRequests,
           ReadAccessForbidden, WriteAccessForbidden)

struct ErrorMessage : Message {
  DESCRIBED(ErrorMessage, Message)
  KEY(0, code, int) = 0;
  KEY(1, message, Text);

  Text ToText() const;
};

// The answer to any request that failed.
struct ErrorResponse : Response {
  DESCRIBED(ErrorResponse, Response)
  KEY(1, code, int) = 0;
  KEY(2, message, Text);
  KEY(3, data, Bytes);

  Text ToText() const;
};

struct PingMessage : Message {
  DESCRIBED(PingMessage, Message)
  KEY(0, timestamp, double) = 0;  // by the sender's clock
};

struct PongMessage : Message {
  DESCRIBED(PongMessage, Message)
  KEY(0, timestamp, double) = 0;  // the ping's
};

// "Expect no word from me for so long."
struct PasueKeepAliveMessage : Message {
  DESCRIBED(PasueKeepAliveMessage, Message)
  KEY(0, seconds, double) = 0;
};

// The same may be asked again in a moment.
bool IsRefusedForNow(const ErrorResponse& error);
bool IsLostOrRefusedForNow(const ErrorResponse& error);

template <class Code>
ErrorMessage ToMessage(Code code, Text message = {}) {
  return {.code = int(code), .message = std::move(message)};
}
template <class Code>
ErrorResponse ToResponse(Code code, Text message = {}, Bytes data = {}) {
  return {.code = int(code), .message = std::move(message), .data = std::move(data)};
}

}  // namespace game::tessel
