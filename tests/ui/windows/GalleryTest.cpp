/*
 * Plays through the interface scenes with touches and typed text, checks the outcome and saves
 * pictures. Phone starts a scene on a screen 1080 high and gives the tests their steps: Find
 * resolves a path of names, PlaceOf turns it into a point, Tap touches there, and Show checks the
 * texts before it saves a picture. The fixtures derived from it choose scene, width and language.
 * A press lasts until the same finger is released, and the game moves on during Wait, Run and
 * Frame.
 */
#include "engine/canvas/DropDown.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Slider.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/Particles.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Sprite.h"
#include "engine/input/Input.h"
#include "engine/world/Resources.h"
#include "support/PictureWorld.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIToggle.h"
#include "ui/localization/Localization.h"
#include "ui/widgets/UIFilledImage.h"
#include "ui/windows/NotificationTagManager.h"
#include "ui/windows/UILoadingWindow.h"
#include "ui/windows/UINotification.h"
#include "ui/windows/UIPopup.h"
#include "ui/windows/UISceneLoader.h"

namespace game {
namespace {

// Somebody holds a phone, of which notch and round corners take their part.
struct Phone : PictureWorld {
  Phone(int width, const char* scene, Text name) : PictureWorld(width, 1080), m_Name(std::move(name)) {
    Screen::SetSafeArea({0.04f, 0.02f, 0.94f, 0.96f});
    world.Start(scene);
  }

  void Wait(double seconds) {  // nobody looks
    Painter::Current->isBlind = true;
    world.Run(seconds);
  }
  // "Emotes/Toggle": somewhere below that one.
  static UiRect& Find(const char* path) {
    // The first name is looked up among all transforms, each later one among the active ones below
    // the last match; the first hit counts. A missing name fails the test, and the search goes on
    // from the last match.
    Ref<Transform> found;
    for (const Text& name : Text(path).Split('/')) {
      auto places = found ? found->GetAllInChildren<Transform>(ActiveOnly) : Scenes::FindAll<Transform>();
      const Ref<Transform>* place = places.Find([&](const Ref<Transform>& at) { return at->Name() == name; });
      EXPECT_TRUE(place) << path;
      if (place) found = *place;
    }
    return static_cast<UiRect&>(*found);
  }
  // Halfway up the rect, and across it by part: 0 is the left edge, 1 the right one, 0.25 a
  // quarter of the width.
  static Vector2 PlaceOf(const char* path, float part = 0.5f) {
    auto corners = Find(path).WorldCorners();
    return {Lerp(corners[0].x, corners[2].x, part), (corners[0].y + corners[2].y) / 2};
  }
  void Tap(const char* path, float part = 0.5f) {
    Input::Press(1, PlaceOf(path, part));
    // No frame is run between press and release; the wait after them lets the game respond.
    Input::Release(1);
    Wait(0.4);
  }
  // With a look whether any text is cut off.
  void Show(const char* name, double after = 0.1) {
    Run(after);
    for (const Ref<Label>& label : Scenes::FindAll<Label>()) {
      if (!label->GetObject()->IsActiveInHierarchy() || label->text.IsEmpty()) continue;
      UiRect& rect = *label->GetRect();
      Vector2 text = label->Layout().Size(), room = rect.Size();
      EXPECT_TRUE(text.x <= room.x + 1 && text.y <= room.y + 1)
          << label->text.Str() << ": " << text.x << " x " << text.y << " in " << room.x << " x " << room.y;
      // Texts in a scroll view may lie beyond the screen, but they have already been checked
      // against their own rects.
      if (label->GetInParents<ScrollView>()) continue;
      for (Vector3 corner : rect.WorldCorners()) {
        EXPECT_TRUE(corner.x >= 0 && corner.x <= float(Screen::Width())) << label->text.Str();
        EXPECT_TRUE(corner.y >= 0 && corner.y <= float(Screen::Height())) << label->text.Str();
      }
    }
    Save(m_Name + "-" + std::to_string(Screen::Width()) + "-" + name);
  }
  // Of a button, beside its text.
  int BrightnessOf(const char* path) {
    Run(0.1);
    Vector2 at = PlaceOf(path, 0.06f);
    return Screen::Capture().At(int(at.x), int(at.y)).g;
  }

