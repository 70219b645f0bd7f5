/*
 * A hash table with open addressing: a search starts at the cell that the spread hash gives and
 * steps on until it finds a free one. Add rebuilds the table once half of it is used, so a free
 * cell is there to end each search.
 */
#include "engine/base/Map.h"

#include <bit>

namespace engine {
namespace {

// A removed cell is not free again: a search would stop at it and miss keys that were put behind
// it.
constexpr int kFree = -1, kGone = -2;

size_t Spread(size_t hash) { return hash * 0x9E3779B97F4A7C15 >> 32; }  // numbers are their own hashes

}  // namespace

void KeyPlaces::Add(size_t hash, int place) {
  if (m_Cells.empty()) m_Used = 0;
  if (m_Used * 2 >= m_Cells.size()) {
    size_t kept = size_t(std::ranges::count_if(m_Cells, [](const Cell& cell) { return cell.place >= 0; }));
    // With 16 of 32 cells used and all 16 kept there will be 64; with only 5 kept it stays at 32
    // and just loses the removed ones.
    std::vector<Cell> former(std::bit_ceil(std::max<size_t>(32, kept * 4)));
    former.swap(m_Cells);
    m_Used = 0;
    for (const Cell& cell : former)
      if (cell.place >= 0) Add(cell.hash, cell.place);
  }
  size_t at = Spread(hash), mask = m_Cells.size() - 1;
  while (m_Cells[at & mask].place != kFree) ++at;
  m_Cells[at & mask] = {hash, place};
  ++m_Used;
}

void KeyPlaces::Remove(size_t hash, int place) {
  // The place must have been added with this hash, as nothing else ends the search.
  size_t at = Spread(hash), mask = m_Cells.size() - 1;
  while (m_Cells[at & mask].place != place) ++at;
  m_Cells[at & mask].place = kGone;
}

int KeyPlaces::Next(size_t hash, size_t& cell) const {
  for (size_t mask = m_Cells.size() - 1;;) {
    const Cell& there = m_Cells[(Spread(hash) + cell++) & mask];
    if (there.place == kFree) return -1;
    if (there.place >= 0 && there.hash == hash) return there.place;
  }
}

}  // namespace engine
