#pragma once

#include "engine/world/Clock.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

class UIItemGroupBase : public Component {
  DESCRIBED(UIItemGroupBase, Component)

 public:
  FIELD(allowSwitchOff, bool) = false;  // also the last active item
  FIELD(allowMultipleActiveElements, bool) = false;

  double LastSwitchTime = 0;  // real time, as that of clicks
  Event<> onGroupValueChanged;
};

// Items of which one is active at a time: tabs, or panels in the same place. They register themselves.
template <class TItem, class TState>
class UIItemGroup : public UIItemGroupBase {
 public:
  Event<TItem*, TState> onItemStateChanged;

  virtual void SetState(TItem* item, TState newState) = 0;
  void Register(TItem* item) {
    if (!groupItems.Contains(item)) groupItems.Add(item);
  }
  void Unregister(TItem* item) { groupItems.Remove(item); }

 protected:
  virtual bool IsOn(const TItem& item) const = 0;
  virtual bool Turn(TItem& item, bool on) = 0;  // false when it was already

  bool Contains(TItem* item) const { return item && groupItems.Contains(item); }
  bool Switch(TItem& item, bool on) {  // false when nothing changed
    LastSwitchTime = Clock::Real();
    bool isChanged = false;
    if (on && !allowMultipleActiveElements)
      for (const Ref<TItem>& other : List(groupItems))
        if (other && other != &item) isChanged |= Turn(*other, false);
    bool isOtherOn = groupItems.Find([&](const Ref<TItem>& other) { return other && other != &item && IsOn(*other); });
    if (on || isOtherOn || allowSwitchOff) isChanged |= Turn(item, on);
    return isChanged;
  }

 private:
  List<Ref<TItem>> groupItems;
};

}  // namespace game
