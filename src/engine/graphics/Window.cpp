#include "engine/graphics/Window.h"

#include <GLES3/gl3.h>
#include <SDL2/SDL.h>

#include <cstdlib>
#include <future>

#include "engine/base/Log.h"
#include "engine/graphics/GpuThread.h"
#include "engine/graphics/Screen.h"
#include "engine/input/TouchScreen.h"
#include "engine/world/App.h"
#include "engine/world/Clipboard.h"
#include "engine/world/Device.h"
#include "engine/world/Frame.h"
#include "engine/world/World.h"

namespace engine {
namespace {

struct State {
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  std::unique_ptr<GpuThread> thread;
  std::future<std::string> system;  // being started; why it couldn't be

  ~State() { Close(); }
  void Close() {
    thread = nullptr;
    if (context) SDL_GL_DeleteContext(std::exchange(context, nullptr));
    if (window) SDL_DestroyWindow(std::exchange(window, nullptr));
  }
};
PerWorld<State> s_State;

// Where a player looks. Left to itself the system would go on without a display, unseen.
const char* VisibleDrivers() { return std::getenv("WAYLAND_DISPLAY") ? "x11,wayland" : "x11"; }

// Why it couldn't. The driver stays until the program ends, since it can't free itself completely.
std::string StartSystem(bool isHidden) {
  if (SDL_WasInit(SDL_INIT_VIDEO)) return "";
  SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, isHidden ? "offscreen" : VisibleDrivers(), SDL_HINT_DEFAULT);
  SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
  SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");    // Screen::SetSleepTimeout says whether it may come
  SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");   // who comes back by a tap on a button means it
  SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // else what is long comes in pieces
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0 && SDL_GL_LoadLibrary(nullptr) == 0) return "";
  const std::string fault = SDL_GetError();
  return fault.empty() ? "unknown" : fault;
}

// Two thirds of the first screen, but no less than is good to read, as far as there is room beside panels and frame.
SDL_Rect PlaceOf(const Window::Settings& settings) {
  constexpr int kWidth = 1280, kHeight = 720, kFrameWidth = 12, kFrameHeight = 44;
  SDL_Rect free, place{SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, kWidth, kHeight};
  if (settings.width > 0 && settings.height > 0) {
    place.w = settings.width, place.h = settings.height;
  } else if (!settings.isHidden && SDL_GetDisplayUsableBounds(0, &free) == 0 && free.w > kFrameWidth &&
             free.h > kFrameHeight) {
    const float scale = std::max(std::min(float(free.w) / kWidth, float(free.h) / kHeight) * 2 / 3, 1.0f);
    const int width = free.w - kFrameWidth, height = free.h - kFrameHeight;
    place.w = std::min(int(kWidth * scale), width);
    place.h = std::min(int(kHeight * scale), height);
    place.x = free.x + (width - place.w) / 2;
    place.y = free.y + (height - place.h) / 2;
  }
  return place;
}

// Waits a second at most for the program that has it.
Text ReadClipboard() {
  const std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), &SDL_free);
  return text ? ValidUtf8(text.get()) : "";
}

void Hear(const SDL_Event& event) {
  if (event.type == SDL_QUIT) App::Quit();
  if (event.type == SDL_WINDOWEVENT) {
    switch (event.window.event) {
      case SDL_WINDOWEVENT_CLOSE:
        App::Quit();
        break;
      case SDL_WINDOWEVENT_SIZE_CHANGED:
        Screen::OnResized->RaiseGuarded();
        break;
      case SDL_WINDOWEVENT_MINIMIZED:
        World::Current().SetPaused(true);
        break;
      case SDL_WINDOWEVENT_RESTORED:
        World::Current().SetPaused(false);
        break;
      case SDL_WINDOWEVENT_FOCUS_GAINED:
        App::OnFocused->RaiseGuarded(true);
        break;
      case SDL_WINDOWEVENT_FOCUS_LOST:
        App::OnFocused->RaiseGuarded(false);
        break;
    }
  }
  Window::OnEvent->RaiseGuarded(&event);
}

void TellDevice() {
  auto& facts = Device::Facts->graphics;
  facts.isPresent = facts.isMultiThreaded = true;
  facts.name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
  facts.type = reinterpret_cast<const char*>(glGetString(GL_VERSION));
  int major = 0, minor = 0;
  glGetIntegerv(GL_MAJOR_VERSION, &major);
  glGetIntegerv(GL_MINOR_VERSION, &minor);
  facts.shaderLevel = major * 10 + minor;
  glGetIntegerv(GL_MAX_SAMPLES, &facts.samples);
}

