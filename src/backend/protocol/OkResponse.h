/*
 * An answer that adds no fields of its own to Response.
 */
#pragma once

#include "backend/protocol/Message.h"

namespace game::tessel {

struct OkResponse : Response {
  DESCRIBED(OkResponse, Response)
};

}  // namespace game::tessel
