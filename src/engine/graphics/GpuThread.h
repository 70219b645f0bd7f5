#pragma once

#include <array>
#include <condition_variable>
#include <cstring>
#include <functional>
#include <mutex>
#include <span>
#include <thread>

#include "engine/graphics/Gpu.h"
#include "engine/graphics/GpuCalls.h"

namespace engine {

// The way to a window's graphics driver. Calls are added here, and made in this order on a thread of their own, which
// draws one frame while the game makes the next.
//   GpuThread::Add([texture = uint32_t(m_Gpu)] { glBindTexture(GL_TEXTURE_2D, texture); });
class GpuThread {
 public:
  // A call holds plain values only, and touches nothing that belongs to a world.
  template <class Call>
  static void Add(const Call& call) {
    static_assert(std::is_trivially_copyable_v<Call> && std::is_trivially_destructible_v<Call>);
    new (Present().Add(sizeof(Call), [](void* at) { (*static_cast<Call*>(at))(); })) Call(call);
  }
  // Makes this call, too, before it returns: for whoever needs an answer.
  template <class Call>
  static void Do(const Call& call) {
    Add([&call] { call(); });
    (*Current)->Finish();
  }

  // For what this frame's calls read.
  template <class T>
  static std::span<T> Room(size_t count) {
    static_assert(std::is_trivially_destructible_v<T> && alignof(T) <= alignof(std::max_align_t));
    return {static_cast<T*>(Present().Room(count * sizeof(T))), count};
  }
  template <class T>
  static const T* Copy(const T* data, size_t count) {
    return static_cast<T*>(std::memcpy(Present().Room(count * sizeof(T)), data, count * sizeof(T)));
  }

  static GpuHandle New(GpuKind kind);  // any but a program

  // The frame's calls are complete. Waits for those of the frame before, so that no picture is later than that.
  static void EndFrame();
  static bool IsBusy(std::chrono::microseconds patience = {});  // with a frame's calls, after so long at most

  // `use` takes the window's context for the thread that calls it, or gives it back.
  explicit GpuThread(std::function<bool(bool isMine)> use);
  ~GpuThread() { Close(); }
  bool IsUsable();
  void Close();  // what was added until now is still done

  static inline PerWorld<GpuThread*> Current;  // the open window's

 private:
  static GpuCalls& Present() {
    GpuThread& thread = **Current;
    return thread.m_Calls[thread.m_Frame];
  }
  void Run();
  void Generate(size_t kind);  // names for GpuHandles
  void Give(GpuCalls& calls);
  void Finish();

  GpuCalls m_Calls[2];  // of the frame that is made, and of the one that is drawn
  int m_Frame = 0;
  std::array<std::vector<uint32_t>, size_t(GpuKind::Program)> m_Names;  // that are free

  std::function<bool(bool)> m_Use;
  std::mutex m_Mutex;  // for all below
  std::condition_variable m_Changed;
  GpuCalls* m_Given = nullptr;  // until they have been made
  bool m_IsUsable = false, m_IsClosing = false;
  std::thread m_Thread;
};

}  // namespace engine
