#pragma once

#include "engine/base/Rect.h"
#include "engine/base/Text.h"
#include "engine/base/Tracked.h"
#include "engine/input/Input.h"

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

  void Follow();  // whoever is typed into, once a frame
  void Leave();   // nobody is

 private:
  void Forget();
  void TellOfCaret();

  Text m_Composed;
  Text m_Finished;
  double m_FinishedAt = 0;
  bool m_IsOutdated = false;  // it still goes on with them
  Ref<Tracked> m_Typist;
  Rect m_Caret;               // as the method knows it
  bool m_IsWatching = false;  // the system's keys, for it
};

}  // namespace engine
