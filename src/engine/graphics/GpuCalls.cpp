/*
 * Keeps a chain of calls and their data in blocks of memory. Add links each call to the end,
 * MakeAll runs and unlinks them, and only then may Clear give the same memory out again.
 */
#include "engine/graphics/GpuCalls.h"

namespace engine {
namespace {

constexpr size_t kBlock = 1 << 20;

}  // namespace

void* GpuCalls::Room(size_t bytes) {
  constexpr size_t kStep = alignof(std::max_align_t);
  // Rounded up so that the next piece is aligned too: at a step of 16, 20 bytes take 32.
  bytes = (bytes + kStep - 1) / kStep * kStep;
  while (m_Block < m_Blocks.size() && m_Used + bytes > m_Blocks[m_Block].size) ++m_Block, m_Used = 0;
  if (m_Block == m_Blocks.size()) {
    size_t size = std::max(bytes, kBlock);
    m_Blocks.push_back({std::make_unique_for_overwrite<std::byte[]>(size), size});
  }
  return m_Blocks[m_Block].bytes.get() + std::exchange(m_Used, m_Used + bytes);
}

void* GpuCalls::Add(size_t bytes, Run run) {
  Call* call = new (Room(sizeof(Call) + bytes)) Call{run, nullptr};
  (m_Last ? m_Last->next : m_First) = call;
  m_Last = call;
  return call + 1;
}

void GpuCalls::MakeAll() {
  for (Call* call = m_First; call; call = call->next) call->run(call + 1);
  m_First = m_Last = nullptr;
}

void GpuCalls::Clear() {
  if (m_Block + 1 < m_Blocks.size()) m_Blocks.resize(m_Block + 1);  // a scene's start needs far more than a frame
  m_Block = m_Used = 0;
}

}  // namespace engine
