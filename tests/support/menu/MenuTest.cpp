/*
 * Plays the menu as a person would: finds things on the screen by path or text, taps, drags and
 * types, and waits for the answer. A MenuPlayer acts in one world, which its methods make current
 * while they work. MenuTest is a player itself, owns the local backend and keeps further players
 * in m_Others, each with a world and a log of its own. Its Frame steps all these worlds together,
 * so a wait for one player moves the others on too. Launch or Enter comes before any tap.
 */
#include "support/menu/MenuTest.h"

#include "backend/client/modules/CloudRequest.h"
#include "backend/local/LocalBackend.h"
#include "devtools/selfplay/Finger.h"
#include "engine/canvas/CanvasWalk.h"
#include "engine/canvas/InputField.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/Window.h"
#include "engine/input/Input.h"
#include "menu/shell/MenuManager.h"
#include "menu/shell/settings/ChangeNameButton.h"
#include "net/NetworkServer.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "support/PictureWorld.h"
#include "support/Sockets.h"
#include "ui/core/UIElement.h"
#include "ui/localization/Localization.h"
#include "ui/widgets/UISafeArea.h"

namespace game {
namespace {

using Finger::Hindrance;
using Finger::Middle;

constexpr int kWidth = 1280, kHeight = 720, kFinger = 1;
constexpr double kAnswer = 0.2;  // s, until a button's motion has ended

// The last step must be the object's own name; the others must appear above it in this order, with
// any number of levels between. "LogIn/Guest" fits a Guest with a LogIn anywhere above it.
bool Matches(const Transform& place, std::string_view path) {
  List<Text> steps(Text(path).Split('/'));
  int left = steps.Count() - 1;
  if (place.Name() != steps[left]) return false;
  for (const Transform* above = place.Parent(); above && left > 0; above = above->Parent())
    if (above->Name() == steps[left - 1]) --left;
  return left == 0;
}

// Of several, the one that a finger would reach.
Ref<UiRect> Choose(FunctionRef<bool(UiRect&)> fits) {
  // Positions must be up to date before anybody asks what lies in a finger's way.
  Canvas::UpdateNow();
  Ref<UiRect> first;
  for (const Ref<UiRect>& rect : Scenes::FindAll<UiRect>()) {
    if (!fits(*rect)) continue;
    if (!Hindrance(*rect)) return rect;
    // If none can be reached, the first that fits is returned, so that Tap can say what hinders
    // it.
    if (!first) first = rect;
  }
  return first;
}

void OpenWindow() {
  EXPECT_TRUE(Window::Open({.width = kWidth, .height = kHeight, .isHidden = true}));
  Painter::Current->isBlind = true;
  net::NetworkServer::OverrideHeadlessValue(false);
}

}  // namespace

// ---- Coming in

void MenuPlayer::Launch() {
  World::Use use(m_World);
  std::vector<std::string>& arguments = WorldSettings::Current->arguments;
  // The arguments must be there before the world starts, or it would start without this endpoint.
  arguments.insert(arguments.end(), {"-endpoint", m_Test.Endpoint().Str()});
  if (!isGuided) {
    arguments.push_back("-anyhero");
    // Marks the question for a name as asked, so it does not get in the way of an unguided test.
    ChangeNameButton::WasAsked.SetValue(true);
  }
  m_World.Start();
}

void MenuPlayer::Enter() {
  Launch();
  // Either the login shows up or, for a player who is known already, the menu itself.
  m_Test.Await([this] { return Find("LogIn/Guest") || In([] { return MenuManager::IsReady->Value; }); });
  if (Find("LogIn/Guest")) Tap("LogIn/Guest");
  AwaitMenu();
  // The menu can be ready before the chosen hero is known.
  m_Test.Await([this] { return In([] { return !LocalPlayerInfo::GetSelectedCharacter("").IsEmpty(); }); });
}

void MenuPlayer::AwaitMenu() {
  m_Test.Await([this] { return In([] { return MenuManager::IsReady->Value; }); });
}

// ---- The finger

void MenuPlayer::Tap(std::string_view path) {
  Ref<UiRect> rect = Find(path);
  ASSERT_TRUE(rect) << "There is no " << path << " on the screen " << CurrentScreen().Str();
  Tap(*rect);
}

void MenuPlayer::TapText(std::string_view text) {
  Ref<UiRect> rect = In([&] {
    Text words = Localization::Translate(Text(text));
    // The whole text must be equal, whereas Shows is content with a part.
    return Choose([&](UiRect& rect) { return rect.Part<TextGraphic>() && rect.Part<TextGraphic>()->text == words; });
  });
  ASSERT_TRUE(rect) << "Nothing says " << text << " on the screen " << CurrentScreen().Str();
  Tap(*rect);
}

void MenuPlayer::Tap(const UiRect& rect) {
  World::Use use(m_World);
  while (Finger::IsTooEarly(rect)) m_Test.Frame();
  // Frames may have passed in the wait above, so the layout is brought up to date before the
  // check.
  Canvas::UpdateNow();
  const char* hindrance = Hindrance(rect);
  ASSERT_FALSE(hindrance) << rect.Parent()->Name().Str() << "/" << rect.Name().Str() << " " << hindrance;
  Input::Press(kFinger, Middle(rect));
  m_Test.Frame();
  // On a screen 720 high that is about 11 pixels, and it must still count as a tap.
  Input::MoveTo(kFinger, Middle(rect) + Vector2(0, float(Screen::Height()) / 65));  // it rolls by 1 mm
  Input::Release(kFinger);
  m_Test.Run(kAnswer);
}

void MenuPlayer::Drag(std::string_view path, Vector2 way) {
  constexpr int kMoves = 10;
  World::Use use(m_World);
  Ref<UiRect> rect = Find(path);
  ASSERT_TRUE(rect) << "There is no " << path;
  // `way` is in canvas units: one of Canvas::kHeight crosses the whole height of the screen,
  // whatever its resolution.
  Vector2 from = Middle(*rect), pixels = way * (Screen::Size().y / Canvas::kHeight);
  Input::Press(kFinger, from);
  for (int move = 1; move <= kMoves; ++move) {
    // The frame comes before the move, so the press is seen at its starting point first.
    m_Test.Frame();
    Input::MoveTo(kFinger, from + pixels * (float(move) / kMoves));
  }
  m_Test.Run(kAnswer);  // at rest, so that nothing is flung
  Input::Release(kFinger);
  m_Test.Run(kAnswer);
}

void MenuPlayer::Type(std::string_view path, const Text& text) {
  World::Use use(m_World);
  Ref<UiRect> rect = Find(path);
  ASSERT_TRUE(rect && rect->Get<InputField>()) << "There is no field " << path;
  Tap(*rect);
  // One press for each character of the old text, counted once before the first is deleted.
  for (int left = rect->Get<InputField>()->GetText().Size(); left > 0; --left) Input::PressKey(Key::Backspace);
  Input::ReleaseKey(Key::Backspace);
  Input::Type(text);
  m_Test.Frame();
}

void MenuPlayer::Back() {
  World::Use use(m_World);
  Input::PressKey(Key::Escape);
  Input::ReleaseKey(Key::Escape);
  m_Test.Run(kAnswer);
}

// ---- The eye

Ref<UiRect> MenuPlayer::Find(std::string_view path) {
  return In([&] { return Choose([&](UiRect& rect) { return Matches(rect, path); }); });
}

Text MenuPlayer::TextOf(std::string_view path) {
  // A missing object and one without an active label both give an empty text.
  Ref<UiRect> rect = Find(path);
  Ref<TextGraphic> label = rect ? rect->GetInChildren<TextGraphic>(ActiveOnly) : nullptr;
  if (!label) return {};
  return label->text.Replace(TextMarkup::kWritten, "").Replace(TextMarkup::kWrittenEnd, "");  // nobody sees those
}

bool MenuPlayer::Shows(std::string_view text) {
  World::Use use(m_World);
  Text words = Localization::Translate(Text(text));
  return Scenes::FindAll<TextGraphic>().Find([&](const Ref<TextGraphic>& label) {
    // Labels on a canvas that is switched off do not count. One that is covered by something else
    // still does.
    return label->text.Contains(words) && Canvas::Of(*label->GetTransform())->IsActiveAndEnabled();
  });
}

Text MenuPlayer::CurrentScreen() {
  World::Use use(m_World);
  // The first visible element of the group wins; with none, the name is empty.
  for (const Ref<UIElement>& element : Scenes::FindAll<UIElement>())
    if (element->group == ElementID("Screens") && element->IsVisible()) return element->Name();
  return "";
}

TesselManager& MenuPlayer::Session() {
  World::Use use(m_World);
  return *TesselManager::Inst();
}

void MenuPlayer::SetLanguage(const Text& isoCode) {
  In([&] { Localization::Preset()->SetLanguage(isoCode); });
}

// ---- Pictures

namespace {

Picture Draw(MenuTest& test) {
  // Painting is on for this one frame only, which keeps the rest of the test fast.
  Painter::Current->isBlind = false;
  test.Frame();
  Painter::Current->isBlind = true;
  return Screen::Capture();
}

}  // namespace

void MenuPlayer::Save(std::string_view name) {
  World::Use use(m_World);
  m_Test.Run(0.4);  // until everything has come in
  PictureWorld::Save("menu-" + std::string(name), Draw(m_Test));
}

void MenuPlayer::SetShape(int width, int height, float notch) {
  Screen::SetResolution(width, height);
  Screen::SetSafeArea(Rect(notch, 0, 1 - notch, 1));
  // Inactive ones too, so that a part of the menu that opens later fits the new shape.
  for (const Ref<UISafeArea>& area : Scenes::FindAll<UISafeArea>(WithInactive)) area->Apply();
}

void MenuPlayer::SaveShapes(std::string_view name) {
  constexpr int kHigh = 540;
  struct Shape {
    int width, left, row;
    float notch;
  };
  // The sheet is 1200 wide with three rows of 540. The last row holds two shapes: one 720 wide
  // and, after a gap of 10, one of 250 that begins at 730.
  constexpr Shape kShapes[] = {{960, 0, 0, 0}, {1200, 0, 1, 0.045f}, {720, 0, 2, 0}, {250, 730, 2, 0}};
  World::Use use(m_World);
  Picture sheet(kShapes[1].width, kHigh * 3);
  for (auto [width, left, row, notch] : kShapes) {
    SetShape(width, kHigh, notch);
    m_Test.Run(0.4);
    Picture picture = Draw(m_Test);
    // Row 0 gets the highest y, hence 2 - row: its lines begin at 1080, those of row 2 at 0.
    for (int y = 0; y < kHigh; ++y)
      for (int x = 0; x < picture.width; ++x) sheet.At(left + x, (2 - row) * kHigh + y) = picture.At(x, y);
  }
  // Back to the usual shape, on which the rest of the test counts.
  SetShape(kWidth, kHeight, 0);
  m_Test.Frame();
  PictureWorld::Save("menu-" + std::string(name), sheet);
}

// ---- All of them

struct MenuTest::Other {
  Other(MenuTest& test, const WorldSettings& settings) : world(settings), player(test, world) {
    World::Use use(world);
    // Listens before anything else happens in this world, so that no line is missed.
    log.emplace(lines);
    KeepClientInStep();
    OpenWindow();
  }
  ~Other() {
    World::Use use(world);
    world.Close();  // its last lines count, too
    log.reset();
  }

