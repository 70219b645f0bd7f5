#include "match/session/AwayMatch.h"

#include <sstream>

#include "engine/base/Format.h"
#include "engine/world/Clock.h"
#include "support/TestWorld.h"

namespace game {
namespace {

using enum AwayState;
using net::EndReason;

struct AwayMatchTest : TestWorld {
  AwayMatch match;

  void Pass(double seconds, int64_t clockSet = 0) {  // in one frame; the device's clock is set by so many ms
    Frame();
    match.NoticeSleep();
    Clock::SetUtc(Clock::UtcMs() + clockSet);
    world.Frame(seconds);
    match.NoticeSleep();
  }
  // Words of a life, such as "called in lost". With the end of a line he goes where he is led.
  void Live(const std::string& life) {
    match = {};
    std::istringstream words(life);
    for (std::string word; words >> word;) {
      if (word == "made") match.OnMade();
      if (word == "called") match.OnCalled("host:1");
      if (word == "elsewhere") match.OnCalled("host:2");
      if (word == "in") match.OnIn();
      if (word == "gone") match.OnGone();
      if (word == "silence") Run(6);
      if (word == "night") Pass(8 * 60 * 60);
      if (word == "later") Pass(kStep, 3'600'000);
      if (word == "earlier") Pass(kStep, -3'600'000);
      if (word == "lost") match.FindWayOut(EndReason::Lost, AwayWitness::Ticket);
      if (word == "left") match.FindWayOut(EndReason::Left, AwayWitness::Ticket);
      if (word == "full") match.FindWayOut(EndReason::Full, AwayWitness::Ticket);
      if (word == "expelled") match.FindWayOut(EndReason::Expelled, AwayWitness::Ticket);
    }
  }
};

TEST_F(AwayMatchTest, LeadsBackOrHome) {
  struct Case {
    const char* life;
    EndReason why;
    AwayWitness witness;
    WayOut way;
    AwayState state;
  };
  const Case cases[] = {
      // His line breaks.
      {"called in", EndReason::Lost, AwayWitness::Ticket, WayOut::Back, Returning},
      {"called in", EndReason::Lost, AwayWitness::Room, WayOut::Back, Returning},
      {"called in", EndReason::Lost, AwayWitness::Unknown, WayOut::Back, Returning},
      {"called in", EndReason::Lost, AwayWitness::Nobody, WayOut::Home, Lost},
      {"called in lost called in", EndReason::Lost, AwayWitness::Ticket, WayOut::BackAfterPause, Returning},
      {"called in lost called lost called lost called", EndReason::Lost, AwayWitness::Ticket, WayOut::Home, Lost},
      // While he waited for the next try, the match has ended.
      {"called in expelled", EndReason::Lost, AwayWitness::Nobody, WayOut::Home, Lost},
      // Its server has ended, or he has slept.
      {"called in gone", EndReason::Lost, AwayWitness::Ticket, WayOut::Home, Gone},
      {"called in night", EndReason::Lost, AwayWitness::Unknown, WayOut::Home, Gone},
      // He has set his clock.
      {"called in later", EndReason::Lost, AwayWitness::Ticket, WayOut::Back, Returning},
      {"called in earlier", EndReason::Lost, AwayWitness::Unknown, WayOut::Back, Returning},
      {"called in later night", EndReason::Lost, AwayWitness::Unknown, WayOut::Home, Gone},
      // It has never answered.
      {"called", EndReason::Lost, AwayWitness::Ticket, WayOut::Home, Refused},
      {"called silence", EndReason::Lost, AwayWitness::Ticket, WayOut::HomeAdvised, Refused},
      {"called silence", EndReason::Lost, AwayWitness::Room, WayOut::HomeAdvised, Refused},
      {"called silence", EndReason::Lost, AwayWitness::Unknown, WayOut::Home, Refused},
      {"called silence", EndReason::Lost, AwayWitness::Nobody, WayOut::Home, Refused},  // its backend began anew
      {"called silence gone", EndReason::Lost, AwayWitness::Nobody, WayOut::Home, Gone},
      // It doesn't want him: it believes in his old line, knows him no more, or throws him out.
      {"called", EndReason::Expelled, AwayWitness::Ticket, WayOut::BackAfterPause, Called},
      {"called in lost called", EndReason::Expelled, AwayWitness::Unknown, WayOut::BackAfterPause, Returning},
      {"called in", EndReason::Expelled, AwayWitness::Room, WayOut::HomeSilently, Left},
      {"called in", EndReason::Expelled, AwayWitness::Nobody, WayOut::Home, Lost},
      {"called gone", EndReason::Expelled, AwayWitness::Nobody, WayOut::HomeSilently, Gone},  // from its room, too
      {"called", EndReason::Full, AwayWitness::Ticket, WayOut::Back, Called},
      {"called full called", EndReason::Full, AwayWitness::Ticket, WayOut::BackAfterPause, Called},
      {"called full called full called full called", EndReason::Full, AwayWitness::Ticket, WayOut::Home, Refused},
      {"called", EndReason::OtherVersion, AwayWitness::Ticket, WayOut::Home, Refused},
      // He goes, or it is over.
      {"called", EndReason::Left, AwayWitness::Ticket, WayOut::HomeSilently, Left},
      {"called in", EndReason::Left, AwayWitness::Ticket, WayOut::HomeSilently, Left},
      {"called in gone", EndReason::Left, AwayWitness::Room, WayOut::HomeSilently, Left},
      {"called in", EndReason::Ended, AwayWitness::Ticket, WayOut::Home, Gone},
      // He leaves a match of his own device.
      {"", EndReason::Left, AwayWitness::Nobody, WayOut::HomeSilently, None},
      {"called silence lost", EndReason::Left, AwayWitness::Ticket, WayOut::HomeSilently, Refused},
  };
  for (const Case& tried : cases) {
    SCOPED_TRACE(Format("{0}, {1} {2}", tried.life, tried.why, int(tried.witness)).Str());
    Live(tried.life);
    EXPECT_EQ(match.FindWayOut(tried.why, tried.witness), tried.way);
    EXPECT_EQ(match.State(), tried.state);
  }
}

TEST_F(AwayMatchTest, KnowsWhetherHeIsBack) {
  const std::pair<const char*, AwayState> cases[] = {
      {"called in", In},
      {"called in lost called in", Back},
      {"called expelled called in", In},      // his game was started anew
      {"called in lost made called in", In},  // another match, whose server has the same endpoint
      {"called in lost elsewhere in", In},
      {"called in left called in", In},  // a host that plays match after match
      {"called in gone called in", In},
      {"called in gone in", Gone},
  };
  for (const auto& [life, state] : cases) {
    Live(life);
    EXPECT_EQ(match.State(), state) << life;
  }
}

TEST_F(AwayMatchTest, StaysOutsideWhereHeHasLeftUntilAnotherBegins) {
  Live("called in left gone");
  EXPECT_TRUE(match.HasLeft("host:1"));
  EXPECT_FALSE(match.HasLeft("host:2"));
  match.OnOtherExpected();
  EXPECT_FALSE(match.HasLeft("host:1"));
}

TEST_F(AwayMatchTest, IsDeadOnceTheBackendSaysSoAndItsServerIsSilent) {
  Live("called in silence");
  EXPECT_FALSE(match.IsDead(0));
  match.OnGone();
  Run(3);
  EXPECT_TRUE(match.IsDead(0));
  EXPECT_FALSE(match.IsDead(Clock::Now())) << "it still sends the result";
}

}  // namespace
}  // namespace game
