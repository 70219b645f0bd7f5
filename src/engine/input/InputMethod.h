#pragma once

#include <deque>

#include "engine/base/Rect.h"
#include "engine/base/Text.h"
#include "engine/base/Tracked.h"
#include "engine/input/ForwardedKeys.h"

namespace engine {

// Koreans, Chinese and Japanese write by one: it puts letters together within the line and types them once they are
// right.
class InputMethod {
 public:
  InputMethod() = default;
  InputMethod(const InputMethod&) = delete;
  ~InputMethod();

  void Compose(const Text& letters);
  void Type(const Text& letters);
  // Whatever else he does comes after the letters that he sees: they are typed as they are. The method's own word for
  // them, which may follow, isn't.
  void Finish();

  void PressForwardedKeys();  // before the system tells more
  void Follow();              // whoever is typed into, once a frame
  void Leave();               // nobody is

 private:
  void PressUntilTyped();
  void TakeTyped();
  void Press(const ForwardedKey& forwarded);
  void Forget();
  void TellOfCaret();

  Text m_Composed;
  Text m_Finished;
  double m_FinishedAt = 0;
  bool m_IsOutdated = false;  // it still goes on with them
  bool m_HasLeft = false;     // the system keeps its word until somebody types again
  Ref<Tracked> m_Typist;
  Rect m_Caret;               // as the method knows it
  bool m_IsWatching = false;  // the system's keys, for it
  ForwardedKeys m_Forwarded;
  std::deque<std::optional<ForwardedKey>> m_Waiting;  // for what was typed before them
  double m_TypedAt = 0;
  int m_Ahead = 0;        // so much has been typed of which they don't know yet
  bool m_GoesOn = false;  // what was typed last may have been the beginning of a long word
};

}  // namespace engine
