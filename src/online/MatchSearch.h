#pragma once

#include "engine/base/Event.h"
#include "engine/base/List.h"
#include "engine/base/Shared.h"
#include "foundation/core/ModuleBase.h"
#include "online/SearchCourse.h"

namespace game {

class TesselManager;

namespace tessel {
class Matchmaker;
struct ErrorResponse;
struct SearchFields;
struct Ticket;
struct UserProfile;
}  // namespace tessel

// Is a match being looked for? Whoever begins or ends a search does it here, and whoever must know of one asks here.
class MatchSearch : public ModuleBase<TesselManager> {
 public:
  Event<> OnChanged;  // the state, or the ticket behind it

  SearchState State() const { return m_Course.State(); }
  double StartedAt() const { return m_Course.StartedAt(); }  // in real time; it counts anew when it is asked again
  bool IsOn() const { return State() == SearchState::Searching || State() == SearchState::CallingBots; }
  bool IsWanted() const;         // it is on, or he has asked for it
  bool IsAwaitingMatch() const;  // or the address of the one that is found
  bool IsUndecided() const;      // the backend will say whether it ends: what shows it stays until then
  bool MayCancel() const;        // the leader, and who searches alone
  // Whoever starts for the third time, before his cancels were heard, doesn't mean to cancel with his next taps, until
  // he pauses for a second.
  bool IsInsistedOn() const { return m_Course.IsInsistedOn(); }
  void Insist() { m_Course.Insist(); }  // by one of those taps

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
  HeldTicket Look() const;
  void On(SearchEvent event, const Callback<>& then = {});
  void Do(SearchStep step, const Callback<>& then);

  SearchCourse m_Course;
  int m_Question = 0;  // to the backend; only what is answered to the latest one counts
  // What he has asked for.
  List<Shared<tessel::UserProfile>> m_Users;
  Shared<tessel::SearchFields> m_Fields;
  Callback<tessel::ErrorResponse> m_OnError;
};

}  // namespace game
