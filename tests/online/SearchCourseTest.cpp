#include "online/SearchCourse.h"

#include <sstream>

#include "support/TestWorld.h"

namespace game {
namespace {

using enum SearchState;
using enum SearchStep;

struct SearchCourseTest : TestWorld {
  SearchCourse course;

  // Words of a life, such as "begin open answer": how his ticket stands from then on, and what happens. Returns what
  // follows from the last of them.
  SearchStep Live(const std::string& life) {
    static const std::map<std::string, HeldTicket> kTickets = {
        {"none", HeldTicket::None},         {"offline", HeldTicket::Unknown}, {"open", HeldTicket::Open},
        {"unwanted", HeldTicket::Unwanted}, {"led", HeldTicket::Led},         {"matched", HeldTicket::Matched}};
    static const std::map<std::string, SearchEvent> kEvents = {
        {"begin", SearchEvent::Begun},        {"cancel", SearchEvent::Cancelled}, {"news", SearchEvent::TicketChanged},
        {"match", SearchEvent::MatchMade},    {"answer", SearchEvent::Answered},  {"refusal", SearchEvent::Refused},
        {"login", SearchEvent::LoggedIn},     {"pause", SearchEvent::PauseOver},  {"bots", SearchEvent::BotsCalled},
        {"nobots", SearchEvent::BotsRefused},
    };
    course = {};
    HeldTicket ticket = HeldTicket::None;
    SearchStep step = Rest;
    std::istringstream words(life);
    for (std::string word; words >> word;) {
      if (kTickets.contains(word))
        ticket = kTickets.at(word);
      else
        step = course.On(kEvents.at(word), ticket);
    }
    return step;
  }
};

TEST_F(SearchCourseTest, EndsAsHeAndTheBackendWish) {
  struct Case {
    const char* life;
    SearchState state;
    SearchStep step;
  };
  const Case cases[] = {
      // He gets his match, which ends.
      {"begin", Asked, AskForTicket},
      {"begin open news", Asked, Rest},
      {"begin open answer", Searching, Rest},
      {"begin open answer matched match", Found, Rest},
      {"begin open answer matched match cancel", Found, Rest},
      {"begin open answer matched match none news", None, Rest},
      // Nobody has come, or the backend has ended it.
      {"begin open answer none news", None, Rest},
      // He cancels: heard, refused, twice, too late.
      {"begin open answer cancel", Cancelling, CancelTicket},
      {"begin open answer cancel none news", Cancelling, Rest},
      {"begin open answer cancel none news answer", None, Rest},
      {"begin open answer cancel refusal", Cancelling, CancelLater},
      {"begin open answer cancel refusal pause", Cancelling, CancelTicket},
      {"begin open answer cancel cancel", Cancelling, CancelTicket},
      {"begin open answer cancel answer", Searching, Rest},
      {"begin open answer cancel matched match", Found, Rest},
      {"begin open answer cancel matched match refusal", Found, Rest},
      {"begin open answer cancel none answer pause", None, Rest},
      {"cancel", None, Rest},
      // He cancels before the answer.
      {"begin cancel", TakenBack, Rest},
      {"begin cancel cancel", TakenBack, Rest},
      {"begin cancel pause", TakenBack, Rest},
      {"begin cancel open news", TakenBack, Rest},
      {"begin cancel open answer", Cancelling, CancelTicket},
      {"begin cancel refusal", Cancelling, FindTicket},
      {"begin cancel refusal answer", None, Rest},
      {"begin cancel refusal open news", Cancelling, CancelTicket},
      {"begin cancel matched answer", Found, Rest},
      // He starts again before it is heard.
      {"begin cancel begin", Asked, AskForTicket},
      {"begin open answer cancel begin", Asked, AskForTicket},
      {"begin open answer cancel refusal begin pause", Asked, Rest},
      // The start is refused, or its answer lost: there may be a ticket all the same.
      {"begin refusal", Cancelling, FindTicket},
      {"begin refusal answer", None, Rest},
      {"begin refusal refusal", Cancelling, CancelLater},
      {"begin refusal refusal pause", Cancelling, FindTicket},
      {"begin open refusal", Searching, Rest},
      // A match that was made before wants him while he asks for another.
      {"begin matched match", TakenBack, Rest},
      {"begin matched match answer", Found, Rest},
      {"begin matched match none answer", None, Rest},
      // His line breaks, or he sleeps, while he asks.
      {"begin offline login", CutOff, FindTicket},
      {"begin offline login login", CutOff, FindTicket},
      {"begin offline login none answer", Asked, AskForTicket},
      {"begin offline login none refusal", Asked, AskForTicket},
      {"begin offline login open news", Searching, Rest},
      {"begin offline login matched news", Found, Rest},
      {"begin offline login matched news answer", Found, Rest},
      {"begin offline login none cancel", Cancelling, FindTicket},
      {"begin cancel offline login", Cancelling, FindTicket},
      // The same later, or his game is killed: the backend knows.
      {"begin open answer offline news", None, Rest},
      {"begin open answer offline news none login", None, Rest},
      {"begin open answer offline news login open news", Searching, Rest},
      {"begin open answer cancel offline news", Cancelling, Rest},
      {"begin open answer cancel offline news login", Cancelling, FindTicket},
      {"open news", Searching, Rest},
      {"matched news", Found, Rest},
      // His leader's search, which he can't cancel.
      {"led news", Searching, Rest},
      {"led news none news", None, Rest},
      {"begin cancel led answer", Searching, Rest},
      // He is in a room.
      {"unwanted news", Cancelling, CancelTicket},
      {"begin unwanted answer", Cancelling, CancelTicket},
      {"unwanted news answer", Searching, Rest},
      // Bots come in place of others, unless a match is being prepared, or he cancels until they are there.
      {"open news bots", CallingBots, Rest},
      {"open news bots none news", CallingBots, Rest},
      {"open news bots none news login", CallingBots, Rest},
      {"open news bots none news cancel", None, Rest},
      {"open news bots cancel", Cancelling, CancelTicket},
      {"open news bots nobots", Searching, Rest},
      {"open news bots none nobots", None, Rest},
      {"open news bots matched match", Found, Rest},
      {"open news bots offline news", None, Rest},
  };
  for (const Case& tried : cases) {
    SCOPED_TRACE(tried.life);
    EXPECT_EQ(Live(tried.life), tried.step);
    EXPECT_EQ(course.State(), tried.state);
  }
}

TEST_F(SearchCourseTest, ForgetsAWishThatNobodyHasHeardBeforeHeSlept) {
  for (SearchEvent event : {SearchEvent::Answered, SearchEvent::Refused}) {
    Live("begin offline login");
    world.Frame(3'600);
    EXPECT_EQ(course.On(event, HeldTicket::None), FindTicket);
    EXPECT_EQ(course.State(), Cancelling);
  }
}

TEST_F(SearchCourseTest, IsInsistedOnFromTheThirdStartUntilHePausesForASecond) {
  for (const char* life :
       {"begin cancel begin", "begin cancel begin cancel", "begin refusal answer begin cancel begin"}) {
    Live(life);
    EXPECT_FALSE(course.IsInsistedOn()) << life;
  }
  for (const char* life : {"begin cancel begin cancel begin", "begin cancel begin cancel begin login",
                           "begin open answer cancel begin open answer cancel begin"}) {
    Live(life);
    for (int tap = 0; tap < 3; ++tap, Run(0.9)) {
      EXPECT_TRUE(course.IsInsistedOn()) << life;
      course.Insist();
    }
    Run(0.2);
    EXPECT_FALSE(course.IsInsistedOn()) << life;
  }
}

}  // namespace
}  // namespace game
