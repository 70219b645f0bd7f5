#pragma once

#include "engine/base/Event.h"
#include "engine/base/List.h"
#include "engine/base/Shared.h"
#include "foundation/core/ModuleBase.h"

namespace game {

class TesselManager;

namespace tessel {
class Matchmaker;
struct ErrorResponse;
struct SearchFields;
struct Ticket;
struct UserProfile;
}  // namespace tessel

enum class SearchState {
  None,
  Asked,  // for a ticket, which is on its way
  Searching,
  Cancelling,   // until the backend has heard it
  CallingBots,  // he has waited long enough, and still can join others
  Found,        // for as long as his ticket names the match
};

// Is a match being looked for? Whoever begins or ends a search does it here, and whoever must know of one asks here.
class MatchSearch : public ModuleBase<TesselManager> {
 public:
  Event<> OnChanged;  // the state, or the ticket behind it

  SearchState State() const { return m_State; }
  bool IsOn() const { return m_State == SearchState::Searching || m_State == SearchState::CallingBots; }
  bool IsAwaitingMatch() const;  // or the address of the one that is found
  bool IsUndecided() const;      // the backend will say whether it ends: what shows it stays until then
  bool MayCancel() const;        // the leader, and who searches alone
  // Whoever starts for the third time, before his cancels were heard, doesn't mean to cancel with his next taps.
  bool IsInsistedOn() const;

  void Begin(const List<Shared<tessel::UserProfile>>& users, const Shared<tessel::SearchFields>& fields,
             const Callback<tessel::ErrorResponse>& onError);  // unless he has cancelled meanwhile
  void Cancel(const Callback<>& then = {});  // which comes at the first answer, though that may be a refusal
  void CancelAlone(const Callback<>& then);  // a team's goes on
  // Only a ticket that is gone can't get a match too. It may have one already, whose server still can fail.
  void CallBots(const Callback<>& then, const Callback<>& onRefusal);
  void GiveBack(const Text& ticketId);  // of a match that he has left
  void Abandon();                       // a search of his own, or the match that was found

 protected:
  void OnInitialize() override;

 private:
  tessel::Matchmaker& Matchmaker() const;
  const Shared<tessel::Ticket>& Ticket() const;
  void Enter(SearchState state);
  void Follow();
  void Settle() { Enter(Ticket() ? SearchState::Searching : SearchState::None); }
  void AskAgain();
  void CancelUntilHeard(const Callback<>& then = {});

  SearchState m_State = SearchState::None;
  bool m_IsAsking = false;  // the answer to the last request for a ticket is still to come
  int m_Request = 0;
  int m_Starts = 0;        // since all was quiet
  double m_StartedAt = 0;  // the latest of them, in real time
  Callback<> m_LastWish;   // to begin
  int m_Attempt = 0;       // to cancel; only the last one is repeated
};

}  // namespace game
