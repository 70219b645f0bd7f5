/*
 * Describes tickets in the search for a match and the requests to create, fetch, cancel and
 * unassign them. A ticket groups users with their search fields and gains an assignedMatch when
 * one is found, so a client can fetch it again until that is set. The records have no QueryId;
 * only the requests and responses around them do.
 */
#pragma once

#include "backend/protocol/Message.h"
#include "models/Fresh.h"

namespace game::tessel {

struct SearchFields {
  DESCRIBED(SearchFields)
  KEY(0, doubleArgs, Map<Text, double>) = Fresh;
  KEY(1, stringArgs, Map<Text, Text>) = Fresh;
  // Begins without Fresh, unlike the two maps above.
  KEY(2, tags, List<Text>);  // the modes to choose from
};

struct UserProfile {
  DESCRIBED(UserProfile)
  KEY(0, userId, Text);
};

struct AssignedMatch {
  DESCRIBED(AssignedMatch)
  KEY(0, endpoint, Text);  // "host:port"
};

// Somebody's place in the search for a match.
struct Ticket {
  DESCRIBED(Ticket)
  KEY(0, id, Text);
  KEY(1, timestamp, int64_t) = 0;  // UTC milliseconds, when it was made
  KEY(2, users, List<Shared<UserProfile>>);
  KEY(3, searchFields, Shared<SearchFields>);
  // Null while the search goes on, so test it before reading the endpoint.
  KEY(4, assignedMatch, Shared<AssignedMatch>);  // once there is one
};

struct CreateTicketRequest : Request {
  DESCRIBED(CreateTicketRequest, Request)
  using Reply = struct CreateTicketResponse;
  KEY(1, users, List<Shared<UserProfile>>);
  KEY(2, searchFields, Shared<SearchFields>);
};
struct CreateTicketResponse : Response {
  DESCRIBED(CreateTicketResponse, Response)
  KEY(1, result, Shared<Ticket>);
};

// Has no fields of its own: it names neither a ticket nor a user.
struct FetchTicketRequest : Request {
  DESCRIBED(FetchTicketRequest, Request)
  using Reply = struct FetchTicketResponse;
};
struct FetchTicketResponse : Response {
  DESCRIBED(FetchTicketResponse, Response)
  KEY(1, ticket, Shared<Ticket>);  // absent when the user has none
};

struct CancelTicketRequest : Request {
  DESCRIBED(CancelTicketRequest, Request)
  using Reply = struct CancelTicketResponse;
  KEY(1, ticketId, Text);
};
struct CancelTicketResponse : Response {
  DESCRIBED(CancelTicketResponse, Response)
  KEY(1, ticketId, Text);
  // Read it with exists: false in both means there was no such ticket, while exists alone means it
  // was there but not canceled.
  KEY(2, canceled, bool) = false;
  KEY(3, exists, bool) = false;
};

struct UnassignTicketRequest : Request {
  DESCRIBED(UnassignTicketRequest, Request)
  using Reply = struct UnassignTicketResponse;
  KEY(1, ticketId, Text);
  // Users of that ticket, so one request can cover several of them.
  KEY(2, userIds, List<Text>);
};
struct UnassignTicketResponse : Response {
  DESCRIBED(UnassignTicketResponse, Response)
  KEY(1, ticketId, Text);
  KEY(2, unassigned, bool) = false;
  KEY(3, exists, bool) = false;
};

}  // namespace game::tessel
