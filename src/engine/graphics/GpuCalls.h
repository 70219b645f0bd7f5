#pragma once

#include <cstddef>
#include <memory>
#include <vector>

namespace engine {

// Calls in the order in which they were added, and the data that they read. Its memory is used again.
class GpuCalls {
 public:
  using Run = void (*)(void* call);

  void* Room(size_t bytes);          // until Clear
  void* Add(size_t bytes, Run run);  // room for a call's own values
  void MakeAll();                    // each of them once
  void Clear();                      // once all have been made

 private:
  struct alignas(std::max_align_t) Call {
    Run run;
    Call* next;
  };
  struct Block {
    std::unique_ptr<std::byte[]> bytes;
    size_t size;
  };
  std::vector<Block> m_Blocks;
  size_t m_Block = 0, m_Used = 0;  // the present block, and as much of it
  Call *m_First = nullptr, *m_Last = nullptr;
};

}  // namespace engine
