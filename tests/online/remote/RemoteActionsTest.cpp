/*
 * Drives remote actions the way a backend would: JSON texts go into Kim's remote settings, frames
 * run, and the names of logged events are read back from Kim's log lines. A test delivers, lets
 * time pass and compares what was told since the last look, so every look also moves the read
 * position on. The cases cover due times, repeats, run limits that outlive a restart, caps on long
 * lists, broken input and the JSON round trip.
 */
#include "engine/storage/Files.h"
#include "engine/storage/Preferences.h"
#include "engine/world/App.h"
#include "engine/world/Browser.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/TesselTime.h"
#include "online/remote/RemoteAction.h"
#include "online/remote/RemoteActionsManager.h"
#include "services/LocalAnalytics.h"
#include "support/menu/OnlineTest.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

class RemoteActionsTest : public OnlineTest {
 public:
  // The extra text is spliced in before the closing brace, so it must bring its own leading comma,
  // as the result of In does.
  static Text Tell(const Text& name, const Text& more = "") {
    return R"({"Type": "LogFirebaseEvent", "eventName": ")" + name + "\"" + more + "}";
  }
  // Due times are server time in milliseconds. A negative number of seconds gives an action that
  // is already overdue.
  static Text In(double seconds) {
    return Format(R"(, "utc": {0})", TesselTime::ServerUtc() + int64_t(seconds * 1000));
  }
  // The names come joined without a separator, so "12" means that event 1 was logged before event
  // 2. Calling it without using the result just skips what has been logged so far.
  Text Told() {  // since the last time
    const std::string_view start = "Logging Firebase remote event: ";
    Text names = "";
    for (; m_Read < kim.lines.size(); ++m_Read)
      if (kim.lines[m_Read].starts_with(start)) names += kim.lines[m_Read].substr(start.size());
    return names;
  }
  // Each call makes a new settings object, so an update is raised even when the content equals the
  // last one. Settings left out are delivered as empty.
  void Deliver(List<Text> actions, Map<Text, Text> settings = {}) {
    kim->User->RemoteSettings.UpdateValue(
        Shared<RemoteSettings>::Make(RemoteSettings{.settings = settings, .actions = actions}));
  }

  OnlinePlayer& kim = AddPlayer("Kim");
  // Static calls such as Preferences or App reach Kim's world while this lives. It is declared
  // after kim because it is built from kim's world.
  World::Use use{kim.world};

 private:
  size_t m_Read = 0;
};

TEST_F(RemoteActionsTest, RunWhenDueTheEarliestFirst) {
  // The two without a time run in the first frame. The array only releases its items then, so the
  // overdue b (-2 s) and c (-1 s) follow one frame later, sorted by time and not by their place in
  // the list.
  Deliver({Tell("d", In(1)), R"({"Type": "Array", "array": [)" + Tell("c", In(-1)) + "," + Tell("b", In(-2)) + "]}",
           Tell("1"), Tell("2")});
  Frame();
  EXPECT_EQ(Told(), "12");
  Frame();
  EXPECT_EQ(Told(), "bc");
  // Raising the update again for the same settings must not run them again: only d, which becomes
  // due within this second, may still appear.
  kim->User->RaiseAllOnUpdated();
  Run(1);
  EXPECT_EQ(Told(), "d");

  // A repeatCount of 2 means three runs, the first and two repeats, at about 0, 1 and 2 seconds.
  // The looks at 0.9, 1.8 and 2.7 seconds find one each, and the one at 3.6 finds none.
  Deliver({R"({"Type": "Repeating", "repeatCount": 2, "intervalInMilliseconds": 1000, "action": )" + Tell("r") + "}"});
  for (const char* expected : {"r", "r", "r", ""}) {
    Run(0.9);
    EXPECT_EQ(Told(), expected);
  }
  Deliver({R"({"Type": "ApplicationQuit"})"});
  Frame();
  EXPECT_TRUE(App::IsQuitting());
}

