#pragma once

#include <filesystem>

#include "engine/base/Event.h"
#include "engine/base/Text.h"
#include "engine/video/VideoWriter.h"

namespace engine {

class Camera;

// Films what a camera sees, without what lies over the screen, in real time.
//   m_Recorder = std::make_unique<VideoRecorder>(camera, VideoSettings{.width = 1170, .height = 540});
//   m_Recorder->Finish({this, &Filmer::OnSaved});
class VideoRecorder : public Tracked {
 public:
  // Into the data folder. `skipFrames`: how many of the camera's pictures are left out between two.
  VideoRecorder(Ref<Camera> camera, const VideoSettings& settings, int skipFrames = 0);
  ~VideoRecorder() override;  // unfinished: no file is left

  // What a kill has left of one. Only for who has the data folder for himself.
  static void RemoveLeftovers();

  // It may go at once. Gives the file's path, or an absent one when nothing could be written.
  void Finish(Callback<Text> done);

 private:
  struct Film;
  class Reader;
  void OnDrawn(Camera* camera);

  Ref<Camera> m_Camera;
  VideoSettings m_Settings;
  int m_SkipFrames, m_Seen = 0;
  double m_Start, m_Due = 0;  // real time
  std::shared_ptr<Film> m_Film;
  std::unique_ptr<Reader> m_Reader;
};

}  // namespace engine
