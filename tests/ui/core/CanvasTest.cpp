/*
 * Checks how a UICanvas finds elements by ID and group, and how navigation steps, the back key and
 * triggers show and hide them. Tests call Build to make hidden elements with one-letter names and
 * then Begin to wake the canvas. They compare Shown(), the names of the visible elements in the
 * order in which they were built. Listeners and navigation events have to be added between Build
 * and Begin or before the first Show.
 */
#include "ElementStage.h"
#include "engine/input/Input.h"
#include "ui/core/UINavigationTrigger.h"

namespace game {
namespace {

struct CanvasTest : ElementStage {
  UICanvas* ui = nullptr;
  List<UIElement*> elements;

  // Hidden elements named by letters; those of "Screens" show one at a time.
  void Build(const char* names, const char* group = "Screens") {
    for (const char* name = names; *name; ++name) {
      elements.Add(AddHidden<UIElement>(Text(std::string_view(name, 1))));
      elements.Last()->group = group;
    }
    // A second call adds elements to the same hidden canvas, as in Build("abc") followed by
    // Build("xyz", "Hints").
    if (ui) return;
    ui = AddHidden<UICanvas>("Interface");
    ui->elementGroups.Add({.Name = "Screens"});
    ui->elementGroups.Add({.Name = "Hints", .Settings = GroupSettings::Additive});
  }
  void Begin() { ui->GetObject()->SetActive(true); }
  std::string Shown() const {
    std::string names;
    for (UIElement* element : elements)
      if (element->IsVisible()) names += element->Name().Str();
    return names;
  }
};

TEST_F(CanvasTest, TellsOfElementsThatCantBeToldApart) {
  Build("aba");
  // Announced before Begin, because the canvas finds the second "a" as it wakes.
  ExpectLine("Another UI Element has the same ID : a");
  Begin();
}

TEST_F(CanvasTest, ShowsScreensOneAtATimeAndHintsTogether) {
  Build("abc");
  Build("xyz", "Hints");
  Begin();
  struct Case {
    NavigatioEvent step;
    const char* shown;
  };
  // With a group the step goes to all elements of that group, without one to the single element
  // named.
  auto step = [](const char* element, const char* group, ElementAction action) {
    NavigatioEvent event;
    event.uiElement = *group ? ElementID(ConstIDs::allSelected) : ElementID(element);
    event.group = group;
    event.elementAction = action;
    return event;
  };
  using enum ElementAction;
  // The steps build on each other, so each row starts from what the row before has left. Toggling
  // "Hints" while x and y are visible flips each by itself and leaves z. Showing the whole group
  // "Screens" at once puts a, b and c side by side, and the next single Show sends b and c away.
  for (const Case& c : {Case{step("a", "", Show), "a"},
                        {step("b", "", Show), "b"},
                        {step("b", "", Show), "b"},
                        {step("x", "", Show), "bx"},
                        {step("y", "", Toggle), "bxy"},
                        {step("c", "", None), "bxy"},
                        {step("", "Hints", Toggle), "bz"},
                        {step("", "Screens", Show), "abcz"},
                        {step("a", "", Show), "az"},  // it is there already, but not alone
                        {step("a", "", Hide), "z"},
                        {step("a", "", Toggle), "az"},
                        {step("", "Hints", Hide), "a"}}) {
    c.step.Invoke();
    EXPECT_EQ(Shown(), c.shown);
  }
  ExpectLine("UI Element not found ! ID : ");
  UICanvas::ShowElement("nowhere");
  UICanvas::ShowAllGroupElements("nowhere");
  EXPECT_EQ(Shown(), "a");
}

// Each visible one reacts, and those that an earlier one has just opened as well.
TEST_F(CanvasTest, BackKeyReachesAllThatAreVisible) {
  Build("abcd", "Hints");
  std::string told;
  for (UIElement* element : elements)
    element->onBackButtonKadraEvents.Add([&told, element] { told += element->Name().Str(); });
  // The key opens c through b, and c then hears the same key. The hidden d tells nothing.
  elements[1]->onBackButtonNavEvents.Add(FromJson<NavigatioEvent>(R"(["c", "Show"])"));
  Begin();
  elements[0]->Show();
  elements[1]->Show();
  Input::PressKey(Key::Escape);
  Run(0.1);
  EXPECT_EQ(told, "abc");
}

TEST_F(CanvasTest, ElementsLeadOnAtTheStartOrTheEnd) {
  Build("abcd", "Hints");
  Animate(elements[0]->onShowAnimations, elements[0], {0.1f});
  Animate(elements[0]->onHideAnimations, elements[0], {0.1f});
  elements[0]->onShowNavEvents.Add(FromJson<NavigatioEvent>(R"(["b", "Show"])"));
  // This step names no element but the group, and so reaches b. It waits for the hide animation of
  // 0.1 s, whereas the step on show runs at once: b is still there right after Hide and gone 0.2 s
  // later.
  elements[0]->onHideNavEvents.Add(FromJson<NavigatioEvent>(R"(["*Hints", "Hide"])"));
  Begin();
  elements[0]->Show();
  EXPECT_EQ(Shown(), "ab");
  Run(0.2);
  elements[0]->Hide();
  EXPECT_EQ(Shown(), "b");
  Run(0.2);
  EXPECT_EQ(Shown(), "");
}

TEST_F(CanvasTest, ForgetsElementsThatEnd) {
  Build("ab");
  Begin();
  elements[0]->Show();
  EXPECT_TRUE(ui->IsValildElementID("a"));
  DestroyNow(elements[0]->GetObject());
  EXPECT_FALSE(ui->IsValildElementID("a"));
  EXPECT_TRUE(ui->IsValildElementID(ConstIDs::allSelected));
  auto late = AddHidden<UIElement>("late");
  UICanvas::AddUIElement(late);
  // Adding the same element again changes nothing: b and late make 2.
  UICanvas::AddUIElement(late);
  EXPECT_EQ(ui->uiElements.Count(), 2);
}

// Its object wakes inside the show that it listens to.
TEST_F(CanvasTest, TriggerRunsOnceAtEachShow) {
  Build("ab", "Hints");
  auto trigger = NewObject("Trigger", elements[0])->AddComponent<UINavigationTrigger>();
  trigger->trigger = ActionTriggerBase::Trigger::OnShow;
  trigger->events.Add(FromJson<NavigatioEvent>(R"(["b", "Toggle"])"));
  Begin();
  elements[0]->Show();
  EXPECT_EQ(Shown(), "ab");
  // The trigger toggles b, so the first show of a brings b and the second takes it away. Hiding a
  // leaves b alone.
  elements[0]->Hide();
  elements[0]->Show();
  EXPECT_EQ(Shown(), "a");
  // The list holds one event, so 5 and -1 lie outside it, while 0 toggles b back on.
  trigger->Invoke(5);
  trigger->Invoke(-1);
  trigger->Invoke(0);
  EXPECT_EQ(Shown(), "ab");
}

}  // namespace
}  // namespace game