TEST_F(RemoteActionsTest, TheBackendsCommandsKeepToTheirLimitOverRestarts) {
  {
    // The list belongs to the backend's files, not Kim's, so the fixture's own world is in use for
    // this block only.
    World::Use atBackend(world);
    Files::WriteText("backend/remote_actions.json",
                     "[" + Tell("x", R"(, "hashId": "x", "executionCountLimit": 2)") + "," +
                         Tell("y", R"(, "hashId": " ", "executionCountLimit": 1)") + "]");
  }
  // The three starts give "xy", "xy" and "y". The count of x survives the restarts and ends it
  // after two runs, while a blank id isn't counted at all, so y runs each time in spite of its
  // limit of 1.
  for (int start = 0; start < 3; ++start) {
    kim.Quit();
    kim.Launch();
    Settle();
  }
  EXPECT_EQ(Told(), "xyxyy");
}

TEST_F(RemoteActionsTest, CountsStandOverNothingElse) {
  // A text stored under the same name as an id is neither read as a count nor overwritten. A
  // number stored under the bare id does count as runs already made, so that action stays silent.
  Preferences::SetText("owed_rewards", "[1]");
  Preferences::SetInt("shown_by_an_earlier_version", 1);
  // All six deliveries come before the next frame, each replacing the settings. The actions of the
  // earlier ones still run, and the second pass adds nothing because every limit is 1.
  for (int i = 0; i < 2; ++i)
    for (const char* id : {"owed_rewards", "ftue_index", "shown_by_an_earlier_version"})
      Deliver({Tell(id, Format(R"(, "hashId": "{0}", "executionCountLimit": 1)", id))});
  Run(0.1);
  EXPECT_EQ(Told(), "owed_rewardsftue_index");
  EXPECT_EQ(Preferences::GetText("owed_rewards"), "[1]");
  EXPECT_FALSE(Preferences::Has("ftue_index"));
}

