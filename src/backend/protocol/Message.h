#pragma once

#include "engine/base/Described.h"
#include "foundation/core/Engine.h"

namespace game::tessel {

// What the game and the backend tell each other. Neither sends the name of a class: both make a number of it (see
// TypeIdProvider), so that no class may ever be renamed, misspelt ones included.
//   struct CancelTicketRequest : Request {
//     DESCRIBED(CancelTicketRequest, Request)
//     using Reply = CancelTicketResponse;
//     KEY(1, ticketId, Text);
//   };
//   queries.Request(CancelTicketRequest{.ticketId = id}, ...)
struct Message {
  DESCRIBED(Message)
};

struct Request : Message {
  DESCRIBED(Request, Message)
  KEY(0, QueryId, uint16_t) = 0;  // which the answer bears, too; 0 when none is wanted
};

struct Response : Message {
  DESCRIBED(Response, Message)
  KEY(0, QueryId, uint16_t) = 0;
};

}  // namespace game::tessel

// Registers an area's classes under the names that the backend knows, in the source file. Only messages need them, but
// the records in them may stand in the same list.
//   REGISTER_PROTOCOL("Tessel.Shared.Queries", Ticket, CancelTicketRequest, CancelTicketResponse)
#define REGISTER_PROTOCOL(space, ...) ENGINE_FOR_EACH(GAME_PROTOCOL_CLASS, space, __VA_ARGS__)
#define GAME_PROTOCOL_CLASS(space, Class) REGISTER_AS(Class, space "." #Class);
