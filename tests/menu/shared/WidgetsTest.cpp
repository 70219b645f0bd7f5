/*
 * Tests the menu's shared widgets in a running scene: lists to choose from, scrolling, small
 * layout helpers and pop-ups. Gestures arrive as taps, drags or raw presses by finger, Run lets
 * time pass, and the checks then read the widget's own state. Each scene fixture opens one page in
 * its constructor, and the tests find their objects by path on that page. The pop-up tests share a
 * short film that their fixture writes to disk.
 */
#include "engine/audio/AudioSource.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/LayoutElement.h"
#include "engine/input/Input.h"
#include "engine/video/VideoWriter.h"
#include "match/presentation/hud/chat/ChatPreset.h"
#include "match/rules/GameplaySettings.h"
#include "menu/shared/WidgetsScene.h"
#include "menu/shared/dropdown/DropdownIntegerUI.h"
#include "menu/shared/dropdown/DropdownSceneUI.h"
#include "menu/shared/items/TheoreticalItemVisualizer.h"
#include "menu/shared/popups/UISlideshowPopUp.h"
#include "menu/shared/popups/UIVideoDescriptionPopUp.h"
#include "menu/shared/scroll/OnNearestChangedEnableObjects.h"
#include "menu/shared/scroll/ScrollRectTween.h"
#include "menu/shared/scroll/UIInfiniteScroll.h"
#include "menu/shared/scroll/UIScrollRectPullToRefresh.h"
#include "menu/shared/widgets/EnableOnToggle.h"
#include "menu/shared/widgets/ImageAspectRatioFitter.h"
#include "menu/shared/widgets/LayoutContentSizeFitter.h"
#include "menu/shared/widgets/TimeVisualizer.h"
#include "online/records/SceneSettings.h"
#include "support/Words.h"

