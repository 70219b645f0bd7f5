/*
 * Puts one player on two devices at once against a local backend and checks what each of them
 * shows and holds. A second device brings up a notice on the first, but not over a popup or an
 * advertisement that is already there. The device touched last is the one in use and the other
 * turns idle, which also decides whose match ticket a returning device gets back. Run and Settle
 * let messages travel before anything is checked.
 */
#include "backend/client/modules/Matchmaker.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/matches/LocalTickets.h"
#include "engine/world/Device.h"
#include "online/TesselManager.h"
#include "online/TesselPresence.h"
#include "support/menu/OnlineTest.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizedText.h"
#include "ui/windows/Attention.h"
#include "ui/windows/UIPopup.h"
#include "ui/windows/UIPopupButton.h"

namespace game {
namespace {

struct DevicesTest : OnlineTest {
  void Touch(OnlinePlayer& device) {
    Run(3);  // no device says sooner that he has taken it up
    // The second of running afterwards lets the touch reach the backend and the other device, so a
    // caller can check both as soon as this returns.
    device.In([] { Input::Press(1, {}), Input::Release(1); });
    Run(1);
  }
};

// True only if the popup is open and one of its texts is exactly this one; a closed popup that
// still holds the text counts as no.
bool Asks(OnlinePlayer& player, std::string_view text) {
  return player.In([=] {
    auto shown = UIPopup::Main()->GetAllInChildren<LocalizedText>();
    return UIPopup::Main()->IsOpen() &&
           shown.Find([=](const Ref<LocalizedText>& each) { return each->GetTextValue() == text; });
  });
}

TEST_F(DevicesTest, WordOfAnotherOneWaitsForWhatThePlayerReads) {
  OnlinePlayer& phone = AddPlayer("Kim");
  const Text notice = phone.In([] { return Localization::Translate("#multiple_sessions_detected"); });
  phone.In([] { UIPopup::Main()->Clear().AddTextValue("You are banned").AddButton("Quit").Open(); });
  AddDevice(phone);
  Run(2);
  EXPECT_TRUE(Asks(phone, "You are banned"));
  phone.In([] { UIPopup::Main()->Close(); });
  Run(1);
  EXPECT_TRUE(Asks(phone, notice.View()));
}

TEST_F(DevicesTest, WordOfAnotherOneWaitsForTheEndOfAnAdvertisement) {
  OnlinePlayer& phone = AddPlayer("Kim");
  const Text notice = phone.In([] { return Localization::Translate("#multiple_sessions_detected"); });
  bool isWatching = true;
  // The condition is captured by reference, so setting isWatching to false below is what ends the
  // advertisement.
  phone.In([&] { Attention::Enter(TesselManager::Inst().Get(), Attention::Ad, [&] { return isWatching; }); });
  AddDevice(phone);
  Run(2);
  EXPECT_FALSE(Asks(phone, notice.View()));
  isWatching = false;
  Run(1);
  EXPECT_TRUE(Asks(phone, notice.View()));
}

TEST_F(DevicesTest, EachIsToldOnceOfTheOther) {
  OnlinePlayer& phone = AddPlayer("Kim");
  const Text notice = phone.In([] { return Localization::Translate("#multiple_sessions_detected"); });
  OnlinePlayer& tablet = AddDevice(phone);
  tablet.Quit();
  tablet.In([] { Device::Facts->place = "elsewhere"; });
  tablet.Launch();
  Run(1);
  for (OnlinePlayer* device : {&phone, &tablet}) {
    EXPECT_TRUE(Asks(*device, notice.View()));
    // The notice has to be answered here, or Asks would still find it in the rounds below, which
    // expect none.
    device->In([] { UIPopup::Main()->GetInChildren<UIPopupButtonBase>(ActiveOnly)->OnClick(); });
  }
  for (std::vector<OnlinePlayer*> away : {std::vector{&phone}, {&tablet}, {&phone, &tablet}}) {
    for (OnlinePlayer* device : away) device->DropLine();
    // Right after DropLine both may still count as signed in, so the loss has to be seen before
    // the return is awaited.
    Await([&] { return !phone.IsSignedIn() || !tablet.IsSignedIn(); });
    Await([&] { return phone.IsSignedIn() && tablet.IsSignedIn(); });
    Run(1);
    EXPECT_FALSE(Asks(phone, notice.View()) || Asks(tablet, notice.View()));
    EXPECT_TRUE(phone.In([] { return TesselManager::Inst()->Presence->IsIdle(); })) << "it still hears of it";
  }
}

TEST_F(DevicesTest, OneLiesIdleWhileAnotherIsInHisHand) {
  OnlinePlayer& phone = AddPlayer("Kim");
  OnlinePlayer& tablet = AddDevice(phone);
  auto isIdle = [] { return TesselManager::Inst()->Presence->IsIdle(); };
  // The third round goes back to the phone, to show that an idle device can be taken up again.
  for (OnlinePlayer* used : {&phone, &tablet, &phone}) {
    Touch(*used);
    EXPECT_FALSE(used->In(isIdle));
    EXPECT_TRUE((used == &phone ? tablet : phone).In(isIdle));
  }
}

TEST_F(DevicesTest, OneThatWasPutDownFindsItsOwnTicketAgainButNotThatOfTheOther) {
  OnlinePlayer& phone = AddPlayer("Kim");
  OnlinePlayer& tablet = AddDevice(phone);
  auto search = [&](OnlinePlayer& device) {
    device->Client->Matchmaker->CreateTicket(
        {Shared<tessel::UserProfile>::Make(tessel::UserProfile{.userId = device.id})}, {});
    Settle();
  };
  auto finds = [&](OnlinePlayer& device) {
    device.DropLine();
    Await([&] { return !device.IsSignedIn(); });
    Await([&] { return device.IsSignedIn(); });
    Settle();
    return bool(device->Client->Matchmaker->Ticket());
  };
  Touch(phone);
  search(phone);
  EXPECT_TRUE(finds(phone));
  Touch(tablet);
  EXPECT_TRUE(finds(phone)) << "he has put it down with a ticket";

  search(tablet);                                // in place of the former one
  Backend().tickets->all.back().isTaken = true;  // for a match
  tablet.Quit();
  Run(31);  // after which he plays elsewhere
  EXPECT_FALSE(finds(phone));
  // Taking up the phone is enough to bring it the tablet's ticket, without a new log-in; the last
  // check then shows that it finds the ticket after one too.
  Touch(phone);
  EXPECT_TRUE(phone->Client->Matchmaker->Ticket());
  EXPECT_TRUE(finds(phone));
}

}  // namespace
}  // namespace game
