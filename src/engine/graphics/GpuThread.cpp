/*
 * Makes the added calls on a thread of their own, with two GpuCalls taking turns: one is filled
 * while the other is made. Give puts one into m_Given and Run sets that back to null once it is
 * done, both under the mutex. EndFrame hands over and swaps the two, while Finish hands over
 * without a swap and waits.
 */
#include "engine/graphics/GpuThread.h"

#include <GLES3/gl3.h>

namespace engine {
namespace {

constexpr decltype(&glGenTextures) kGenerate[] = {&glGenTextures, &glGenBuffers, &glGenVertexArrays, &glGenFramebuffers,
                                                  &glGenRenderbuffers};  // by GpuKind
constexpr int kAtOnce = 256;

}  // namespace

// m_Thread is declared last, so all that Run uses exists before it starts.
GpuThread::GpuThread(std::function<bool(bool isMine)> use) : m_Use(std::move(use)), m_Thread([this] { Run(); }) {}

void GpuThread::Run() {
  pthread_setname_np(pthread_self(), "gpu");
  const bool isUsable = m_Use(true);
  for (size_t kind = 0; isUsable && kind < std::size(m_Names); ++kind) Generate(kind);
  std::unique_lock lock(m_Mutex);
  m_IsUsable = isUsable;
  while (true) {
    m_Changed.wait(lock, [this] { return m_Given || m_IsClosing; });
    if (!m_Given) break;
    // Unlocked so that IsBusy can look meanwhile; m_Given stays set and marks the thread as busy.
    lock.unlock();
    m_Given->MakeAll();
    lock.lock();
    m_Given = nullptr;
    m_Changed.notify_all();
  }
  m_Use(false);
}

// To the thread, once it has made the former ones.
void GpuThread::Give(GpuCalls& calls) {
  std::unique_lock lock(m_Mutex);
  m_Changed.wait(lock, [this] { return !m_Given; });
  m_Given = &calls;
  m_Changed.notify_all();
}

void GpuThread::Finish() {
  Give(m_Calls[m_Frame]);
  std::unique_lock lock(m_Mutex);
  m_Changed.wait(lock, [this] { return !m_Given; });
}

bool GpuThread::IsUsable() {
  // Run sets m_IsUsable before it takes any calls, so the value is there once these are made.
  Finish();
  return m_IsUsable;
}

void GpuThread::Close() {
  if (!m_Thread.joinable()) return;
  Finish();
  {
    std::lock_guard lock(m_Mutex);
    m_IsClosing = true;
  }
  m_Changed.notify_all();
  m_Thread.join();
}

void GpuThread::EndFrame() {
  GpuThread& thread = **Current;
  thread.Give(Present());
  thread.m_Frame = 1 - thread.m_Frame;
  // Give waited until the former frame's calls were made, so their memory is free to be filled
  // again.
  Present().Clear();
}

bool GpuThread::IsBusy(std::chrono::microseconds patience) {
  GpuThread& thread = **Current;
  std::unique_lock lock(thread.m_Mutex);
  return !thread.m_Changed.wait_for(lock, patience, [&] { return !thread.m_Given; });
}

void GpuThread::Generate(size_t kind) {
  m_Names[kind].resize(kAtOnce);
  kGenerate[kind](kAtOnce, m_Names[kind].data());
}

// The driver is asked for many names at once, since that means to wait for it.
GpuHandle GpuThread::New(GpuKind kind) {
  GpuThread& thread = **Current;
  std::vector<uint32_t>& names = thread.m_Names[size_t(kind)];
  if (names.empty()) Do([&] { thread.Generate(size_t(kind)); });
  uint32_t name = names.back();
  names.pop_back();
  return {kind, name};
}

}  // namespace engine