void Pump() {
  SDL_Event event;
  while (SDL_PollEvent(&event)) Hear(event);
}

bool HasTouchScreen() {
  for (int i = 0; i < SDL_GetNumTouchDevices(); ++i)
    if (SDL_GetTouchDeviceType(SDL_GetTouchDevice(i)) == SDL_TOUCH_DEVICE_DIRECT) return true;
  return false;
}

}  // namespace

void Window::Prepare(bool isHidden) {
  s_State->system = std::async(std::launch::async, [isHidden] {
    std::string fault = StartSystem(isHidden);
    SDL_TLSCleanup();
    return fault;
  });
}

bool Window::Open(const Settings& settings) {
  if (IsOpen()) return true;
  auto fail = [] {
    Log::Info(std::string("There is no OpenGL ES 3, so nothing is shown: ") + SDL_GetError());
    s_State->Close();
    return false;
  };
  State& state = *s_State;
  const std::string fault = state.system.valid() ? state.system.get() : StartSystem(settings.isHidden);
  if (!fault.empty()) {
    SDL_SetError("%s", fault.c_str());
    return fail();
  }
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);    // what has depth is drawn in buffers of its own
  SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);  // for the interface's masks
  uint32_t flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
  const SDL_Rect place = PlaceOf(settings);
  state.window = SDL_CreateWindow(settings.title.c_str(), place.x, place.y, place.w, place.h,
                                  flags | (settings.isHidden ? SDL_WINDOW_HIDDEN : 0u));
  if (!state.window) return fail();
  state.context = SDL_GL_CreateContext(state.window);
  if (!state.context) return fail();
  SDL_GL_SetSwapInterval(0);  // the world paces its frames
  TellDevice();
  SDL_GL_MakeCurrent(state.window, nullptr);     // the thread that draws has it from now on
  auto words = std::make_shared<std::string>();  // the system keeps them for the thread that failed
  state.thread = std::make_unique<GpuThread>([window = state.window, context = state.context, words](bool isMine) {
    const bool isDone = SDL_GL_MakeCurrent(window, isMine ? context : nullptr) == 0;
    if (!isDone) *words = SDL_GetError();
    if (!isMine) SDL_TLSCleanup();
    return isDone;
  });
  if (!state.thread->IsUsable()) {
    SDL_SetError("%s", words->c_str());
    return fail();
  }
  *GpuThread::Current = state.thread.get();
  *GpuTrash::Current = std::make_shared<GpuTrash>();
  WorldSettings::Current->headless = false;
  // Hidden windows are driven by tests, which bring their own events.
  if (!settings.isHidden) {
    *TouchScreen::IsPresent = HasTouchScreen();
    Screen::SetSleepTimeout(Screen::SleepTimeout());  // a former window may have wanted another
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);       // they tell when another program takes the keyboard
    Frame::OnSystem->Add(&Pump);
    *Clipboard::OfWindow = &ReadClipboard;
    Clipboard::OnSet->Add([](const Text& text) { SDL_SetClipboardText(text.c_str()); });
  }
  return true;
}

bool Window::HasDisplay() { return SDL_WasInit(SDL_INIT_VIDEO) != 0; }

bool Window::IsOpen() { return s_State->context != nullptr; }

Vector2 Window::Size() {
  int width = 0, height = 0;
  if (s_State->window) SDL_GetWindowSize(s_State->window, &width, &height);
  return {float(width), float(height)};
}

Vector2 Window::PixelSize() {
  int width = 0, height = 0;
  if (s_State->window) SDL_GL_GetDrawableSize(s_State->window, &width, &height);
  return {float(width), float(height)};
}

bool Window::IsHidden() { return SDL_GetWindowFlags(s_State->window) & SDL_WINDOW_HIDDEN; }

bool Window::DrawsInSoftware() {
  const char* name = Device::Facts->graphics.name.c_str();
  return std::ranges::any_of(std::array{"llvmpipe", "softpipe", "swiftshader", "software"},
                             [&](const char* driver) { return strcasestr(name, driver); });
}

void Window::Present() {
  GpuThread::Add([window = s_State->window] { SDL_GL_SwapWindow(window); });
}

}  // namespace engine
