/*
 * Raises one navigation event from a trigger's list, picked by its index. An index below 0 or past
 * the end raises nothing and is logged only in debug mode.
 */
#include "ui/core/UINavigationTrigger.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "ui/core/UICanvas.h"

namespace game {

REGISTER(UINavigationTrigger);

void UINavigationTrigger::Invoke(int index) {
  if (index >= 0 && index < events.Count())
    NavigatioEvent(events[index]).Invoke();
  else if (*UICanvas::DebugMode)
    Log::Info(Format("Navigation Event not found Idex : {0}", index));
}

}  // namespace game
