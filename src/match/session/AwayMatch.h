#pragma once

#include "engine/base/Text.h"
#include "foundation/core/Engine.h"
#include "net/EndReason.h"

namespace game {

enum class AwayState {
  None,       // or a new match is made, for which he hasn't set out
  Called,     // he is on his way in
  In,         // for the first time
  Returning,  // he is on his way back
  Back,       // in again
  Refused,    // he never got in
  Lost,       // he was in, and his line has ended
  Left,       // by himself: he isn't taken back
  Gone,       // it is over, though his line may not know it yet
};

// What still names the match. Without a line to the backend nobody knows, and it is worth a try.
enum class AwayWitness { Nobody, Room, Ticket, Unknown };

enum class WayOut {
  Back,
  BackAfterPause,
  Home,          // where he reads why
  HomeSilently,  // he knows why
  HomeAdvised,   // where he reads that a network blocks the way to this server
};

// The player's latest match at somebody else's server: how he stands to it, and whether he comes back. It hears what
// happens and says where he goes; the GameServerConnector leads him there.
class AwayMatch {
 public:
  AwayState State() const { return m_State; }
  const Text& Endpoint() const { return m_Endpoint; }
  bool IsUnderWay() const { return m_State >= AwayState::Called && m_State <= AwayState::Back; }
  bool IsUnderWayTo(const Text& endpoint) const { return IsUnderWay() && endpoint == m_Endpoint; }
  bool HasLeft(const Text& endpoint) const { return m_State == AwayState::Left && endpoint == m_Endpoint; }
  bool MayGoOn(AwayWitness witness) const;
  bool IsDead(double lastHeard) const;  // which his line would notice much later

  void OnMade() { *this = {}; }  // another one, perhaps with the same endpoint
  void OnCalled(const Text& endpoint);
  void OnIn();
  void OnLineEnded(net::EndReason why);
  void OnGone();           // by the backend's word
  void OnOtherExpected();  // perhaps with the same endpoint: it doesn't matter that he has left this one
  void NoticeSleep();      // each frame
  WayOut FindWayOut(net::EndReason why, AwayWitness witness);

 private:
  AwayState m_State = AwayState::None;
  Text m_Endpoint;
  double m_Since = 0;  // real time at which it was called, or gone
  int m_Returns = 0;   // that were tried
  double m_Awake = 0;  // real time of the latest frame
};

}  // namespace game
