/*
 * Keeps names that nobody holds any more until Empty passes each to the driver's thread for
 * deletion.
 */
#include "engine/graphics/Gpu.h"

#include <GLES3/gl3.h>

#include "engine/graphics/GpuThread.h"

namespace engine {

void GpuTrash::Add(GpuKind kind, uint32_t name) { m_Names.emplace_back(kind, name); }

void GpuTrash::Empty() {
  using Delete = void (*)(int, const uint32_t*);
  // In the order of GpuKind, whose value is the index. glDeleteProgram takes a name, not a
  // pointer, hence the lambda.
  static constexpr Delete kDelete[] = {
      &glDeleteTextures,     &glDeleteBuffers,       &glDeleteVertexArrays,
      &glDeleteFramebuffers, &glDeleteRenderbuffers, [](int, const uint32_t* name) { glDeleteProgram(*name); }};
  for (auto [kind, name] : m_Names) GpuThread::Add([free = kDelete[size_t(kind)], name = name] { free(1, &name); });
  m_Names.clear();
}

}  // namespace engine
