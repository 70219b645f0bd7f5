/*
 * Checks two ways to bring news: a notice that shows its scheduled messages one after another, and
 * a badge that adds up the counts a shared manager keeps for each tag. The notice is followed
 * through time with Run, while the badge reacts to each UpdateValue at once.
 */
#include "engine/world/Clock.h"
#include "engine/world/Resources.h"
#include "support/TestWorld.h"
#include "ui/windows/UINotification.h"
#include "ui/windows/UINotificationTag.h"

namespace game {
namespace {

struct NoticeTest : TestWorld {
  Ref<UINotification> notice = Clone(Resources::Load<UINotification>("Prefabs/Interface/Notice"));
  Text Shown() const { return notice->Element()->IsVisible() ? notice->labels[0]->GetTextValue() : Text("-"); }
};

TEST_F(NoticeTest, ScheduledOnesFollowWhenTheTimeIsOver) {
  int hidden = 0;
  notice->Schedule().SetLabelText("second").SetDuration(1);
  notice->Schedule().SetLabelText("third");
  Run(3);
  EXPECT_EQ(Shown(), "-") << "nothing begins by itself";
  notice->SetLabelText("first", 0).SetCallback([&] { ++hidden; }).Show(0.5f);
  Run(0.4);
  EXPECT_EQ(Shown(), "first");
  Run(0.6);
  EXPECT_EQ(Shown(), "second");
  // Hiding by hand doesn't bring up the next message, whereas running out of time does.
  notice->Hide();
  Run(1);
  EXPECT_EQ(Shown(), "-") << "the third waits on";
  notice->SetLabelText("fourth", 0).SetCallback([&] { ++hidden; }).Show();
  // Display time follows the clock's scale: at zero, 5 seconds of running don't use any of it up.
  Clock::SetScale(0);
  Run(5);
  EXPECT_EQ(Shown(), "fourth");
  Clock::SetScale(1);
  Run(2.1);
  EXPECT_EQ(Shown(), "third");
  Run(2.5);
  EXPECT_EQ(Shown(), "-");
  // First, second, fourth and third were shown; only the first and the fourth carried the
  // callback.
  EXPECT_EQ(std::pair(notice->ShownCount(), hidden), std::pair(4, 2));
  EXPECT_FALSE(notice->labels[0]->GetObject()->IsActive());
}

TEST_F(NoticeTest, BadgesCountTheirNews) {
  using enum NotificationTag;
  Ref<UINotificationTag> etalon = Resources::Load<UINotificationTag>("Prefabs/Interface/Badge");
  NotificationTagManager::UpdateValue(NewlyUnlocked_Hats, 2);
  // Cloned inactive so that tags and actions are in place before the badge first wakes.
  Ref<UINotificationTag> badge = CloneInactive(etalon);
  badge->displayTags = {NewlyUnlocked_Hats, NewlyUnlocked_Masks};
  badge->onClickRaiseTags = {NewlyUnlocked_Masks};
  badge->actions.Add({.tag = KeyChest, .when = UINotificationTag::NotificationAction::When::OnUnavailable});
  int unavailable = 0, told = 0;
  badge->actions[0].action.Add([&] { ++unavailable; });
  badge->GetObject()->SetActive(true);
  auto shown = [&] {
    return badge->enableOnNotification[0]->GetObject()->IsActive() ? badge->notificationCount->GetTextValue()
                                                                   : Text("");
  };
  EXPECT_EQ(shown(), "2");
  NotificationTagManager::OnNotificationTagUpdated->Add([&](NotificationTag, int) { ++told; });
  NotificationTagManager::UpdateValue(NewlyUnlocked_Masks, 0);  // the first time it counts as news
  NotificationTagManager::UpdateValue(NewlyUnlocked_Masks, 3);
  NotificationTagManager::UpdateValue(NewlyUnlocked_Masks, 3);
  // The last argument tells the listeners although the number stays 3. The plain repeat before it
  // is silent, which makes three calls: 0, 3 and the forced 3.
  NotificationTagManager::UpdateValue(NewlyUnlocked_Masks, 3, true);
  EXPECT_EQ(told, 3);
  EXPECT_EQ(shown(), "5");
  NotificationTagManager::OnClicked->Add([](NotificationTag tag) { NotificationTagManager::UpdateValue(tag, 0); });
  // The click raises only the Masks tag, whose count the listener sets to 0, so 5 falls to the 2
  // of Hats.
  badge->OnClick();
  EXPECT_EQ(shown(), "2");
  NotificationTagManager::UpdateValue(KeyChest, 1);
  NotificationTagManager::UpdateValue(KeyChest, 0);
  NotificationTagManager::UpdateValue(NewlyUnlocked_Hats, 0);
  EXPECT_EQ(unavailable, 1);
  EXPECT_EQ(shown(), "");
}

}  // namespace
}  // namespace game