 private:
  Text m_Name;
};

// Narrow and wide ones, in English and in Arabic.
struct GalleryTest : Phone, testing::WithParamInterface<std::tuple<int, const char*>> {
  // GetParam is static, so it can be read before the WithParamInterface base has been built.
  GalleryTest() : Phone(std::get<0>(GetParam()), "Interface", Text("interface-") + std::get<1>(GetParam())) {
    Localization::Preset()->SetLanguage(std::get<1>(GetParam()));
    Wait(0.5);
  }
};

TEST_P(GalleryTest, EverythingAnswersToTouch) {
  Show("buttons");
  int claimed = 0, locked = 0;
  Find("Claim").Get<UIButton>()->onClickKadraEvent.Add([&] { ++claimed; });
  Find("Locked").Get<UIButton>()->onClickKadraEvent.Add([&] { ++locked; });
  for (const char* button : {"Claim", "Locked"}) {
    int before = BrightnessOf(button);
    Input::Press(1, PlaceOf(button));
    int pressed = BrightnessOf(button);
    // A button that can be used has to darken by more than a tenth while it is held, and one that
    // can't must not. From 200, for instance, it has to fall below 180.
    EXPECT_EQ(pressed < before * 0.9, Find(button).Get<UIButton>()->Interactable()) << button;
    Input::Release(1);
    Wait(0.4);
    EXPECT_EQ(BrightnessOf(button), before) << button;
  }
  EXPECT_EQ(std::pair(claimed, locked), std::pair(1, 0));

  Tap("Controls");
  Tap("Emotes/Toggle");
  Tap("Events/Toggle");
  EXPECT_TRUE(Find("Emotes/Toggle").Get<UIToggle>()->IsOn());
  EXPECT_FALSE(Find("Events/Toggle").Get<UIToggle>()->IsOn());
  Tap("Volume", 0.25f);
  EXPECT_NEAR(Find("Volume").Get<Slider>()->Value(), 25, 3);
  Tap("Fast");
  EXPECT_FALSE(Find("Medium").Get<UIToggle>()->IsOn());
  Find("Health").Get<UIFilledImage>()->Tween(620);
  Tap("Name");
  Input::Type("Mia");
  Show("controls", 1.2);

  NotificationTagManager::UpdateValue(NotificationTag::FriendRequests, 3);
  Tap("News");
  Find("Notice").Get<UINotification>()->SetLabelText(Localization::Translate("You have a new friend!"), 0).Show();
  Show("news", 0.5);

  Text typed;
  auto popup = UIPopup::Dark();
  popup->Clear().SetTitle("Join room").AddText("#to_join_room_pop_up").AddButton("Join", {}, ButtonStyle::Yellow);
  popup->AddCloseButtons();
  // When the yellow button is tapped, the typed text goes to this callback; the button's own one
  // is empty.
  popup->AddInputField(true)->SetOnClickCallback([&](const Text& text) { typed = text; });
  popup->Open();
  Wait(0.5);
  // No tap on the field comes first, so it must have the focus once the popup is open.
  Input::Type("XK42");
  Show("question");
  Tap("Dark/Yellow");
  EXPECT_EQ(typed, "XK42");
  EXPECT_FALSE(popup->IsOpen());

  UIPopup::Main()->Clear().SetTitle("Are you sure?").AddText("#leaveConfirm").AddCloseButtons();
  UIPopup::Main()->AddButton("Skip").AddButton("Accept", {}, ButtonStyle::Green);
  UIPopup::Main()->AddButton("Delete", {}, ButtonStyle::Red).Open();
  UIPopup::Notification()->Clear().SetTitle("#AdLimitReached").Open();
  Show("answers", 0.4);
  Tap("Main/Close");
  EXPECT_FALSE(UIPopup::Main()->IsOpen());

  UISceneLoader::LoadScene("Empty");
  UILoadingWindow::Inst()->ShowTip("Connecting to server...");
  Show("loading", 0.16);
}

INSTANTIATE_TEST_SUITE_P(Phones, GalleryTest,
                         testing::Combine(testing::Values(1440, 1920, 2400), testing::Values("en", "ar")));

struct ListsTest : Phone, testing::WithParamInterface<int> {
  ListsTest() : Phone(GetParam(), "Widgets", "widgets") { Wait(0.1); }
};

TEST_P(ListsTest, OpenAndScroll) {
  Vector2 finger = PlaceOf("Players/Carlos");
  float before = finger.y;
  Input::Press(1, finger);
  // Ten steps of 12 move the finger by 120. The row has to follow by more than 100, which leaves
  // 20 for the stretch before the drag takes hold.
  for (int i = 0; i < 10; ++i) {
    Input::MoveTo(1, finger += Vector2(0, 12));
    Frame();
  }
  Input::Release(1);
  Wait(1);
  EXPECT_GT(PlaceOf("Players/Carlos").y, before + 100);
  Tap("Mode");
  Show("lists");
  Tap("Mode/List/Option");
  EXPECT_EQ(Find("Mode").Get<DropDown>()->Index(), 0);
}

TEST_P(ListsTest, AThumbMayRollOnAButton) {
  int taps = 0;
  UiRect& row = Find("Players/Carlos");
  row.GetObject()->AddComponent<UIAutonomeButton>()->onClickKadraEvent.Add([&] { ++taps; });
  // The screen's height of 1080 pixels is taken as 65 millimetres, about 16.6 pixels each.
  constexpr float kMillimetre = 1080 / 65.0f;
  struct Case {
    const char* name;
    Vector2 way;  // in millimetres
    bool isTap, isAtEdge = false;
  };
  // The list scrolls up and down, so 2.5 millimetres along it, about 42 pixels, belong to the
  // list, while the same way across it is still a tap. At the edge the finger starts 4 pixels
  // inside: 1 millimetre takes it some 13 pixels out and still counts, 2 take it some 29 out and
  // don't.
  for (const Case& c : {Case{"a little", {0, 1}, true}, Case{"as the list goes", {0, 2.5f}, false},
                        Case{"across it", {2.5f, 0}, true}, Case{"far across it", {5, 0}, false},
                        Case{"over the edge", {0, -1}, true, true}, Case{"far over the edge", {0, -2}, false, true}}) {
    const Vector2 place = c.isAtEdge ? Vector2(row.WorldCorners()[3]) + Vector2(-60, 4) : PlaceOf("Players/Carlos");
    const int before = taps;
    Input::Press(1, place);
    Frame();
    Input::MoveTo(1, place + c.way * kMillimetre);
    Frame();
    Input::Release(1);
    // The list has to come to rest before the next case, since a touch that stops a coasting list
    // isn't a tap.
    Wait(1);
    EXPECT_EQ(taps - before, c.isTap) << c.name;
  }
}

TEST_P(ListsTest, AThumbMayRollOffTheOptionThatItChooses) {
  constexpr float kMillimetre = 1080 / 65.0f;
  for (int option : {0, 2}) {
    Tap("Mode");
    // Child 0 isn't one of the options, so option 0 is child 1 and option 2 is child 3.
    const auto corners = Find("Mode/List").GetTransform()->Children()[option + 1]->Get<UiRect>()->WorldCorners();
    const Vector2 place = Vector2(corners[0] + corners[3]) / 2 + Vector2(0, 4);
    Input::Press(1, place);
    Frame();
    // From 4 pixels above the lower edge the thumb ends some 13 below it, and the option it first
    // touched must still be chosen.
    Input::MoveTo(1, place - Vector2(0, kMillimetre));
    Input::Release(1);
    Wait(0.4);
    EXPECT_EQ(Find("Mode").Get<DropDown>()->Index(), option);
  }
}

TEST_P(ListsTest, AFingerStopsAListThatCoasts) {
  int taps = 0;
  UiRect& row = Find("Players/Carlos");
  row.GetObject()->AddComponent<UIAutonomeButton>()->onClickKadraEvent.Add([&] { ++taps; });
  Find("Players/List").Get<ScrollView>()->velocity = {0, 1000};
  Frame();
  const float before = row.Position().y;
  // This touch catches the list: the row may drift by no more than 1 during Tap's 0.4 seconds, and
  // the button must not count it. With the list at rest, the second tap counts.
  Tap("Players/Carlos");
  EXPECT_NEAR(row.Position().y, before, 1);
  EXPECT_EQ(taps, 0);
  Tap("Players/Carlos");
  EXPECT_EQ(taps, 1);

  int jumps = 0;
  Ref<Object> pinned = Clone(row.GetObject(), Find("Players/List").GetTransform());  // it doesn't move along
  pinned->SetName("Jump");
  pinned->Get<UIAutonomeButton>()->onClickKadraEvent.Add([&] { ++jumps; });
  Find("Players/List").Get<ScrollView>()->velocity = {0, 1000};
  Frame();
  // A button outside the moving content takes the first tap even while the list coasts.
  Tap("List/Jump");
  EXPECT_EQ(jumps, 1);
}

TEST_P(ListsTest, BothThumbsScrollInTurn) {
  ScrollView& list = *Find("Players/List").Get<ScrollView>();
  // Without inertia the list doesn't coast on between the moves, which the exact 0 below relies
  // on.
  list.inertia = false;
  const Vector2 place = PlaceOf("Players/Carlos");
  std::array<float, 3> heights{place.y, place.y, place.y};
  // How far the list follows this thumb.
  auto move = [&](int thumb, float way) {
    const float before = list.content->WorldArea().y;
    Input::MoveTo(thumb, {place.x, heights[thumb] += way});
    Frame();
    return list.content->WorldArea().y - before;
  };
  Input::Press(1, place);
  // This first stretch gets the drag going and isn't measured; the next one has to carry the list
  // by more than half its way.
  move(1, 40);
  EXPECT_GT(move(1, 20), 10);
  Input::Press(2, place);
  move(2, 40);
  EXPECT_GT(move(2, 20), 10) << "it came before the first has left";
  EXPECT_EQ(move(1, 20), 0);
  Input::Release(2);
  // A small move lets the first thumb take hold of the list again before the measured one.
  move(1, 2);
  EXPECT_GT(move(1, 20), 10) << "it goes on";
  Input::Release(1);
  Frame();
  EXPECT_FALSE(list.IsDragged());
}

INSTANTIATE_TEST_SUITE_P(Phones, ListsTest, testing::Values(1440, 1920, 2400));

struct MotionsTest : Phone {
  MotionsTest() : Phone(1920, "Motions", "motions") { Wait(0.5); }
};

TEST_F(MotionsTest, ACoinFliesIntoThePurse) {
  Tap("Pay");
  EXPECT_TRUE(Find("Sparks").Get<ParticleSystem>()->IsPlaying());
  // Tap has waited 0.4 seconds already, so the picture shows the flight at 0.55, and the coin has
  // to be in the purse at 0.9.
  Show("flight", 0.15);
  Wait(0.35);
  EXPECT_LT(Distance(Find("Coin").Position(), Find("Purse").Position()), 1);
  EXPECT_GT(Find("Purse").LocalScale().x, 1.05f);
  Wait(0.5);
  EXPECT_EQ(Find("Coin").Get<Image>()->color.a, 0);
}

TEST_F(MotionsTest, ASwipeTurnsThePageWhoseCardsTakeTurns) {
  Input::Press(1, {1800, 500});
  for (float x = 1800; x > 1400; x -= 80) Input::MoveTo(1, {x, 500}), Wait(0.02);
  Input::Release(1);
  Wait(0.5);
  EXPECT_EQ(Find("Pointer").Parent()->Name(), "ToCards");
  EXPECT_EQ(Find("Frame").Size().x, 100 + 240 + 100 + 2 * 24 + 50);
  Show("cards");
  Ref<Object> offer = Find("Offer").GetObject();
  Tap("ToHint");
  EXPECT_FALSE(offer->IsActive());
  EXPECT_EQ(Find("ToHint/Icon").Get<Image>()->sprite, Resources::Load<Sprite>("Sprites/Icons/check"));
  Localization::Preset()->SetLanguage("ar");
  Show("hint");
  // Arabic runs from right to left, so the way onwards is shown by the arrow named for going back.
  EXPECT_EQ(Find("Onwards").Get<Image>()->sprite, Resources::Load<Sprite>("Sprites/Icons/previous"));
}

TEST_F(MotionsTest, ADoubleTapPressesNothingThatHasComeMeanwhile) {
  int paid = 0;
  Ref<Object> cover = Clone(Find("Pay").GetObject(), Find("Pay").Parent());
  cover->Get<UIButton>()->onClickKadraEvent.Add([&] { cover->SetActive(false); });
  Find("Pay").Get<UIButton>()->onClickKadraEvent.Add([&] { ++paid; });
  const Vector2 place = PlaceOf("Pay");
  // The taps come at 0, 0.1 and 0.2 seconds. The first hides the cover and so bares Pay on the
  // same spot; of the other two just one may pay.
  for (double pause : {0.1, 0.1, 0.3}) {
    Input::Press(1, place);
    Input::Release(1);
    Wait(pause);
  }
  EXPECT_EQ(std::pair(cover->IsActive(), paid), std::pair(false, 1));

  int others = 0;
  Ref<Object> neighbour = Clone(Find("Pay").GetObject(), Find("Pay").Parent());
  UiRect& beside = *neighbour->Get<UiRect>();
  beside.SetAnchoredPosition(beside.AnchoredPosition() + Vector2(beside.LocalRect().width, 0));
  neighbour->Get<UIButton>()->onClickKadraEvent.Add([&] { ++others; });
  Frame();
  // The common edge lies halfway between the two centres, as the clone was moved by its own width.
  const float edge = (place.x + beside.WorldArea().Center().x) / 2;
  Wait(1);
  // One tap falls on each side, 0.1 seconds apart. Both have to count, so haste alone isn't what
  // swallows a tap.
  for (float side : {-10.0f, 10.0f}) {
    Input::Press(1, {edge + side, place.y});
    Input::Release(1);
    Wait(0.1);
  }
  EXPECT_EQ(std::pair(paid, others), std::pair(2, 1)) << "two quick fingers at two buttons' common edge";
}

}  // namespace
}  // namespace game
