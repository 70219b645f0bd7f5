#include "engine/storage/Files.h"
#include "engine/storage/Preferences.h"
#include "engine/world/App.h"
#include "engine/world/Device.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/TesselTime.h"
#include "online/remote/RemoteAction.h"
#include "online/remote/RemoteActionsManager.h"
#include "support/menu/OnlineTest.h"

namespace game {
namespace {

class RemoteActionsTest : public OnlineTest {
 public:
  static Text Open(const Text& page, const Text& more = "") {
    return R"({"Type": "OpenUrl", "url": "https://)" + page + "\"" + more + "}";
  }
  static Text In(double seconds) {
    return Format(R"(, "utc": {0})", TesselTime::ServerUtc() + int64_t(seconds * 1000));
  }
  static Text Opened() {
    Text pages = "";
    for (const Text& url : std::exchange(*Device::OpenedUrls, {})) pages += url.Replace("https://", "");
    return pages;
  }
  void Deliver(List<Text> actions, Map<Text, Text> settings = {}) {
    kim->User->RemoteSettings.UpdateValue(
        Shared<RemoteSettings>::Make(RemoteSettings{.settings = settings, .actions = actions}));
  }

  OnlinePlayer& kim = AddPlayer("Kim");
  World::Use use{kim.world};
};

TEST_F(RemoteActionsTest, RunWhenDueTheEarliestFirst) {
  Deliver({Open("d", In(1)), R"({"Type": "Array", "array": [)" + Open("c", In(-1)) + "," + Open("b", In(-2)) + "]}",
           Open("1"), Open("2")});
  Frame();
  EXPECT_EQ(Opened(), "12");
  Frame();
  EXPECT_EQ(Opened(), "bc");
  kim->User->RaiseAllOnUpdated();
  Run(1);
  EXPECT_EQ(Opened(), "d");

  Deliver({R"({"Type": "Repeating", "repeatCount": 2, "intervalInMilliseconds": 1000, "action": )" + Open("r") + "}"});
  for (const char* expected : {"r", "r", "r", ""}) {
    Run(0.9);
    EXPECT_EQ(Opened(), expected);
  }
  Deliver({R"({"Type": "ApplicationQuit"})"});
  Frame();
  EXPECT_TRUE(App::IsQuitting());
}

TEST_F(RemoteActionsTest, TheBackendsCommandsKeepToTheirLimitOverRestarts) {
  {
    World::Use atBackend(world);
    Files::WriteText("backend/remote_actions.json",
                     "[" + Open("x", R"(, "hashId": "x", "executionCountLimit": 2)") + "," +
                         Open("y", R"(, "hashId": " ", "executionCountLimit": 1)") + "]");
  }
  for (int start = 0; start < 3; ++start) {
    kim.Quit();
    kim.Launch();
    Settle();
  }
  EXPECT_EQ(Opened(), "xyxyy");
  EXPECT_EQ(Preferences::GetInt("x", 0), 2);
}

TEST_F(RemoteActionsTest, BrokenOnesStopNoOthers) {
  for (const char* line : {"No JSON", "Action is null", "not defined in Dictionary [popup]", "can't schedule",
                           "wanted a number", "popUpType", "Event name is null"})
    kim.ExpectLine(line);
  Deliver({"{", "", R"({"Type": "popup"})", Open("late", R"(, "utc": [])"), R"({"Type": "UIPopUp", "popUpType": 9})",
           R"({"Type": "Array"})", R"({"Type": "OpenUrl", "url": "file:///etc/passwd"})",
           R"({"Type": "LogFirebaseEvent", "eventName": " "})", R"({"Type": "LogFirebaseEvent", "eventName": "hello"})",
           Open("fine")});
  Run(0.2);
  EXPECT_EQ(Opened(), "fine");
  EXPECT_EQ(std::ranges::count(kim.lines, "Logging Firebase remote event: hello"), 1);
}

TEST_F(RemoteActionsTest, NestedCommandsAreWrittenAsTheyAreRead) {
  auto read = [](const Text& json) { return FromJson<RemoteActionJsonConverter>(json); };
  Text json = ToJson(read(R"({"buttons": [{"style": 2, "action": {"Type": "Array", "array": [null, )" + Open("a") +
                          R"(]}}], "Type": "UIPopUp", "unknown": 1})"));
  EXPECT_TRUE(json.StartsWith(R"({"Type":"UIPopUp","hashId":null,)")) << json.Str();
  Value button = ParseJson(json)["buttons"][0];
  EXPECT_EQ(button["style"].ToInt(), 2);
  EXPECT_EQ(button["action"]["array"][1]["url"].ToText(), "https://a");
  EXPECT_EQ(ToJson(read(json)), json);
}

TEST_F(RemoteActionsTest, TheRecorderStartsOnceWhenItIsSwitchedOn) {
  RemoteActionsManager& manager = *RemoteActionsManager::Inst();
  manager.gameplayRecorderPrefab = NewObject("Recorder");
  Deliver({}, {{"record_gameplay", "false"}});
  EXPECT_EQ(manager.GetTransform()->ChildCount(), 0);
  for (int i = 0; i < 2; ++i) Deliver({}, {{"record_gameplay", "true"}});
  EXPECT_EQ(manager.GetTransform()->ChildCount(), 1);
}

}  // namespace
}  // namespace game
