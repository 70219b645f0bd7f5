#include "engine/base/Log.h"

#include <cstdio>
#include <string>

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
  std::string line = kMarks[int(kind)] + std::string(text) + "\n";
  if (kind == Kind::Exception) line += stack;
  std::fwrite(line.data(), 1, line.size(), kind == Kind::Info ? stdout : stderr);
  if (WorldValues::HasCurrent())
    Deliver(text, stack, kind);
  else
    Post([text = Text(text), stack = Text(stack), kind] { Deliver(text, stack, kind); });
}

}  // namespace engine
