/*
 * Drives buttons, toggles, toggle groups and an extended slider through presses, submits and
 * tweens, and compares what their events tell with what is expected. Elements are made hidden,
 * given listeners and settings, and then woken, so that waking already finds them complete. Time
 * passes through Run and Frame, which is why waits are chosen to fall clearly before or after an
 * animation or click interval. Most tests gather events in counters or in a string, where the
 * order of the entries counts too.
 */
#include "ElementStage.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/canvas/Slider.h"
#include "engine/world/Resources.h"
#include "ui/core/UIAutonomeElement.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIExtendedSlider.h"
#include "ui/core/UIToggleGroupPointer.h"
#include "ui/sound/SoundManager.h"

namespace game {
namespace {

using ButtonTest = ElementStage;

TEST_F(ButtonTest, ClicksCountWhenTheyMay) {
  auto button = AddHidden<UIButton>("Play");
  int clicks = 0, changes = 0;
  button->onClickKadraEvent.Add([&] { ++clicks; });
  button->onInteractable.Add([&] { ++changes; });
  button->onUninteractable.Add([&] { ++changes; });
  button->intervalBetweenClicks = 0.5f;
  button->GetObject()->SetActive(true);
  button->OnPointerClick(nullptr);
  Run(0.2);
  button->OnPointerClick(nullptr);
  Run(0.4);
  button->OnSubmit(nullptr);
  EXPECT_EQ(clicks, 2) << "the one in between changes nothing";
  Run(0.6);
  button->OnPointerClick(nullptr);
  world.Frame(1);
  button->OnPointerClick(nullptr);  // may have come at any time since the last frame
  EXPECT_EQ(clicks, 3);
  Run(1);
  // The button is interactable already, so the first call tells nothing. The next one raises a
  // change, and repeating it raises none: changes ends at 1, and the click that follows is not
  // counted.
  button->SetInteractable(true);
  button->SetInteractable(false);
  button->SetInteractable(false);
  button->OnPointerClick(nullptr);
  EXPECT_EQ(std::pair(clicks, changes), std::pair(3, 1));
}

// Two presses 0.1 s apart, with animations of up to 0.2 s. If events wait, the second press comes
// while the first is still under way and is dropped, so one click is told later. If nothing waits,
// or there is nothing to wait for, both count at once.
TEST_F(ButtonTest, LeadsOnWhenItsAnimationsHaveEnded) {
  struct Case {
    WaitForSingleAnimation wait;
    bool hasAnimations;
    // The first number counts click events, the second the times the screen was shown or hidden by
    // the navigation, which toggles it.
    std::pair<int, int> atOnce, later;  // after two quick clicks
  };
  using enum WaitForSingleAnimation;
  for (const Case& c : {Case{WaitForAnimation, true, {0, 0}, {1, 1}},
                        {None, true, {2, 2}, {2, 2}},
                        {WaitForAnimation, false, {2, 2}, {2, 2}}}) {
    auto button = AddHidden<UIButton>("Play");
    auto screen = AddHidden<UIElement>("Screen");
    Ref<UICanvas> ui = Add<UICanvas>();
    std::pair<int, int> count;
    button->onClickKadraEvent.Add([&] { ++count.first; });
    screen->onShowKadraEvents.Add([&] { ++count.second; });
    screen->onHideKadraEvents.Add([&] { ++count.second; });
    button->kadraEventsWaitForAnimations = button->navWaitForAnimations = c.wait;
    button->onClickNavigation.Add(FromJson<NavigatioEvent>(R"(["Screen", "Toggle"])"));
    if (c.hasAnimations) Animate(button->onClickAnimations, button, {0.1f, 0.2f});
    button->GetObject()->SetActive(true);
    button->Press();
    Run(0.1);
    button->Press();
    EXPECT_EQ(count, c.atOnce);
    Run(0.5);
    EXPECT_EQ(count, c.later);
    // The next round makes another "Screen", and two elements with one ID could not be told apart.
    for (Component* gone : {(Component*)button, (Component*)screen, (Component*)ui.Get()})
      DestroyNow(gone->GetObject());
  }
}

// Sounds of a click come at once, even where all else waits; those of an element when its content says.
TEST_F(ButtonTest, SoundsComeAtTheStartOrTheEnd) {
  // Cloned inactive so that the clip container is in place before the manager wakes.
  Ref<SoundManager> manager = CloneInactive(Resources::Load<SoundManager>("Prefabs/Services/SoundManager"));
  manager->clipContainer = Resources::Load<SoundClipContainer>("Sounds/InterfaceClips");
  manager->GetObject()->SetActive(true);
  // Lists the clips that are playing now and stops the sources, so that the next call hears just
  // what has started since.
  auto heard = [&] {
    std::string names;
    for (const Ref<AudioSource>& source : manager->GetAllInChildren<AudioSource>()) {
      if (source->IsPlaying()) names += source->Clip()->Name().Str() + " ";
      source->Stop();
    }
    return names;
  };
  auto button = AddHidden<UIButton>("Play");
  Animate(button->onClickAnimations, button, {0.2f});
  button->onClickSounds = FromJson<List<SoundClipAction>>(R"(["Click"])");
  button->GetObject()->SetActive(true);
  button->Press();
  button->Press();
  EXPECT_EQ(heard(), "Click Click ");
  Run(0.3);
  EXPECT_EQ(heard(), "");

  auto panel = AddHidden<UIAutonomeElement>("Panel");
  Animate(panel->onShowAnimations, panel, {0.2f});
  Animate(panel->onHideAnimations, panel, {0.2f});
  // The opening sound comes with Show, while the closing one waits for the 0.2 s hide animation.
  // That is why nothing is heard right after Hide.
  panel->soundWaitForAnimations = WaitForAnimations::OnHide;
  panel->onShowSounds = FromJson<List<SoundClipAction>>(R"(["Open"])");
  panel->onHideSounds = FromJson<List<SoundClipAction>>(R"(["Close"])");
  panel->Show();
  EXPECT_EQ(heard(), "Open ");
  Run(0.3);
  panel->Hide();
  EXPECT_EQ(heard(), "");
  // Just past the 0.2 s of the animation, since heard() finds a clip only while it is still
  // playing.
  Run(0.22);
  EXPECT_EQ(heard(), "Close ");
}

// With its first state come the effects of that, but no notice of a change.
TEST_F(ButtonTest, ToggleShowsItsFirstState) {
  for (bool isOn : {true, false}) {
    auto toggle = AddHidden<UIToggle>("Music");
    std::string told;
    toggle->onSelectedKadraEvent.Add([&] { told += "on "; });
    toggle->onDeselectKadraEvent.Add([&] { told += "off "; });
    toggle->onStateChanged.Add([&](ToggleState) { told += "changed "; });
    toggle->SetState(isOn);
    // Drops whatever SetState has told before the toggle woke, so that the log holds only what
    // follows from waking.
    told = "";
    toggle->GetObject()->SetActive(true);
    EXPECT_EQ(told, "");
    Run(0.1);
    EXPECT_EQ(told, isOn ? "on " : "off ");
    // The log is not cleared here, so the expected text begins with the effect of the first state.
    // The press adds "changed" first and then the event of the new state.
    toggle->Press();
    EXPECT_EQ(told, isOn ? "on changed off " : "off changed on ");
  }
}

// Both ways, but not as the screen opens.
TEST_F(ButtonTest, SwitchSlides) {
  auto toggle = Clone(Resources::Load<UIToggle>("Prefabs/Interface/Toggle"), canvas->GetTransform());
  Ref<UiRect> knob;
  for (const Ref<UiRect>& part : toggle->GetAllInChildren<UiRect>())
    if (part->Name() == "Knob") knob = part;
  auto place = [&] { return knob->AnchoredPosition().x; };
  Frame();
  EXPECT_EQ(place(), -34);
  for (float end : {34, -34, 34, -34}) {
    toggle->Press();
    Run(0.04);
    // The ends lie at -34 and 34. Being nearer than 30 to the middle after 0.04 s shows that the
    // knob is on its way in either direction, and has neither stayed nor jumped.
    EXPECT_LT(std::abs(place()), 30);
    Run(0.2);
    EXPECT_EQ(place(), end);
  }
}

// Three toggles in one group, with a log of what the group tells: "a+" when a goes on, "a-" when
// it goes off, and "|" when the value of the group changes. The listeners are added after the
// toggles are active.
struct TogglesTest : ElementStage {
  UIToggleGroup* group = Add<UIToggleGroup>("Group", canvas);
  std::vector<UIToggle*> toggles;
  std::string told;

