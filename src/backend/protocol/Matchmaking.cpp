/*
 * Registers the matchmaking messages together with the plain records nested in them, such as
 * Ticket and SearchFields.
 */
#include "backend/protocol/Matchmaking.h"

namespace game::tessel {

REGISTER_PROTOCOL("Tessel.Shared.Queries", SearchFields, UserProfile, AssignedMatch, Ticket, CreateTicketRequest,
                  CreateTicketResponse, FetchTicketRequest, FetchTicketResponse, CancelTicketRequest,
                  CancelTicketResponse, UnassignTicketRequest, UnassignTicketResponse)

}  // namespace game::tessel