  World world;
  MenuPlayer player;
  std::vector<std::string> lines;
  std::optional<LogWatch> log;
};

MenuTest::MenuTest(WorldSettings settings) : TestWorld(std::move(settings)), MenuPlayer(*this, world) {
  KeepBackendInStep();
  KeepClientInStep();
  OpenWindow();
  StartBackend();
  // Kept, so that a backend started again after StopBackend has the same port and the players find
  // it there.
  m_Port = m_Backend->server.Port();
  m_Endpoint = m_Backend->Endpoint();
}

// The other worlds close first, then the test's own, and the backend last, since each of them may
// still talk to it while closing.
MenuTest::~MenuTest() {
  while (!m_Others.empty()) m_Others.pop_back();
  World::Use use(world);
  world.Close();
  m_Backend.reset();
}

MenuPlayer& MenuTest::AddPlayer(const std::filesystem::path& data) {
  World::Use stay(world);  // a new world makes itself the current one
  WorldSettings settings = Settings();
  // Each added player gets another seed than the test's own, so their random choices differ: the
  // first has 1 more, the second 2 more.
  settings.seed += m_Others.size() + 1;
  settings.data = data;
  // Each Other has its own place on the heap, so the returned reference stays valid when more
  // players come. It ends with RemovePlayer.
  return m_Others.emplace_back(std::make_unique<Other>(*this, settings))->player;
}

void MenuTest::RemovePlayer(const MenuPlayer& player) {
  World::Use stay(world);
  // Players are told apart by address; removing one closes its world.
  std::erase_if(m_Others, [&](const auto& other) { return &other->player == &player; });
}

void MenuTest::ExpectLineOf(const MenuPlayer& player, std::string_view part) {
  // Looks among the added players only; the test's own log is asked with ExpectLine.
  for (const auto& other : m_Others)
    if (&other->player == &player) other->log->Expect(part);
}

void MenuTest::StopBackend() { m_Backend.reset(); }
void MenuTest::StartBackend() {
  m_Backend = std::make_unique<tessel::LocalBackend>(tessel::LocalBackendSettings{.port = m_Port});
}

void MenuTest::Frame() {
  // One step for each world in every frame keeps their clocks together.
  In([this] { world.Frame(); });
  for (const auto& other : m_Others) other->player.In([&] { other->world.Frame(); });
}

void MenuTest::Run(double seconds) {
  // Rounded to whole frames, so less than half a step runs none.
  for (long frames = std::lround(seconds / kStep); frames > 0; --frames) Frame();
}

void MenuTest::RefuseNextRequest() {
  ExpectLine("Refused");
  Backend().trouble.refused = 1;
  // The first error response ends the trouble, so a second try gets through.
  tessel::CloudRequestEvents::OnErrorResponse->Add([this](const auto&) { Backend().trouble.refused = 0; });
}

void MenuTest::ClaimRoadUpTo(int trophies) {
  // Both sides are changed: the backend's record, and below it the client's copy, which would
  // otherwise still offer the old rewards.
  Backend().Transact("a head start", [&] {
    Backend().users.Find(LocalPlayerInfo::PlayerID())->data->playerInfo->trophyRoad->maxRewardClaimedTrophies =
        trophies;
    return true;
  });
  Session().User->Data.Value->playerInfo->trophyRoad->maxRewardClaimedTrophies = trophies;
  // Tells the listeners, since a write into the data does not do so by itself; the frame then lets
  // them show it.
  Session().User->Data.RaiseOnUpdated();
  Frame();
}

void MenuTest::Await(const std::function<bool()>& test) {
  // Up to 3000 rounds of 2 ms, so at least 6 s of real time before it gives up. The condition is
  // asked many times and once more at the end, so it must not change anything that it asks about.
  for (int i = 0; i < 3000 && !test(); ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(2));  // the sockets are real
    Frame();
  }
  EXPECT_TRUE(test());
}

}  // namespace game
