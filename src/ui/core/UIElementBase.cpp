/*
 * Carries an element through its shows and hides: OnShow to Visiable, OnHide to InVisiable.
 * OnShow() and OnHide() do the work due at the start, then play the animations, whose completion
 * handlers call OnVisiable() or OnInVisiable(); without animations these are called directly. The
 * wait flags decide at which of the two steps sounds, events and navigation go out. Since these
 * may start the opposite transition, mState is read again before a step that belongs to one
 * direction only.
 */
#include "ui/core/UIElementBase.h"

#include "engine/base/Log.h"
#include "engine/world/Clock.h"
#include "ui/core/UICanvas.h"
#include "ui/core/UIElementChild.h"

namespace game {

REGISTER(UIElementBase);

void UIElementBase::Initialize() {
  // A second call ends here, so the completion handlers are added once.
  if (std::exchange(isInitialized, true)) return;
  canvasGroup = Get<CanvasGroup>();
  onShowAnimations.AssignParams(TweenIDs::onShow, *this);
  onShowAnimations.Adopt();
  onShowAnimations.OnAnyDone(this, &UIElementBase::OnAnyShowAnimationCompleted);
  isCanvasGroupUsedInShowAnimations = onShowAnimations.FadesCanvasGroup();
  onHideAnimations.AssignParams(TweenIDs::onHide, *this);
  onHideAnimations.Adopt();
  onHideAnimations.OnAnyDone(this, &UIElementBase::OnAnyHideAnimationCompleted);
  // With neither flag the parent stays unset until something calls FindParentElement(), and
  // IsVisiableHierarchy() ends its walk at this element.
  if (IsFlagSet(hierarchyActions, HierarchyActions::ShowParent) ||
      IsFlagSet(hierarchyActions, HierarchyActions::HideParent))
    FindParentElement();
  if (IsFlagSet(hierarchyActions, HierarchyActions::HideChilds)) FindChildElements();
}

void UIElementBase::OnDestroying() {
  onShowAnimations.Kill();
  onHideAnimations.Kill();
}

// ---- Transitions. Events may ask for the opposite at any point: then all that is due at the start still goes out, but
// the state, the object and the animations are the newer transition's.

void UIElementBase::OnShow() {
  if (IsVisible()) return;
  if (*UICanvas::DebugMode) Log::Info("UI Show: " + Name());
  if (IsFlagSet(hierarchyActions, HierarchyActions::ShowParent) && m_ParentElement) {
    m_ParentElement->Show();
    // Going on would start the same show a second time.
    if (IsVisible()) return;  // the parent showed it
  }
  SetState(ElementState::OnShow);
  m_AreShowEventsDue = true;
  if (!GetObject()->IsActive()) GetObject()->SetActive(true);
  // With no show animations to overwrite what the hide animations changed, rewinding these puts it
  // back.
  if (mState == ElementState::OnShow && onShowAnimations.IsEmpty()) onHideAnimations.Rewind();  // else they go on
  if (mState == ElementState::OnShow && canvasGroup) {
    if (!IsFlagSet(nonInteractableWhile, WaitForAnimations::OnShow)) SetInteractable(true);
    // OnInVisiable() may have left alpha at 0, which IsVisible() would report as hidden. Show
    // animations that fade the group set it themselves.
    if (!isCanvasGroupUsedInShowAnimations) canvasGroup->alpha = 1;
  }
  if (!IsFlagSet(soundWaitForAnimations, WaitForAnimations::OnShow)) InvokeAll(onShowSounds);
  // Without animations the end step runs inside this call, so its events, child notices and
  // navigation go out before those of the start below.
  if (mState == ElementState::OnShow) onShowAnimations.IsEmpty() ? OnVisiable() : PlayShowAnimations();
  if (!IsFlagSet(kadraEventsWaitForAnimations, WaitForAnimations::OnShow)) RaiseShowEvents();
  TellChildren(&UIElementChild::OnShow);
  InvokeNavigation(WaitForAnimations::OnShow, false);
}

void UIElementBase::OnVisiable() {
  SetState(ElementState::Visiable);
  if (IsFlagSet(soundWaitForAnimations, WaitForAnimations::OnShow)) InvokeAll(onShowSounds);
  if (IsFlagSet(kadraEventsWaitForAnimations, WaitForAnimations::OnShow)) RaiseShowEvents();
  // A sound or event above may have begun a hide, which must not get its touches back.
  if (IsFlagSet(nonInteractableWhile, WaitForAnimations::OnShow) && mState == ElementState::Visiable)
    SetInteractable(true);
  TellChildren(&UIElementChild::OnVisiable);
  InvokeNavigation(WaitForAnimations::OnShow, true);
}

void UIElementBase::OnHide() {
  // The state stays visible while HideOthers() runs, so a child with HideParent would hide this
  // one again, and so on without end; the flag stops that.
  if (!IsVisible() || m_IsHidingOthers) return;
  if (*UICanvas::DebugMode) Log::Info("UI Hide: " + Name());
  m_IsHidingOthers = true;
  Guard(Name(), [this] { HideOthers(); });
  // Left set, it would make the element ignore every later hide.
  m_IsHidingOthers = false;
  SetState(ElementState::OnHide);
  // A show cut short before its end drops the events that were waiting for it.
  m_AreShowEventsDue = false;
  if (!IsFlagSet(soundWaitForAnimations, WaitForAnimations::OnHide)) InvokeAll(onHideSounds);
  if (!IsFlagSet(kadraEventsWaitForAnimations, WaitForAnimations::OnHide)) onHideKadraEvents.RaiseGuarded();
  if (IsFlagSet(nonInteractableWhile, WaitForAnimations::OnHide) && mState == ElementState::OnHide)
    SetInteractable(false);
  TellChildren(&UIElementChild::OnHide);
  if (mState == ElementState::OnHide) onHideAnimations.IsEmpty() ? OnInVisiable() : PlayHideAnimations();
  InvokeNavigation(WaitForAnimations::OnHide, false);
}

// Those may want to hide this one in turn.
void UIElementBase::HideOthers() {
  if (IsFlagSet(hierarchyActions, HierarchyActions::HideChilds))
    for (const Ref<UIElementBase>& child : List(childUIElements))
      if (child) child->Hide();
  if (IsFlagSet(hierarchyActions, HierarchyActions::HideParent) && m_ParentElement) m_ParentElement->Hide();
}

void UIElementBase::OnInVisiable() {
  // Done while the state is still OnHide, for which IsVisible() is false without an error. A show
  // asked for meanwhile therefore starts as usual and changes the state, which the next line
  // notices.
  if (disableBy == DisableBy::SceneObject) GetObject()->SetActive(false);
  if (mState != ElementState::OnHide) return;  // somebody who heard of that showed it again
  if (disableBy == DisableBy::CanvasGroup && canvasGroup) {
    onShowAnimations.Pause();  // they would bring it back
    canvasGroup->alpha = 0;
    SetInteractable(false);
  }
  SetState(ElementState::InVisiable);
  if (IsFlagSet(soundWaitForAnimations, WaitForAnimations::OnHide)) InvokeAll(onHideSounds);
  if (IsFlagSet(kadraEventsWaitForAnimations, WaitForAnimations::OnHide)) onHideKadraEvents.RaiseGuarded();
  TellChildren(&UIElementChild::OnInVisiable);
  InvokeNavigation(WaitForAnimations::OnHide, true);
}

void UIElementBase::PlayShowAnimations() {
  if (onShowAnimations.IsEmpty()) return;
  // Both sets may drive the same properties, so the opposite one stops first.
  onHideAnimations.Pause();
  onShowAnimations.Restart();
}
void UIElementBase::PlayHideAnimations() {
  if (onHideAnimations.IsEmpty()) return;
  onShowAnimations.Pause();
  onHideAnimations.Restart();
}

void UIElementBase::OnAnyShowAnimationCompleted() {
  // Runs as any one animation ends. Of two that take 0.2 and 0.5 seconds, the first finds the list
  // still playing and the second ends the show. The state check drops completions that come after
  // a hide has begun.
  if (mState == ElementState::OnShow && !onShowAnimations.IsPlaying()) OnVisiable();
}
void UIElementBase::OnAnyHideAnimationCompleted() {
  if (mState == ElementState::OnHide && !onHideAnimations.IsPlaying()) OnInVisiable();
}

void UIElementBase::SetState(ElementState state) {
  // Setting the present state again keeps the old timestamp.
  if (std::exchange(mState, state) != state) m_StateTimestamp = Clock::Real();
}

void UIElementBase::SetInteractable(bool value) {
  // Without a canvas group, nonInteractableWhile has no effect.
  if (canvasGroup) canvasGroup->interactable = canvasGroup->blocksTouches = value;
}

void UIElementBase::RaiseShowEvents() {
  // Cleared first, so that a handler asking AreShowEventsDue() already gets false.
  m_AreShowEventsDue = false;
  onShowKadraEvents.RaiseGuarded();
}

// ---- What is seen

bool UIElementBase::IsVisible() const {
  bool isActive = GetObject()->IsActive();
  // A missing group counts as alpha 0, so an element disabled by CanvasGroup but without one still
  // passes as hidden.
  float alpha = canvasGroup ? canvasGroup->alpha : 0;
  switch (mState) {
    case ElementState::OnHide:
      return false;
    // What is on screen outweighs the state. An object that is active while mState is still
    // InVisiable counts as visible: OnShow() then does nothing, and OnHide() can still put it
    // away.
    case ElementState::InVisiable:
      if (disableBy == DisableBy::SceneObject && isActive)
        Log::Error("UI Element state is Invisible but gameObject is active: " + Name());
      else if (disableBy == DisableBy::CanvasGroup && alpha != 0)
        Log::Error("UI Element state is Invisible but canvasGroup is visible: " + Name());
      else
        return false;
      return true;
    default:
      // The reverse case: an object switched off from outside counts as hidden, so it can be shown
      // again. Alpha 0 is accepted when the show animations fade the group, as they may start from
      // there.
      if (!isActive)
        Log::Error("UI Element state is Visible but gameObject is disabled: " + Name());
      else if (canvasGroup && !isCanvasGroupUsedInShowAnimations && alpha == 0)
        Log::Error("UI Element state is Visible but canvasGroup is hidden: " + Name());
      else
        return true;
      return false;
  }
}

bool UIElementBase::IsVisiableHierarchy() const {
  for (const UIElementBase* element = this; element; element = element->m_ParentElement.Get())
    if (!element->IsVisible()) return false;
  return true;
}

// ---- Above and below

Ref<UIElementBase> UIElementBase::FindParentElement() {
  // Starts one level up so that the element can't find itself. A parent once found is kept, even
  // if the object moves under another.
  if (Transform* above = GetTransform()->Parent(); above && !m_ParentElement)
    m_ParentElement = above->GetInParents<UIElementBase>();
  return m_ParentElement;
}

void UIElementBase::FindChildElements() {
  Ref<UICanvas> canvas = UICanvas::Inst();
  if (!canvas) return;
  // The canvas may not have collected its elements yet.
  canvas->FindElements();
  for (const Ref<UIElement>& element : canvas->uiElements)
    if (element && element->FindParentElement() == this) childUIElements.Add(element);
}

void UIElementBase::AddChild(UIElementChild* child) {
  if (!childElements.Contains(child)) childElements.Add(child);
}
void UIElementBase::RemoveChild(UIElementChild* child) { childElements.Remove(child); }

void UIElementBase::TellChildren(void (UIElementChild::*notice)()) {
  // Walks a copy, because a notice may raise events that add or remove children.
  for (const Ref<UIElementChild>& child : List(childElements))
    if (child) (child.Get()->*notice)();
}

}  // namespace game
