#include "engine/base/Tracked.h"

#include <deque>
#include <mutex>

namespace engine {
namespace {

using Cell = std::atomic<uint64_t>;

// Worlds may run on several threads, so all share the store.
struct CellStore {
  std::mutex mutex;
  std::deque<Cell> cells;
  std::vector<Cell*> unused;

  Cell* Take() {
    std::lock_guard lock(mutex);
    if (unused.empty()) return &cells.emplace_back(1);
    Cell* cell = unused.back();
    unused.pop_back();
    return cell;
  }
  void Return(Cell* cell) {
    std::lock_guard lock(mutex);
    unused.push_back(cell);
  }
};

CellStore& Store() {
  static CellStore* store = new CellStore;  // outlives every static object that holds a Ref
  return *store;
}

}  // namespace

Tracked::Tracked() : m_Cell(Store().Take()), m_Life(m_Cell->load(std::memory_order_relaxed)) {}

Tracked::~Tracked() { EndLife(); }

void Tracked::EndLife() {
  if (!m_Cell) return;
  m_Cell->store(m_Life + 1, std::memory_order_relaxed);
  Store().Return(m_Cell);
  m_Cell = nullptr;
}

}  // namespace engine
