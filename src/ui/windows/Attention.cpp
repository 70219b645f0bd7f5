/*
 * Keeps a list per world of owners, each with a question that is asked anew at every IsTaken, so
 * nobody has to sign off.
 */
#include "ui/windows/Attention.h"

#include "engine/base/PerWorld.h"

namespace game {
namespace {

struct Entry {
  Ref<Tracked> owner;
  int what;
  std::function<bool()> isOpen;
};
PerWorld<std::vector<Entry>> s_Entries;

}  // namespace

void Attention::Enter(Tracked* owner, By what, std::function<bool()> isOpen) {
  // Dead owners are removed only here, so IsTaken has to check the owner before it calls isOpen.
  std::erase_if(*s_Entries, [](const Entry& entry) { return !entry.owner; });
  s_Entries->push_back({owner, what, std::move(isOpen)});
}

bool Attention::IsTaken(int by) {
  return std::ranges::any_of(*s_Entries,
                             [=](const Entry& entry) { return (entry.what & by) && entry.owner && entry.isOpen(); });
}

}  // namespace game