namespace game {
namespace {

struct ListsTest : WidgetsScene {
  ListsTest() : WidgetsScene("Lists") {}
};

// ---- Lists to choose from

TEST_F(ListsTest, OptionsKeepTheirPlacesAndTapsChoose) {
  auto& levels = The<DropdownIntegerUI>("Levels");
  Ref<DropdownIntegerEntryUI> survivor = levels.FindOption(1);
  levels.defaultOptions = {0};
  // Entry 1 already exists when the options change. It keeps its place at index 1 although it
  // comes second in both lists, and 9 takes the slot that 7 leaves at index 2. The default 0 sits
  // at index 0 and isn't counted among the two spawned ones.
  levels.SetOptions({7, 1});
  levels.SetOptions({9, 1});
  ASSERT_EQ(levels.SpawnedCount(), 2);
  EXPECT_EQ(levels.Options[1], survivor);
  EXPECT_NE(levels.Options[1]->image->color, levels.Options[2]->image->color);

  std::vector<int> chosen;
  levels.OnSelectedValueChanged.Add([&](int level) { chosen.push_back(level); });
  for (const char* option : {"option_2", "option_2", "option_0", "option_0"}) {
    Tap("Levels");
    Tap((Text("Levels/") + option).View());
    EXPECT_FALSE(Find("Levels/List"));
  }
  // Four taps make three reports: choosing 9 again says nothing, while choosing the default 0
  // again is reported a second time.
  EXPECT_EQ(chosen, (std::vector{9, 0, 0}));
  EXPECT_EQ(TextOf("Levels"), Words("#level_X", 0));
  EXPECT_TRUE(levels.IsDefaultValueSelected());

  for (const char* elsewhere : {"ToLists", "Levels"}) {
    Tap("Levels");
    Run(0.1);
    Tap(elsewhere);
    EXPECT_FALSE(Find("Levels/List"));
  }
  Tap("Levels");
  Back();
  EXPECT_FALSE(Find("Levels/List"));
  EXPECT_TRUE(Find("Levels"));
  Tap("Levels");
  levels.SetDisabledReason("Only the leader");
  Tap("Levels");
  EXPECT_TRUE(Shows("Only the leader") && !Find("Levels/List"));
}

TEST_F(ListsTest, ArenasFollowTheMode) {
  auto& arenas = The<DropdownSceneUI>("Arenas");
  auto& modes = The<DropdownEventUI>("Modes");
  arenas.gameplaySettings->GetScene("Rooftop")->supportedModes = {"brawl"};
  arenas.gameplaySettings->GetScene("PracticeRoom")->supportedModes = {"crown"};
  auto offered = [&] {
    Text ids = "";
    for (const auto& option : arenas.Options)
      if (option->GetObject()->IsActive()) ids += option->Value() + " ";
    return ids;
  };
  Tap("Arenas");
  Tap("Arenas/option_1");
  EXPECT_EQ(offered(), "#any Rooftop ");
  EXPECT_TRUE(Find("Arenas/Picture"));
  EXPECT_TRUE(TextOf("Modes").StartsWith("<sprite name=glove>  "));
  modes.Select("crown");
  EXPECT_EQ(offered(), "#any PracticeRoom ");
  EXPECT_EQ(TextOf("Arenas"), "Any");
  arenas.Select("PracticeRoom");
  // PracticeRoom was chosen but supports just crown, so going back to a free mode withdraws it and
  // the choice falls back to #any. With that single option left, the dropdown can't be used.
  modes.Select("#any");
  EXPECT_EQ(offered(), "#any ");
  EXPECT_EQ(arenas.Selected(), "#any");
  EXPECT_FALSE(arenas.disableInteraction->interactable);
}

// ---- Scrolling

TEST_F(ListsTest, TheCarouselTurnsWholePagesWithoutEnd) {
  auto& carousel = The<UIInfiniteScroll>("Carousel");
  UiRect& content = *carousel.scrollRect->content;
  auto isInView = [&](const char* page) { return Distance(Find(page)->Position(), Find("Carousel")->Position()) < 1; };
  // A drag turns one page at the most. 80 is too short and Season stays, 130 goes on to Chests,
  // and 400 still stops at the next one, Treasure. From there 130 wraps round to Season, and 130
  // the other way wraps back.
  for (auto [way, page] :
       {std::pair(-80.0f, "Season"), {-130, "Chests"}, {-400, "Treasure"}, {-130, "Season"}, {130, "Treasure"}}) {
    Drag("Carousel", {way, 0});
    Run(0.2);
    EXPECT_TRUE(isInView(page) && carousel.IsSettled()) << way << page;
  }
  // Pages are 480 wide and halves go to the even page: 1.5 and 2.5 both give 2.
  for (auto [pages, rounded] : {std::pair(1.49f, 1), {1.5f, 2}, {2.5f, 2}}) {
    content.SetAnchoredPosition({-480 * pages, 0});
    EXPECT_EQ(carousel.GetCurrentPage(), rounded);
  }
  // Moving a page within the row leaves the current index at 2, but adding a page starts the
  // carousel again at 0.
  Find("Season")->MoveToLast();
  Run(0.1);
  EXPECT_EQ(carousel.GetCurrentPage(), 2);
  Clone(Find("Chests"), &content);
  Run(0.1);
  EXPECT_EQ(carousel.GetCurrentPage(), 0);

  Drag("Carousel", {-130, 0});
  ASSERT_FALSE(carousel.IsSettled());
  carousel.SetEnabled(false);
  Run(0.5);
  EXPECT_EQ(content.AnchoredPosition(), Vector2());
}

TEST_F(ListsTest, BothThumbsTurnTheCarousel) {
  auto& carousel = The<UIInfiniteScroll>("Carousel");
  const Vector2 place = Find("Carousel")->WorldArea().Center();
  auto move = [&](int thumb, float way) { Input::MoveTo(thumb, place + Vector2(way, 0)), Frame(); };
  int page = 0;
  // Here last is the thumb that stays down and 3 - last the one that lifts first, so either order
  // is tried. The remaining thumb finishes the turn, and two thumbs together still move one page.
  for (int last : {1, 2}) {
    for (int thumb : {1, 2}) Input::Press(thumb, place), move(thumb, -40);
    Input::Release(3 - last);
    for (float way = -40; way >= -100; way -= 5) move(last, way);
    Input::Release(last);
    Run(0.5);
    EXPECT_EQ(carousel.GetCurrentPage(), ++page);
  }
}

TEST_F(ListsTest, TheSecondThumbRefreshesToo) {
  int refreshes = 0;
  The<UIScrollRectPullToRefresh>("Players").onPullToRefresh.Add([&] { ++refreshes; });
  const Vector2 place = Find("Players")->WorldArea().Center() + Vector2(0, 100);
  for (int thumb : {1, 2}) Input::Press(thumb, place), Input::MoveTo(thumb, place - Vector2(0, 40)), Frame();
  Input::Release(1);
  // The first thumb has gone, so the pull past the line is the second one's alone. Holding it
  // there refreshes nothing; the release does, once.
  for (float way = 40; way <= 320; way += 40) Frame(), Input::MoveTo(2, place - Vector2(0, way));
  Run(0.2);
  EXPECT_EQ(refreshes, 0);
  Input::Release(2);
  Frame();
  EXPECT_EQ(refreshes, 1);
}

TEST_F(ListsTest, APullArmsAndTheReleaseRefreshes) {
  auto& list = The<UIScrollRectPullToRefresh>("Players");
  UiRect& content = *list.m_ScrollRect->content;
  int refreshes = 0;
  list.onPullToRefresh.Add([&] { ++refreshes; });
  Drag("Players", {0, -300});
  Run(1);
  EXPECT_EQ(refreshes, 0);
  Drag("Players", {0, -440});  // barely over the line
  EXPECT_EQ(refreshes, 1);
  // A second pull while the refresh is still running isn't reported again, and the content waits
  // at -150 with the indicator turned.
  Drag("Players", {0, -440});
  EXPECT_EQ(refreshes, 1);
  EXPECT_EQ(content.AnchoredPosition().y, -150);
  EXPECT_NE(list.indicatorImage->GetTransform()->LocalEulerAngles().z, 0);
  Run(2);  // the scene ends it
  EXPECT_FALSE(list.IsRefreshing());
  EXPECT_NEAR(content.AnchoredPosition().y, 0, 1);
}

TEST_F(ListsTest, TweensOfOneViewStopEachOther) {
  ScrollView& view = The<ScrollView>("Players");
  ScrollRectTween &down = *Add<ScrollRectTween>(), &toRow = *Add<ScrollRectTween>();
  down.scrollRect = toRow.scrollRect = &view;
  toRow.targetType = ScrollRectTween::TargetType::Pivot;
  toRow.targetPivot = view.content->Children()[4]->Get<UiRect>();
  toRow.contentPadding = {.top = 280, .bottom = 280};
  toRow.animationDuration = 0.1f;
  down.Tween(0.1f);
  Run(0.3);
  EXPECT_NEAR(view.NormalizedPosition().y, 0.5, 0.11);
  toRow.Tween();
  Run(0.5);
  EXPECT_NEAR(toRow.targetPivot->Position().y, view.GetTransform()->Position().y, 1);
  // Both tweens drive the same view. Snap has to stop the one that down has just begun, or the
  // list would be carried away from position 1 within the next half second.
  down.Tween();
  toRow.Snap(0, 1);
  Run(0.5);
  EXPECT_NEAR(view.NormalizedPosition().y, 1, 0.001);

  AudioSource& sound = *Find("Lists")->GetInChildren<AudioSource>();
  view.velocity = {0, 1200};
  Run(0.12);
  EXPECT_TRUE(sound.IsPlaying() && sound.Volume() > 0.1f);
  Run(2);
  EXPECT_FALSE(sound.IsPlaying());
}

TEST_F(TestWorld, TheNearestPivotShowsItsObjects) {
  auto& nearest = *Add<OnNearestChangedEnableObjects>("Pages", nullptr);
  nearest.target = nearest.GetTransform();
  for (float x : {-1.0f, 1.0f}) {
    Ref<Object> mark = NewObject("Mark");
    mark->GetTransform()->SetPosition({x, 0, 0});
    nearest.pivots.Add({mark->GetTransform(), {mark}});
  }
  // At 3 the pivot at 1 is nearer, 2 away against 4. At 0 both are 1 away, and the tie goes to the
  // earlier entry even though the other was showing.
  for (float x : {3.0f, 0.0f}) {
    nearest.target->SetPosition({x, 0, 0});
    Run(0.12);
    EXPECT_EQ(nearest.pivots[0].toEnable[0]->IsActive(), x == 0);
    EXPECT_EQ(nearest.pivots[1].toEnable[0]->IsActive(), x != 0);
  }
}

// ---- Small ones

TEST_F(ListsTest, ATimerGoesByTheBackendAndStopsOnce) {
  auto& timer = Make<TimeVisualizer>("Timer");
  int stops = 0;
  timer.OnStopped.Add([&] { ++stops; });
  timer.SetTimer(65).StartTask();
  EXPECT_EQ(timer.GetTextValue(), "1m 5s");
  *TesselTime::serverUtcDelta += 63'000;
  // The backend's clock has jumped 63 seconds, so about 2 of the 65 are left: not over after 1.5
  // more, over after 3.5. StopTask on a timer that has run out adds no second stop.
  Run(1.5);
  EXPECT_EQ(stops, 0);
  Run(2);
  timer.StopTask();
  EXPECT_EQ(stops, 1);
  timer.SetTimer(-5).StartTask();
  Run(2);
  EXPECT_EQ(stops, 2);
}

TEST_F(ListsTest, SmallWidgetsFitAndFollow) {
  for (auto [mode, side] : {std::pair(AspectMode::FitIn, 100.0f), {AspectMode::ExpandOut, 200}}) {
    auto& fitter = *Add<ImageAspectRatioFitter>("Picture", Find("Lists").Get());
    fitter.GetObject()->AddComponent<Image>()->sprite = Resources::Load<Sprite>("Sprites/Icons/coin");
    fitter.Get<UiRect>()->SetSize({200, 100});
    fitter.aspectMode = mode;
    // The second pass starts from the size that the first one set and must not change it. The
    // square coin becomes 100 by 100 inside the 200 by 100 frame, and 200 by 200 when it has to
    // cover it.
    fitter.Rebuild();
    fitter.Rebuild();
    EXPECT_EQ(fitter.Get<UiRect>()->Size(), Vector2(side));
  }

  auto& row = *Add<LayoutContentSizeFitter>("Row", Find("Lists").Get());
  HorizontalGroup& group = *row.GetObject()->AddComponent<HorizontalGroup>();
  group.spacing = 5;
  group.padding = {.left = 2, .right = 2};
  for (float width : {10, 20, 30, 40}) {
    LayoutElement& child = *Add<LayoutElement>("Child", row.GetTransform());
    child.GetRect()->SetSize(Axis::X, width);
    child.ignoresLayout = width == 40;
    child.GetObject()->SetActive(width != 10);
  }
  row.horizontalFit = true;
  row.FindChildElements();
  row.Rebuild();
  // The inactive 10 and the ignored 40 add no width. 20 and 30 with 4 of padding make 54, and two
  // spacings of 5 bring it to 64; the single gap between the two would give 59.
  EXPECT_EQ(row.Get<UiRect>()->Size().x, 64);

  Ref<UIToggle> toggle = Clone(Resources::Load<UIToggle>("Prefabs/Interface/Toggle"), Find("Lists").Get());
  CanvasGroup& mark = *Add<CanvasGroup>("Mark", toggle->GetTransform());
  mark.GetObject()->AddComponent<EnableOnToggle>();
  EXPECT_EQ(mark.alpha, 0);
  toggle->SetState(true);
  EXPECT_EQ(mark.alpha, 1);
}

// ---- Pop-ups

struct PacksTest : WidgetsScene {
  // Passing true keeps Screen::OnOverlay, which the scene fixture otherwise clears, so the saved
  // picture has its overlay.
  PacksTest() : WidgetsScene("Packs", true) {}
};

TEST_F(PacksTest, EachLayoutShowsOneOfTheBackend) {
  for (const char* cell : {"Shelf/Generic", "Shelf/Horizontal", "Shelf/Grid"}) EXPECT_TRUE(Find(cell)) << cell;
  Run(1);
  Save("widgets-packs");
}

struct ExplainingTest : WidgetsScene {
  ExplainingTest() : WidgetsScene("Prices") {
    std::filesystem::create_directories(file.parent_path());
    VideoWriter writer(file, {.width = 64, .height = 36});
    std::vector<uint8_t> pixels(64 * 36 * 4, 200);
    // Twelve frames at 24 a second make half a second of film. The tests look after a full second,
    // so a film still playing then has started over. Finish has to come before the file is opened.
    for (int frame = 0; frame < 12; ++frame) writer.Write(pixels, frame / 24.0);
    writer.Finish();
    film = VideoClip::Open(file);
  }
  void TapBeside() {
    Input::Press(1, Vector2(20));
    Frame();
    Input::Release(1);
    Run(1);
  }
  std::filesystem::path file = "build/pictures/explaining.mp4";
  Ref<VideoClip> film;
};

TEST_F(ExplainingTest, SlidesCloseOnlyAtTheEnd) {
  Tap("Slides");
  EXPECT_FALSE(Find("Slideshow/Previous"));
  for (int page = 0; page < 2; ++page) {
    EXPECT_FALSE(Find("Slideshow/Close"));
    Tap("Next");
  }
  EXPECT_FALSE(Find("Slideshow/Next"));
  EXPECT_EQ(TextOf("Slideshow/Title"), "Gems");
  Tap("Slideshow/Close");

  UISlideshowPopUp& slides = *UISlideshowPopUp::Main();
  ExpectLine("Slide count is Zero");
  slides.Open();
  EXPECT_FALSE(slides.IsOpen());

  Ref<Sprite> coin = Resources::Load<Sprite>("Sprites/Icons/coin");
  slides.Clear().AddSlide(film, "Film", "").AddSlide(coin, "Coin", "").SetLooped(true).Open();
  Run(1);
  EXPECT_TRUE(slides.slideVideo->Player()->IsPlaying() && slides.slideVideo->Get<RawImage>()->texture);
  // With two looped slides, Previous on the first leads to the last. Leaving the film's slide
  // stops the film, and coming back starts it.
  Tap("Previous");
  EXPECT_EQ(TextOf("Slideshow/Title"), "Coin");
  EXPECT_FALSE(slides.slideVideo->Player()->IsPlaying());
  Tap("Next");
  EXPECT_TRUE(slides.slideVideo->Player()->IsPlaying());

  slides.Clear().AddSlide(coin, "Coin", "").Open();
  EXPECT_TRUE(Find("Slideshow/Close") && !Find("Marks") && !Find("Next") && !Find("Previous"));
}

TEST_F(ExplainingTest, AnEmoteShowsItsOwnFilmOrNone) {
  Tap("ToItems");
  auto& view = The<TheoreticalEmoteVisualizer>("Emote");
  ChatPreset preset;
  ChatVideoMessage& message = preset.videos.Add({});
  message.itemId = "e_zany_face";
  message.video = film;
  view.preset = &preset;
  view.Visualize(Shared<TheoreticalItem>::Make("e_zany_face", 1));
  EXPECT_TRUE(view.videoPlayer->Player()->IsPlaying());
  ExpectLine("Unable to find the videoclip: e_nerd_face");
  view.Visualize(Shared<TheoreticalItem>::Make("e_nerd_face", 1));
  EXPECT_FALSE(view.videoPlayer->Get<RawImage>()->texture);
}

TEST_F(ExplainingTest, AFilmPlaysWhileItsPopUpIsOpen) {
  UIVideoDescriptionPopUp& popup = *UIVideoDescriptionPopUp::Main();
  for (int round = 0; round < 2; ++round) {
    popup.Clear().AddCloseButtons();
    popup.SetVideo(film).Open();
    Run(1);
    EXPECT_TRUE(popup.videoPlayer->Player()->IsPlaying() && popup.videoPlayer->Get<RawImage>()->texture);
    // The first round closes by the button and the second by a tap beside the pop-up. Either way
    // the clip has to be let go, and the second round shows that the same pop-up can be opened
    // again.
    round ? TapBeside() : Tap("Video/Close");
    EXPECT_FALSE(popup.videoPlayer->Clip());
  }
  Tap("Buttons/Film");
  EXPECT_EQ(TextOf("Video/Title"), Words("New Hero"));
  EXPECT_TRUE(popup.videoPlayer->Get<RawImage>()->texture);  // the still
}

}  // namespace
}  // namespace game
