/*
 * Walks through the room screens in one language and saves a picture at each stop, from a failed
 * list to the panels of a full room. KeepAll is a single long path: each step starts from the
 * screen the last one left, so a step can't be moved or dropped alone. The tests check nothing
 * about the pictures themselves.
 */
#include "backend/protocol/Statuses.h"
#include "menu/social/rooms/Host.h"
#include "models/GD.h"
#include "models/TitleSettings.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"

namespace game {
namespace {

struct RoomPicturesTest : Host {
  // Waits until the screen is quiet, so that no picture catches a movement halfway. The language
  // in the name keeps the runs from overwriting each other.
  void Keep(const char* name) {
    AwaitQuiet(me);
    SaveShapes(Format("room-{0}-{1}", name, m_Language).Str());
  }
  void KeepPanel(std::string_view button, const char* name) {
    Tap(button);
    Keep(name);
    Back();
  }
  void KeepAll(const char* language);

  const char* m_Language = "";
};

void RoomPicturesTest::KeepAll(const char* language) {
  Befriend(me, Arrive("Lou"));
  SetLanguage(m_Language = language);
  // Six rooms are added below, one more than a page holds, so the list goes beyond its first page.
  Title::Settings->Room.Value->searchResultPerPage = 5;
  Run(1);
  RefuseNextRequest();
  OpenList(me);
  Answer(me, "Ok");
  Keep("failed");
  Tap("Failed/Button");
  AwaitText(me, "#rooms_none");
  Keep("none");
  Tap("Column/ByCode");
  Keep("code");
  Tap("Dark/Close");
  for (const char* code : {"XK42PA", "WWMM88", "B7QZ3D", "HH29LC", "ZZTOP4", "ZZZ999"})
    Stranger(code, "pp-pb-").country = CountryCode::PL;
  RoomModel& other = Stranger("B7QZ3D");
  other.mode = "football", other.scene = "SoccerYard", other.voiceChat = VoiceChatOption::On;
  Run(15);
  Drag("RoomList/List", {0, -380});
  Keep("list");
  Tap("Column/Filter");
  Tap("Lists/Mode");
  Keep("filters");
  Back();  // the list of modes
  Back();
  Tap("Column/New");
  Keep("create");
  Choose(me, "Mode", 1);
  Choose(me, "Voice", 1);
  Choose(me, "Level", 2);
  Tap("Lists/Arena");
  Keep("arenas");
  Tap("Arena/List/option_0");
  Tap("Create/Confirm");
  AwaitRoom(me);
  AwaitQuiet(me);
  Tap("Room/Action");
  // Saved directly, without the wait in Keep, right after the tap on start.
  Save(Format("room-alone-{0}", language).Str());

  MenuPlayer &kim = Guest("Kim"), &sam = Guest("Samantha the Unbeatable");
  Move(sam, "1_0");
  sam.In([] {
    Social::Rooms().MyStatus->SetCharacterId(GD::IDs::HERO_IDS[3]).SetCharacterLevel(8).SetCharacterTrophies(1250);
    Social::Rooms().PublishMyStatus();
  });
  Tap(Seat("1_1", "Open"));
  Tap("AddBot");
  for (int i = 0; i < 4; ++i)
    Session().Inventory->ModifyItemAmountLocally(GD::IDs::EMOTE_IDS[i], GD::ItemClass::EMOTE, 1, 0);
  Keep("seats");
  for (MenuPlayer* player : {&kim, &sam}) {
    player->Tap("Room/Chat");
    player->Tap("Lines/Write");
  }
  // Both have opened the line to write in but only Kim sends hers, so the picture has a sent
  // message beside somebody still typing.
  Write(kim, "Shall we play one more on the roof after this?");
  kim.Tap("TypingLine/Send");
  Keep("bubbles");
  KeepPanel("Room/Chat", "chat");
  KeepPanel(Seat("1_2", "Open"), "add");
  KeepPanel(Seat("1_0", "Player"), "options");
  Tap("Match/Change");
  Tap("Lists/Level");
  Keep("settings");
  kim.Back();
  // Kim's own screen is pictured only here, so her language is set this late.
  kim.SetLanguage(language);
  kim.Tap(Seat("1_1", "Open"));
  kim.Save(Format("room-guest-{0}", language).Str());
}

TEST_F(RoomPicturesTest, DISABLED_English) { KeepAll("en"); }
TEST_F(RoomPicturesTest, DISABLED_Arabic) { KeepAll("ar"); }
TEST_F(RoomPicturesTest, DISABLED_German) { KeepAll("de"); }

}  // namespace
}  // namespace game
