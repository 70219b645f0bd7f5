/*
 * Checks the life of single elements: the order of their events, interrupted transitions, ways of
 * switching off, parents and children, and groups that keep one element open. Most tests use
 * UIAutonomeElement, which is shown and hidden by direct calls; those on the hierarchy use
 * UIElement together with a UICanvas. State, visibility and the active object are checked
 * separately, since an element on its way out no longer counts as visible while its object is
 * still active. Elements are destroyed at the end of a round where their listeners refer to
 * variables of that round.
 */
#include "ElementStage.h"
#include "ui/core/UIAutonomeElementGroup.h"
#include "ui/core/UIElementChild.h"
#include "ui/core/UIElementSwitch.h"

namespace game {
namespace {

using ElementTest = ElementStage;

// What an element tells when requests interrupt its transitions. It raises s as it begins to show and h when it is
// hidden; what stands below it raises S when it is shown and H as it begins to hide.
TEST_F(ElementTest, InterruptedTransitions) {
  struct Case {
    const char* script;  // show, hide, or seconds to wait
    const char* told;
    ElementState end;
    // A transition lasts as long as its longest animation. By default showing takes 0.3 s, so
    // "show 0.2" is still on its way and "show 0.4" has arrived.
    std::vector<float> showAnimations = {0.1f, 0.3f}, hideAnimations = {0.2f};
    const char* reaction = "";  // "s hide": what the element is asked for, once, as it tells of that
  };
  using enum ElementState;
  // In "show 0.4 hide 0.3" s comes at once, S at 0.3 s, H as hiding begins and h 0.2 s later. In
  // "show 0.2 hide 0.6" the hide interrupts, so S never comes, but H and h do. Without animations
  // everything falls into the call itself, and what stands below is told before the element's own
  // show events: "Ss". A request for the state that is already there or on its way adds nothing.
  const Case kCases[] = {
      {"show 0.2", "s", OnShow},
      {"show 0.4", "sS", Visiable},
      {"show 0.4 hide 0.1", "sSH", OnHide},
      {"show 0.4 hide 0.3", "sSHh", InVisiable},
      {"show show 0.1 show 0.4 hide hide 0.1 hide 0.3 hide", "sSHh", InVisiable},
      {"hide 0.3", "", InVisiable},
      {"show 0.2 hide 0.6", "sHh", InVisiable},
      {"show 0.4 hide 0.1 show 0.5", "sSHsS", Visiable},
      {"show hide show hide show 0.5", "sHsHsS", Visiable},
      {"show 0.2 hide 0.1 show 0.2 hide 0.1 show 0.4", "sHsHsS", Visiable},
      {"show 0.4 hide 0.3 show 0.4", "sSHhsS", Visiable},
      // Animations that end together end the transition once.
      {"show 0.4 hide 0.4", "sSHh", InVisiable, {0.3f, 0.3f}, {0.2f, 0.2f, 0.2f}},
      {"show 0.1", "sS", Visiable, {0}},
      {"show", "Ss", Visiable, {}, {}},
      {"show hide", "SsHh", InVisiable, {}, {}},
      {"show hide show", "SsHhSs", Visiable, {}, {}},
      {"show 0.2 hide", "sHh", InVisiable, {0.3f}, {}},
      // Asked for the opposite in its own events.
      {"show 0.5", "sHh", InVisiable, {0.3f}, {0.2f}, "s hide"},
      {"show 0.7", "sSHh", InVisiable, {0.3f}, {0.2f}, "S hide"},
      {"show 0.4 hide 0.4", "sSHsS", Visiable, {0.3f}, {0.2f}, "H show"},
      {"show 0.4 hide 0.7", "sSHhsS", Visiable, {0.3f}, {0.2f}, "h show"},
      {"show", "SHhs", InVisiable, {}, {}, "S hide"},
      {"show hide", "SsHhSs", Visiable, {}, {}, "h show"},
  };
  for (const Case& c : kCases) {
    SCOPED_TRACE(std::string(c.script) + (*c.reaction ? std::string(" / ") + c.reaction : ""));
    auto element = AddHidden<UIAutonomeElement>("Panel");
    Animate(element->onShowAnimations, element, c.showAnimations);
    Animate(element->onHideAnimations, element, c.hideAnimations);
    auto below = NewObject("Below", element)->AddComponent<UIElementChild>();
    // This puts S at the end of the show animations but leaves H at the start of hiding, so the
    // log has marks at both ends of each transition.
    below->kadraEventsWaitForAnimations = WaitForAnimations::OnShow;

    std::string told, reaction = c.reaction;
    auto ask = [&](std::string_view request) { request == "show" ? element->Show() : element->Hide(); };
    auto tell = [&](char what) {
      return [&, what] {
        told += what;
        // An emptied reaction begins with no letter, so later events just write to the log.
        if (!reaction.starts_with(what)) return;
        // The reaction is emptied before the request is made, as ask may raise events that come
        // back here before it returns. With "h show" the rest after the letter and the space is
        // "show".
        std::string request = std::exchange(reaction, "").substr(2);
        ask(request);
      };
    };
    element->onShowKadraEvents.Add(tell('s'));
    element->onHideKadraEvents.Add(tell('h'));
    below->onShowKadraEvents.Add(tell('S'));
    below->onHideKadraEvents.Add(tell('H'));

    std::istringstream script(c.script);
    // Words that begin with a digit are seconds to run, the others are requests.
    for (std::string word; script >> word;) isdigit(word[0]) ? Run(std::stod(word)) : ask(word);
    EXPECT_EQ(told, c.told);
    EXPECT_EQ(element->State(), c.end) << EnumText(element->State());
    // The object stays active through the whole of OnHide, or the hide animations could not play.
    EXPECT_EQ(element->GetObject()->IsActive(), c.end != InVisiable);
    // The listeners hold references to told and reaction, which end with this round.
    DestroyNow(element->GetObject());
  }
}

// The element is destroyed by its own listener at four moments: 0 as it begins to show, 1 after
// the show animation, 2 and 3 in the hide events under either setting. The calls that raise these
// events must not touch the element afterwards.
TEST_F(ElementTest, EndsInItsOwnEvents) {
  for (int moment = 0; moment < 4; ++moment) {
    auto element = AddHidden<UIAutonomeElement>("Panel");
    // The reference turns false once the element is gone, which a plain pointer would not. In
    // moments 0 and 1 that has happened before Hide, hence the check there.
    Ref<UIAutonomeElement> panel = element;
    Animate(element->onShowAnimations, element, {0.1f});
    element->kadraEventsWaitForAnimations = moment % 2 ? WaitForAnimations::OnShow : WaitForAnimations::OnHide;
    auto end = [panel] { DestroyNow(panel->GetObject()); };
    (moment < 2 ? element->onShowKadraEvents : element->onHideKadraEvents).Add(end);
    panel->Show();
    Run(0.2);
    if (panel) panel->Hide();
    Run(0.2);
    EXPECT_FALSE(panel);
  }
}

TEST_F(ElementTest, IsSwitchedOffAsItIsTold) {
  using enum DisableBy;
  for (DisableBy way : {CanvasGroup, SceneObject, None}) {
    SCOPED_TRACE(EnumText(way));
    auto element = AddHidden<UIAutonomeElement>("Panel");
    auto group = element->GetObject()->AddComponent<engine::CanvasGroup>();
    // Starts at 0 so that Show has something to put right, whichever way the element is switched
    // off.
    group->alpha = 0;
    element->disableBy = way;
    element->nonInteractableWhile = WaitForAnimations(6);
    Animate(element->onShowAnimations, element, {0.1f});
    Animate(element->onHideAnimations, element, {0.1f});
    // In this way the object stays active throughout and the alpha alone hides the element.
    if (way == CanvasGroup) element->GetObject()->SetActive(true);
    element->Show();
    EXPECT_TRUE(element->IsVisible());
    EXPECT_EQ(group->alpha, 1);
    Run(0.2);
    EXPECT_TRUE(group->interactable);
    element->Hide();
    // Input and visibility end with the call to Hide, not with the animation 0.1 s later.
    EXPECT_FALSE(group->interactable);
    EXPECT_FALSE(element->IsVisible());
    Run(0.2);
    // After hiding, SceneObject has switched off the object and CanvasGroup has set alpha to 0.
    // None leaves both as they were, and still the element counts as hidden.
    EXPECT_EQ(element->GetObject()->IsActive(), way != SceneObject);
    EXPECT_EQ(group->alpha, way == CanvasGroup ? 0 : 1);
    EXPECT_FALSE(element->IsVisible());
  }
}

// Many elements only have animations for one of the two ways.
TEST_F(ElementTest, InterruptedAnimationsDontGoOn) {
  // Makes a panel with one fade of 0.2 s; the member pointer says whether it plays on show or on
  // hide.
  auto panel = [&](const char* name, AnimationList UIElementBase::*list, float from, float to) {
    auto element = AddHidden<UIAutonomeElement>(name);
    element->GetObject()->AddComponent<engine::CanvasGroup>();
    auto fade = element->GetObject()->AddComponent<TweenAnimation>();
    fade->kind = "fade";
    fade->targetKind = "canvas group";
    fade->from = from;
    fade->to = to;
    fade->duration = 0.2f;
    (element->*list).AddIfMissing(fade);
    return element;
  };
  auto appears = panel("Appears", &UIElementBase::onShowAnimations, 0, 1);
  appears->disableBy = DisableBy::CanvasGroup;
  appears->Show();
  Run(0.1);
  // The fade is halfway and there is no hide animation to replace it. If it went on, it would
  // bring alpha back to 1 after the panel has been hidden.
  appears->Hide();
  Run(0.3);
  EXPECT_EQ(appears->Get<engine::CanvasGroup>()->alpha, 0);

  auto vanishes = panel("Vanishes", &UIElementBase::onHideAnimations, 1, 0);
  auto shrink = vanishes->GetObject()->AddComponent<TweenAnimation>();
  shrink->kind = "scale";
  shrink->to = 0;
  shrink->duration = 0.2f;
  vanishes->onHideAnimations.AddIfMissing(shrink);
  vanishes->Show();
  // The first round breaks off the hide animations halfway, the second lets them end. Either way
  // Show has to restore alpha and scale itself, as no show animation does it.
  for (float wait : {0.1f, 0.3f}) {
    vanishes->Hide();
    Run(wait);
    vanishes->Show();
    Run(0.3);
    EXPECT_EQ(vanishes->Get<engine::CanvasGroup>()->alpha, 1);
    EXPECT_EQ(vanishes->GetTransform()->LocalScale(), Vector3(1));
  }
}

// Others may switch its object: then what is on screen counts, and the log tells.
TEST_F(ElementTest, BelievesWhatIsOnScreen) {
  auto element = AddHidden<UIAutonomeElement>("Panel");
  element->Show();
  // Switched off behind the element's back: its state still says visible. Show must not take that
  // for granted and do nothing, but bring the object back.
  element->GetObject()->SetActive(false);
  ExpectLine("UI Element state is Visible but gameObject is disabled: Panel");
  element->Show();
  EXPECT_TRUE(element->IsVisible());
  element->Hide();
  element->GetObject()->SetActive(true);
  ExpectLine("UI Element state is Invisible but gameObject is active: Panel");
  element->Hide();
  EXPECT_FALSE(element->IsVisible());
}

TEST_F(ElementTest, ParentsAndChildrenFollow) {
  auto screen = AddHidden<UIElement>("Screen");
  auto tab = AddHidden<UIElement>("Tab", screen);
  auto list = AddHidden<UIElement>("List", tab);
  screen->hierarchyActions = HierarchyActions::HideChilds;
  // The two values are flags, so a list can both open and close its parent.
  list->hierarchyActions = HierarchyActions(int(HierarchyActions::ShowParent) | int(HierarchyActions::HideParent));
  Add<UICanvas>()->OnCreate();
  auto shown = [&] { return std::tuple(screen->IsVisible(), tab->IsVisible(), list->IsVisible()); };
  // Showing goes all the way up, from the list over the tab to the screen. Hiding goes up one step
  // only, so the next check finds the screen still visible.
  list->Show();
  EXPECT_EQ(shown(), std::tuple(true, true, true));
  EXPECT_TRUE(list->IsVisiableHierarchy());
  list->Hide();
  EXPECT_EQ(shown(), std::tuple(true, false, false));
  list->Show();
  screen->Hide();
  EXPECT_EQ(shown(), std::tuple(false, false, true)) << "only the tab stands directly below the screen";
  // The list itself still counts as visible, but what it stands in is hidden.
  EXPECT_FALSE(list->IsVisiableHierarchy());
}

TEST_F(ElementTest, ChildrenFollowWhereverTheCanvasStands) {
  Object* scene = NewObject("Scene", canvas);
  scene->SetActive(false);
  auto screen = AddHidden<UIElement>("Screen", scene), tab = AddHidden<UIElement>("Tab", screen);
  screen->hierarchyActions = HierarchyActions::HideChilds;
  screen->GetObject()->SetActive(true);
  // This canvas stands beside the screen, not above it, and is made after it. The link from screen
  // to tab has to come about all the same.
  NewObject("Interface", scene)->AddComponent<UICanvas>();
  scene->SetActive(true);
  screen->GetObject()->SetActive(false);
  screen->Show();
  tab->Show();
  screen->Hide();
  EXPECT_FALSE(tab->IsVisible());
}

TEST_F(ElementTest, GroupShowsOneAtATime) {
  auto group = Add<UIAutonomeElementGroup>();
  UIAutonomeElement* panels[3];
  for (auto& panel : panels) {
    panel = AddHidden<UIAutonomeElement>("Panel");
    panel->elementGroup = group;
    // The objects are still inactive, so this is called by hand, after the group has been set.
    panel->Initialize();
  }
  std::string told;
  group->onItemStateChanged.Add([&](UIAutonomeElement* panel, ElementAction action) {
    // The panels share a name, so the log uses their index: "2Show" is panels[2].
    told += std::to_string(std::find(panels, panels + 3, panel) - panels) + EnumText(action) + " ";
  });
  group->onGroupValueChanged.Add([&] { told += "| "; });
  // The first call tells "0Show | ", the second "0Hide 2Show | ". Hiding the last one and the
  // toggle of panel 1 add nothing; "2Hide | " comes once switching off is allowed.
  panels[0]->Show();
  panels[2]->Show();
  panels[2]->Hide();  // the last one stays
  group->SetState(panels[1], ElementAction::Toggle);
  group->allowSwitchOff = true;
  panels[2]->Hide();
  EXPECT_EQ(told, "0Show | 0Hide 2Show | 2Hide | ");
}

TEST_F(ElementTest, SwitchReturnsToTheLastOne) {
  auto element = [&](const char* name) { return AddHidden<UIAutonomeElement>(name); };
  UIAutonomeElement *shop = element("Shop"), *heroes = element("Heroes");
  auto last = AddHidden<UIElementSwitch>("Menu");
  last->elements = {shop, heroes};
  last->GetObject()->SetActive(true);
  // Nothing has been shown yet, so the first in the list opens. After heroes has been open, the
  // same call brings heroes back and leaves the shop closed.
  last->Show();
  EXPECT_TRUE(shop->IsVisible());
  shop->Hide();
  heroes->Show();
  heroes->Hide();
  last->Show();
  EXPECT_TRUE(heroes->IsVisible() && !shop->IsVisible());
}

}  // namespace
}  // namespace game
