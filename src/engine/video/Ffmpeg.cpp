#include "engine/video/Ffmpeg.h"

#include "engine/base/Fault.h"

namespace engine {
namespace {
// The rest comes as exceptions.
[[maybe_unused]] const bool s_IsQuiet = (av_log_set_level(AV_LOG_FATAL), true);
}  // namespace

int CheckFfmpeg(int code, std::string_view what) {
  if (code >= 0) return code;
  char text[AV_ERROR_MAX_STRING_SIZE] = "";
  av_strerror(code, text, sizeof(text));
  throw FormatFault(std::string(what) + ": " + text);
}

}  // namespace engine
