#pragma once

#include "engine/canvas/CanvasGroup.h"
#include "engine/world/WiredEvent.h"
#include "foundation/core/Flags.h"
#include "ui/core/AnimationList.h"
#include "ui/sound/SoundClipAction.h"

namespace game {

class UIElementChild;

enum class ElementState { InVisiable, Visiable, OnHide, OnShow };
ENUM_NAMES(ElementState, InVisiable, Visiable, OnHide, OnShow)

enum class WaitForAnimations { None = 0, OnShow = 2, OnHide = 4 };
ENUM_NAMES(WaitForAnimations, None, OnShow, OnHide)

enum class HierarchyActions { None = 0, ShowParent = 2, HideParent = 4, HideChilds = 8 };
ENUM_NAMES(HierarchyActions, None, ShowParent, HideParent, HideChilds)

enum class DisableBy { CanvasGroup, SceneObject, None };
ENUM_NAMES(DisableBy, CanvasGroup, SceneObject, None)

// Something that shows and hides: a screen, a panel, a hint. It plays animations and sounds, raises events at the start
// or at the end of either, and switches its object or its canvas group off while it is hidden. Whether a request acts
// is up to IsVisible: a hidden one starts with its object inactive (or its canvas group's alpha at 0).
class UIElementBase : public Component {
  DESCRIBED(UIElementBase, Component)

 public:
  FIELD(onShowAnimations, AnimationList);
  FIELD(onHideAnimations, AnimationList);
  FIELD(soundWaitForAnimations, WaitForAnimations) = WaitForAnimations::None;
  FIELD(onShowSounds, List<SoundClipAction>);
  FIELD(onHideSounds, List<SoundClipAction>);
  FIELD(kadraEventsWaitForAnimations, WaitForAnimations) = WaitForAnimations::OnHide;
  FIELD(onShowKadraEvents, WiredEvent);
  FIELD(onHideKadraEvents, WiredEvent);
  FIELD(disableBy, DisableBy) = DisableBy::SceneObject;
  FIELD(hierarchyActions, HierarchyActions) = HierarchyActions::ShowParent;
  // OnShow: pressed only once it is shown; OnHide: not any more while it hides.
  FIELD(nonInteractableWhile, WaitForAnimations) = WaitForAnimations::None;

  CALLABLE(Show) virtual void Show() = 0;
  CALLABLE(Hide) virtual void Hide() = 0;
  virtual void OnShow();  // whatever canvas or group say
  virtual void OnHide();

  virtual bool IsVisible() const;    // also while it appears, but not while it hides
  bool IsVisiableHierarchy() const;  // with all elements above
  ElementState State() const { return mState; }
  double StateTimestamp() const { return m_StateTimestamp; }  // real time of its last change
  bool AreShowEventsDue() const { return m_AreShowEventsDue; }

  const Ref<UIElementBase>& ParentElement() const { return m_ParentElement; }  // the nearest one above
  Ref<UIElementBase> FindParentElement();
  void FindChildElements();

  void AddChild(UIElementChild* child);
  void RemoveChild(UIElementChild* child);

  virtual void Initialize();  // once, before or at its creation
  void OnCreate() override { Initialize(); }
  void OnDestroying() override;

 protected:
  virtual void OnVisiable();  // the show has ended
  virtual void OnInVisiable();
  virtual void PlayShowAnimations();
  virtual void PlayHideAnimations();
  virtual void OnAnyShowAnimationCompleted();
  virtual void OnAnyHideAnimationCompleted();
  virtual void InvokeNavigation(WaitForAnimations moment, bool isAtEnd) {}  // last at each start and end

 private:
  void SetState(ElementState state);
  void SetInteractable(bool value);
  void HideOthers();
  void RaiseShowEvents();
  void TellChildren(void (UIElementChild::*notice)());

  List<Ref<UIElementChild>> childElements;
  ElementState mState = ElementState::InVisiable;
  Ref<CanvasGroup> canvasGroup;
  Ref<UIElementBase> m_ParentElement;
  List<Ref<UIElementBase>> childUIElements;
  bool isInitialized = false;
  bool isCanvasGroupUsedInShowAnimations = false;
  double m_StateTimestamp = 0;
  bool m_AreShowEventsDue = false;  // in the present transition
  bool m_IsHidingOthers = false;
};

}  // namespace game
