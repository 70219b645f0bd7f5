#include "engine/graphics/Picture.h"

#include <jpeglib.h>
// It needs the one above.
#include <jerror.h>

#include <csetjmp>

namespace {

// The PNG decoder believes the lengths that a file claims, and unpacks as long as there is something to unpack.
thread_local size_t s_LargestBlock = 0;
void* Reserve(void* block, size_t size) { return size <= s_LargestBlock ? std::realloc(block, size) : nullptr; }

}  // namespace

#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wunused-function"
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_PNG
#define STBI_MALLOC(size) Reserve(nullptr, size)
#define STBI_REALLOC(block, size) Reserve(block, size)
#define STBI_FREE(block) std::free(block)
#define STBI_NO_STDIO
#include <stb/stb_image.h>
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#define STBI_WRITE_NO_STDIO
#include <stb/stb_image_write.h>
#pragma clang diagnostic pop

namespace engine {
namespace {

constexpr int kLargest = 4096;
constexpr size_t kMostPixelsInAByte = 8 * 1032;  // one bit each, packed as well as PNG can
constexpr int kMostScans = 100;                  // of a progressive JPEG; each walks the whole picture

// Flat colours pack well without a search for the best filter.
[[maybe_unused]] const bool s_IsQuick = (stbi_write_png_compression_level = 5, stbi_write_force_png_filter = 1, true);

bool IsBelievable(size_t width, size_t height, size_t bytes) {
  return width >= 1 && height >= 1 && width <= kLargest && height <= kLargest &&
         width * height <= bytes * kMostPixelsInAByte;
}

std::optional<Picture> DecodePng(std::span<const uint8_t> bytes) {
  int width = 0, height = 0, channels = 0;
  int size = int(std::min<size_t>(bytes.size(), INT_MAX));
  s_LargestBlock = 2 * bytes.size() + 65'536;
  if (!stbi_info_from_memory(bytes.data(), size, &width, &height, &channels)) return {};
  if (!IsBelievable(size_t(width), size_t(height), bytes.size())) return {};
  s_LargestBlock += 16 * size_t(width + 1) * size_t(height);  // 8 bytes a pixel, in blocks that grow by doubling
  std::unique_ptr<stbi_uc, void (*)(void*)> data(
      stbi_load_from_memory(bytes.data(), size, &width, &height, &channels, 4), &stbi_image_free);
  if (!data) return {};
  Picture picture(width, height);
  size_t row = size_t(width) * sizeof(Color32);
  for (int y = 0; y < height; ++y) std::memcpy(&picture.At(0, height - 1 - y), data.get() + size_t(y) * row, row);
  return picture;
}

// The library knows no way out of a damaged file but a jump, so nothing with a destructor is made inside `Read`.
class JpegReader {
 public:
  JpegReader() {
    m_Info.client_data = this;
    m_Info.err = jpeg_std_error(&m_Errors);
    m_Errors.error_exit = &GiveUp;
    m_Errors.emit_message = [](j_common_ptr info, int) {
      if (info->err->msg_code == JWRN_JPEG_EOF) GiveUp(info);
    };
    m_Progress.progress_monitor = [](j_common_ptr info) {
      if (reinterpret_cast<j_decompress_ptr>(info)->input_scan_number > kMostScans) GiveUp(info);
    };
  }
  JpegReader(const JpegReader&) = delete;
  ~JpegReader() { jpeg_destroy_decompress(&m_Info); }

  bool Read(std::span<const uint8_t> bytes, Picture& picture) {
    if (setjmp(m_WayOut)) return false;
    jpeg_create_decompress(&m_Info);
    m_Info.progress = &m_Progress;
    jpeg_mem_src(&m_Info, bytes.data(), bytes.size());
    jpeg_read_header(&m_Info, TRUE);
    if (!IsBelievable(m_Info.image_width, m_Info.image_height, bytes.size())) return false;
    m_Info.out_color_space = JCS_EXT_RGBA;
    jpeg_start_decompress(&m_Info);
    picture = Picture(int(m_Info.output_width), int(m_Info.output_height));
    for (int y = picture.height; y-- > 0;) {
      auto row = reinterpret_cast<JSAMPROW>(&picture.At(0, y));
      jpeg_read_scanlines(&m_Info, &row, 1);
    }
    return true;
  }

 private:
  static void GiveUp(j_common_ptr info) { std::longjmp(static_cast<JpegReader*>(info->client_data)->m_WayOut, 1); }

  jpeg_decompress_struct m_Info{};
  jpeg_error_mgr m_Errors{};
  jpeg_progress_mgr m_Progress{};
  std::jmp_buf m_WayOut;
};

}  // namespace

Bytes Picture::ToPng() const {
  Bytes png;
  if (IsEmpty()) return png;
  int row = width * int(sizeof(Color32));
  auto take = [](void* to, void* data, int size) {
    static_cast<Bytes*>(to)->Append(std::span(static_cast<const uint8_t*>(data), size_t(size)));
  };
  // A negative stride takes the last row first.
  stbi_write_png_to_func(take, &png, width, height, 4, pixels.data() + size_t(width) * size_t(height - 1), -row);
  return png;
}

std::optional<Picture> DecodePicture(std::span<const uint8_t> bytes) {
  if (bytes.size() < 2 || bytes[0] != 0xFF || bytes[1] != 0xD8) return DecodePng(bytes);
  Picture picture;
  if (!JpegReader().Read(bytes, picture)) return {};
  return picture;
}

}  // namespace engine
