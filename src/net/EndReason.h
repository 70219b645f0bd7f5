#pragma once

#include "engine/base/Names.h"

namespace net {

// Why a connection ended. Peers tell each other the number with their goodbye: new ones go to the end.
enum class EndReason : uint8_t {
  Lost,          // there was no goodbye, or one without a reason
  Left,          // the client went by itself
  Full,          // the host has no place left
  Expelled,      // the host doesn't want it
  Ended,         // the match is over
  OtherVersion,  // the two would misunderstand each other
};
ENUM_NAMES(EndReason, Lost, Left, Full, Expelled, Ended, OtherVersion)

inline EndReason ToEndReason(uint32_t sent) {
  return sent <= uint32_t(EndReason::OtherVersion) ? EndReason(sent) : EndReason::Lost;
}

}  // namespace net
