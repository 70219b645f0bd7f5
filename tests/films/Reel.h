#pragma once

#include "engine/graphics/Screen.h"
#include "engine/video/VideoWriter.h"

namespace game {

// One of the game's films in the making: content/Videos/NAME.mp4, as large as the screen.
class Reel {
 public:
  static constexpr int kRate = 25;

  Reel(const std::string& name, int bitRate) {
    std::filesystem::path file = "content/Videos/" + name + ".mp4";
    std::filesystem::create_directories(file.parent_path());
    engine::VideoSettings settings{.width = engine::Screen::Width(), .height = engine::Screen::Height()};
    settings.frameRate = kRate;
    settings.bitRate = bitRate;
    settings.keyFrameInterval = 10;
    m_Writer.emplace(file, settings);
  }
  ~Reel() { m_Writer->Finish(); }

  void Take() {  // what was drawn last
    engine::Picture picture = engine::Screen::Capture();
    m_Writer->Write({reinterpret_cast<const uint8_t*>(picture.pixels.data()), picture.pixels.size() * 4},
                    double(m_Taken++) / kRate);
  }

 private:
  std::optional<engine::VideoWriter> m_Writer;
  int m_Taken = 0;
};

}  // namespace game
