#include "engine/graphics/Gpu.h"

#include <GLES3/gl3.h>

namespace engine {

void GpuTrash::Add(GpuKind kind, uint32_t name) { m_Names.emplace_back(kind, name); }

void GpuTrash::Empty() {
  for (auto [kind, name] : m_Names) {
    switch (kind) {
      case GpuKind::Texture:
        glDeleteTextures(1, &name);
        break;
      case GpuKind::Buffer:
        glDeleteBuffers(1, &name);
        break;
      case GpuKind::VertexArray:
        glDeleteVertexArrays(1, &name);
        break;
      case GpuKind::Framebuffer:
        glDeleteFramebuffers(1, &name);
        break;
      case GpuKind::Renderbuffer:
        glDeleteRenderbuffers(1, &name);
        break;
      case GpuKind::Program:
        glDeleteProgram(name);
        break;
    }
  }
  m_Names.clear();
}

}  // namespace engine
