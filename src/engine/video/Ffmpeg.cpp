/*
 * Loads the FFmpeg libraries at the first lookup of one of their functions, and turns FFmpeg's
 * negative result codes into exceptions.
 */
#include "engine/video/Ffmpeg.h"

#include <dlfcn.h>

#include "engine/base/Fault.h"

namespace engine {

void* FindInFfmpeg(const char* function) {
  // If the load throws, the static stays uninitialized, so the next lookup tries again instead of
  // remembering the failure.
  static const bool isLoaded = [] {
    for (const char* library : {"libavformat.so." AV_STRINGIFY(LIBAVFORMAT_VERSION_MAJOR),
                                "libswscale.so." AV_STRINGIFY(LIBSWSCALE_VERSION_MAJOR)})
      if (!dlopen(library, RTLD_LAZY | RTLD_GLOBAL)) throw FileFault(std::string("No video: ") + dlerror());
    // The rest comes as exceptions.
    reinterpret_cast<decltype(&::av_log_set_level)>(dlsym(RTLD_DEFAULT, "av_log_set_level"))(AV_LOG_FATAL);
    return true;
  }();
  return isLoaded ? dlsym(RTLD_DEFAULT, function) : nullptr;
}

int CheckFfmpeg(int code, std::string_view what) {
  if (code >= 0) return code;
  char text[AV_ERROR_MAX_STRING_SIZE] = "";
  av_strerror(code, text, sizeof(text));
  throw FormatFault(std::string(what) + ": " + text);
}

}  // namespace engine
