/*
 * Takes a line through LogSieve, then to the console on the calling thread, then to the listeners
 * of OnLine: directly where a world is current, otherwise by Post. Which kinds carry a stack is
 * set per world.
 */
#include "engine/base/Log.h"

#include "engine/base/Console.h"
#include "engine/base/LogSieve.h"
#include "engine/base/Post.h"

namespace engine {
namespace {

struct LogState {
  bool stacks[5] = {true, false, false, false, true};
  bool delivering = false;
};
PerWorld<LogState> s_State;

void Deliver(const Text& text, const Text& stack, Log::Kind kind) {
  LogState& state = *s_State;
  // A listener that logs gets back here through Write; without `delivering` that would go on
  // without end.
  if (state.delivering || !Log::OnLine->HasListeners()) return;
  state.delivering = true;
  bool wanted = state.stacks[int(kind)];
  Log::OnLine->RaiseGuarded(text, wanted ? (stack.IsEmpty() ? Text(Fault("").Stack()) : stack) : Text(""), kind);
  state.delivering = false;
}

}  // namespace

void Log::SetStacks(Kind kind, bool wanted) { s_State->stacks[int(kind)] = wanted; }

void Log::Write(Kind kind, std::string_view text, std::string_view stack) {
  if (!LogSieve::Passes(text)) return;
  static constexpr const char* kMarks[] = {"error: ", "assertion: ", "warning: ", "", "fault: "};
  std::string line = kMarks[int(kind)] + std::string(text);
  if (kind == Kind::Exception && !stack.empty())
    line.append("\n").append(stack.substr(0, stack.size() - stack.ends_with('\n')));
  Console::Print(kind == Kind::Info ? stdout : stderr, line);
  // The views may be gone by the time a posted call runs, so it holds copies.
  if (WorldValues::HasCurrent())
    Deliver(text, stack, kind);
  else
    Post([text = Text(text), stack = Text(stack), kind] { Deliver(text, stack, kind); });
}

}  // namespace engine
