#pragma once

#include "foundation/core/Engine.h"

namespace game {

enum class SearchState {
  None,
  Asked,      // for a ticket, which is on its way
  CutOff,     // since then: did the backend hear him?
  TakenBack,  // before the ticket came
  Searching,
  Cancelling,   // until the backend has heard it
  CallingBots,  // he has waited long enough, and still can join others
  Found,        // for as long as his ticket names the match
};

enum class SearchEvent {
  Begun,
  Cancelled,
  TicketChanged,
  MatchMade,
  Answered,  // the latest question to the backend
  Refused,   // or never answered
  LoggedIn,
  PauseOver,
  BotsCalled,
  BotsRefused,
};

// How his ticket stands at that moment.
enum class HeldTicket {
  None,
  Unknown,   // he has no line to the backend
  Open,      // until there is a match
  Unwanted,  // open, though he is in a room
  Led,       // open, and only his leader may cancel it
  Matched,
};

enum class SearchStep {
  Rest,
  AskForTicket,
  FindTicket,  // there may be one
  CancelTicket,
  CancelLater,
};

// How far the player and the backend agree on his search. It hears what happens and says what follows; MatchSearch asks
// the backend.
class SearchCourse {
 public:
  SearchState State() const { return m_State; }
  double StartedAt() const { return m_StartedAt; }
  bool IsInsistedOn() const;
  void Insist();
  SearchStep On(SearchEvent event, HeldTicket ticket);

 private:
  SearchStep Begin();
  SearchStep AskAgain(HeldTicket ticket);
  SearchStep Cancel(HeldTicket ticket);
  SearchStep Follow(HeldTicket ticket);
  SearchStep Enter(SearchState state, SearchStep step = SearchStep::Rest);

  SearchState m_State = SearchState::None;
  int m_Starts = 0;        // since all was quiet
  double m_StartedAt = 0;  // the latest of them, in real time
  double m_InsistedAt = 0;
};

}  // namespace game