TEST_F(RemoteActionsTest, LongIdsAreCountedWithoutBeingKept) {
  // The ids differ in their last character only, so a and b are told apart by the whole id, and
  // the second a is still recognised as a repeat.
  const std::string start(700'000, 'x');
  for (const char* end : {"a", "b", "a"})
    Deliver({Tell(end, Format(R"(, "hashId": "{0}", "executionCountLimit": 1)", start + end))});
  Run(0.1);
  EXPECT_EQ(Told(), "ab");
  EXPECT_FALSE(Preferences::Has("remote_action_" + start + "a"));
}

TEST_F(RemoteActionsTest, ALongListFillsNothing) {
  // No interval is given, so nothing but the cap on opened pages holds back the 700 repeats.
  Deliver({R"({"Type": "Repeating", "repeatCount": 700, "action": {"Type": "OpenUrl", "url": "https://a"}})"});
  Run(15);
  EXPECT_EQ(Browser::Opened->Count(), 3);

  auto repeat = [](int count, const Text& item) {
    Text list = item;
    for (int i = 1; i < count; ++i) list += "," + item;
    return list;
  };
  // All 20,000 are due at the same moment, one second from now. They are spread over time, and
  // only 200 of them run in the end.
  Deliver({R"({"Type": "Array", "array": [)" + repeat(20'000, Tell("x", In(1))) + "]}"});
  Run(2.5);
  EXPECT_LE(Told().Size(), 60) << "in three seconds at most";
  Run(10);
  EXPECT_EQ(std::ranges::count(kim.lines, "Logging Firebase remote event: x"), 200);
  // The count above went over all lines without moving the read position, so the x events are
  // skipped here before y is looked for.
  Told();
  Deliver({Tell("y")});
  Run(0.1);
  EXPECT_EQ(Told(), "y") << "once there is room again";

  Ref<UIPopup> popup = UIPopup::Main();
  Transform& lines = *popup->etalonText->GetTransform()->Parent();
  // The parent may already have children, so only the growth is compared: 400 content items add
  // 30.
  const int before = lines.ChildCount();
  Deliver({R"({"Type": "UIPopUp", "content": [)" + repeat(400, R"({"value": "a"})") + "]}"});
  Run(0.1);
  EXPECT_TRUE(popup->IsOpen());
  EXPECT_EQ(lines.ChildCount() - before, 30);
}

TEST_F(RemoteActionsTest, OfALongNameOnlyTheBeginningIsRemembered) {
  // In UTF-8 this letter takes two bytes. The name kept is this letter and 99 x, so the cut comes
  // after 100 characters and not after 100 bytes.
  const std::string start = "é";
  Deliver({Tell(start + std::string(700'000, 'x'))});
  Frame();
  const Text name = start + std::string(99, 'x');
  EXPECT_EQ(Told(), name);
  EXPECT_EQ(services::LocalAnalytics::Current->events.back().name, name);
}

TEST_F(RemoteActionsTest, TheBackendOpensNoPageAfterPageWhileThePlayerOpensAny) {
  // Asked for once a second over 130 seconds, the page opens three times in all.
  auto send = [&] { Deliver({R"({"Type": "OpenUrl", "url": "https://a"})"}); };
  for (int second = 0; second < 130; ++second) {
    send();
    Run(1);
  }
  EXPECT_EQ(Browser::Opened->Count(), 3);
  // Pages opened directly, as by a tap, pass the limit: 3 + 5 = 8. After a minute without requests
  // a delivered one opens again, which makes 9.
  for (int tap = 0; tap < 5; ++tap) Browser::Open("https://example.org/terms");
  EXPECT_EQ(Browser::Opened->Count(), 8);
  Run(60);
  send();
  Run(0.1);
  EXPECT_EQ(Browser::Opened->Count(), 9);
}

TEST_F(RemoteActionsTest, BrokenOnesStopNoOthers) {
  for (const char* line : {"No JSON", "Action is null", "not defined in Dictionary [popup]", "can't schedule",
                           "wanted a number", "popUpType", "Event name is null"})
    kim.ExpectLine(line);
  // The two good events stand at the end, so they are told only if none of the broken entries
  // before them stops the list.
  Deliver({"{", "", R"({"Type": "popup"})", Tell("late", R"(, "utc": [])"), R"({"Type": "UIPopUp", "popUpType": 9})",
           R"({"Type": "Array"})", R"({"Type": "OpenUrl", "url": "file:///etc/passwd"})",
           R"({"Type": "LogFirebaseEvent", "eventName": " "})", R"({"Type": "LogFirebaseEvent", "eventName": "hello"})",
           Tell("fine")});
  Run(0.2);
  EXPECT_EQ(Told(), "hellofine");
}

TEST_F(RemoteActionsTest, NestedCommandsAreWrittenAsTheyAreRead) {
  auto read = [](const Text& json) { return FromJson<RemoteActionJsonConverter>(json); };
  // Type comes after the nested buttons here, so reading can't depend on its coming first. The
  // null in the array keeps its place, which is why a is found at index 1 below.
  Text json = ToJson(read(R"({"buttons": [{"style": 2, "action": {"Type": "Array", "array": [null, )" + Tell("a") +
                          R"(]}}], "Type": "UIPopUp", "unknown": 1})"));
  EXPECT_TRUE(json.StartsWith(R"({"Type":"UIPopUp","hashId":null,)")) << json.Str();
  Value button = ParseJson(json)["buttons"][0];
  EXPECT_EQ(button["style"].ToInt(), 2);
  EXPECT_EQ(button["action"]["array"][1]["eventName"].ToText(), "a");
  // Reading and writing the written form once more must change nothing.
  EXPECT_EQ(ToJson(read(json)), json);
}

TEST_F(RemoteActionsTest, TheRecorderStartsOnceWhenItIsSwitchedOn) {
  RemoteActionsManager& manager = *RemoteActionsManager::Inst();
  // The prefab has to be set before the switch is delivered, since the recorder is made from it
  // under the manager. The second "true" finds one there and adds none.
  manager.gameplayRecorderPrefab = NewObject("Recorder");
  Deliver({}, {{"record_gameplay", "false"}});
  EXPECT_EQ(manager.GetTransform()->ChildCount(), 0);
  for (int i = 0; i < 2; ++i) Deliver({}, {{"record_gameplay", "true"}});
  EXPECT_EQ(manager.GetTransform()->ChildCount(), 1);
}

}  // namespace
}  // namespace game