  TogglesTest() {
    for (const char* name : {"a", "b", "c"}) {
      toggles.push_back(AddHidden<UIToggle>(name));
      toggles.back()->toggleGroup = group;
      toggles.back()->GetObject()->SetActive(true);
      // The size is read after the toggle was added, so a, b and c stand at x = 1, 2 and 3.
      toggles.back()->GetTransform()->SetPosition({float(toggles.size()), 0, 0});
    }
    group->onItemStateChanged.Add(
        [&](UIToggle* toggle, ToggleState state) { told += toggle->Name().Str() + (toggle->IsOn() ? "+" : "-"); });
    group->onGroupValueChanged.Add([&] { told += "|"; });
  }
};

// The first press gives "a+|" and the second "a-b+|", where the old one goes off before the new
// one comes on. The last two calls change no toggle and add a single "|" between them.
TEST_F(TogglesTest, OneIsOn) {
  toggles[0]->Press();
  toggles[1]->Press();
  toggles[1]->Press();  // the last one stays on
  toggles[1]->SetState(true);
  EXPECT_EQ(told, "a+|a-b+||");
  told = "";
  // With both permissions, a press flips its own toggle and leaves the others alone: b goes off
  // while c stays on, and then c may go off as the last one.
  group->allowSwitchOff = group->allowMultipleActiveElements = true;
  toggles[2]->Press();
  toggles[1]->Press();
  toggles[2]->Press();
  EXPECT_EQ(told, "c+|b-|c-|");
}

TEST_F(TogglesTest, PointerGoesToTheOneThatIsOn) {
  auto pointer = AddHidden<UIToggleGroupPointer>("Pointer");
  pointer->group = group;
  pointer->GetObject()->SetActive(true);
  toggles[1]->Press();
  // Toggle b stands at x = 2, and the pointer is there without a frame in between.
  EXPECT_EQ(pointer->GetTransform()->Position().x, 2);
  pointer->toggleShouldAdoptThisAsOwnChild = pointer->preserveAnchoredPosition = true;
  toggles[2]->Press();
  EXPECT_EQ(pointer->GetTransform()->Parent(), toggles[2]->GetTransform());
  EXPECT_EQ(static_cast<UiRect*>(pointer->GetTransform())->AnchoredPosition(), Vector2());
}

TEST_F(ButtonTest, SliderRunsAtEvenSpeed) {
  auto slider = AddHidden<Slider>("Music");
  auto extended = slider->GetObject()->AddComponent<UIExtendedSlider>();
  slider->SetMax(10);
  extended->tweenEase = Ease::Linear;
  int least = 0, most = 0;
  extended->onMinValueReached.Add([&] { ++least; });
  extended->onMaxValueReached.Add([&] { ++most; });
  slider->GetObject()->SetActive(true);
  // The slider wakes at its minimum of 0, and that counts as reaching it.
  EXPECT_EQ(least, 1);
  extended->Tween(5);
  Run(0.54);
  // The tween takes about a second, so an even speed gives half of the way to 5 after 0.54 s. The
  // margin of 0.3 allows for the length of frames.
  EXPECT_NEAR(slider->Value(), 2.5f, 0.3f);
  Run(0.6);
  EXPECT_EQ(slider->Value(), 5);
  extended->Tween(0);
  // Setting a value ends the running tween. Otherwise the value would go on to 0 within the next
  // second and least would become 2.
  extended->SetValue(10);
  Run(1);
  EXPECT_EQ(slider->Value(), 10);
  EXPECT_EQ(std::pair(least, most), std::pair(1, 1));
  // Minimum and maximum are now both 10, so the range is empty and a tween to 4 leaves the value
  // where it is.
  slider->SetMin(10);
  extended->Tween(4);
  EXPECT_EQ(slider->Value(), 10);
}

}  // namespace
}  // namespace game
