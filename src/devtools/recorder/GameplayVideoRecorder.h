#pragma once

#include "foundation/core/Engine.h"
#include "foundation/prefs/PersistentValue.h"

namespace engine {
class VideoRecorder;
}

namespace game {

// Films the main camera, without the interface: one file for each stretch between two loading windows. It lasts as
// long as the session.
class GameplayVideoRecorder : public Component {
  DESCRIBED(GameplayVideoRecorder, Component)

 public:
  struct SceneRecorderSettings {
    DESCRIBED(SceneRecorderSettings)
    FIELD(sceneName, Text);  // or a part of it, in any case
    FIELD(screenScale, float) = 0.5f;
    FIELD(frameRate, float) = 24;
    FIELD(skipFrames, int) = 0;

    static List<Text> AllSceneNames();
  };

  GameplayVideoRecorder();
  ~GameplayVideoRecorder() override;

  FIELD(recordOnKadraEditor, bool) = false;
  FIELD(recordOnAndroid, bool) = true;  // the one that counts, on any device
  FIELD(recordOnIos, bool) = true;
  FIELD(screenScale, float) = 1;
  FIELD(frameRate, float) = 24;
  FIELD(skipFrames, int) = 0;
  FIELD(fileNameFormat, Text) = "rec_{take}_{scene}_{mode}.mp4";  // also {date}
  FIELD(sceneSettings, List<SceneRecorderSettings>);

  int64_t leastRoom = int64_t(1) << 30;  // bytes of the disk that no film takes from the player

  static inline const PersistentInt takeNumber{"recording_take_num"};
  Event<Text> OnVideoSaved;  // the file's path

  bool IsRecording() const { return bool(recorder); }
  bool HasNamed(const Text& file) const;  // rather than the player, whose folder it is
  void TryStartRecording();               // anew, in a moment
  void StartRecording();
  void StopRecording();

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnEachFrame() override;

 private:
  bool HasRoom() const;
  SceneRecorderSettings SettingsOfScene() const;
  void Save(const Text& path, const Text& scene, const Text& mode);

  std::unique_ptr<VideoRecorder> recorder;
  double m_NextLook = 0;  // at the disk
  Text m_Scene, m_Mode;   // of what is being filmed: by the time that it is saved, the game has moved on
};

}  // namespace game
