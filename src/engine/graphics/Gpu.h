#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "engine/base/PerWorld.h"

namespace engine {

enum class GpuKind : uint8_t { Texture, Buffer, VertexArray, Framebuffer, Renderbuffer, Program };

// The graphics processor's things that nobody holds any more, until its context is current again.
class GpuTrash {
 public:
  void Add(GpuKind kind, uint32_t name);
  void Empty();

  static inline PerWorld<std::shared_ptr<GpuTrash>> Current;  // none without a picture

 private:
  std::vector<std::pair<GpuKind, uint32_t>> m_Names;
};

// A name that the driver gave, freed with its holder.
class GpuHandle {
 public:
  GpuHandle() = default;
  GpuHandle(GpuKind kind, uint32_t name) : m_Trash(*GpuTrash::Current), m_Name(name), m_Kind(kind) {}
  GpuHandle(GpuHandle&& other) noexcept { *this = std::move(other); }
  GpuHandle& operator=(GpuHandle&& other) noexcept {
    std::swap(m_Trash, other.m_Trash);
    std::swap(m_Name, other.m_Name);
    std::swap(m_Kind, other.m_Kind);
    return *this;
  }
  ~GpuHandle() {
    if (m_Name) m_Trash->Add(m_Kind, m_Name);
  }
  operator uint32_t() const { return m_Name; }

 private:
  std::shared_ptr<GpuTrash> m_Trash;
  uint32_t m_Name = 0;
  GpuKind m_Kind = GpuKind::Buffer;
};

}  // namespace engine
