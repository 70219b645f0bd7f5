#pragma once

#include "ui/core/ActionTriggerBase.h"
#include "ui/core/NavigatioEvent.h"

namespace game {

class UINavigationTrigger : public ActionTriggerBase {
  DESCRIBED(UINavigationTrigger, ActionTriggerBase)

 public:
  FIELD(events, List<NavigatioEvent>);

  void Invoke() override { InvokeAll(events); }
  CALLABLE(Invoke, int) void Invoke(int index);  // nothing for one that isn't there
};

}  // namespace game
