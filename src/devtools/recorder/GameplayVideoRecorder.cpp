/*
 * Films the camera's view in separate takes and names the finished files. A hidden loading window
 * or regained focus leads to TryStartRecording, which ends the present film and tries
 * StartRecording after a delay; a visible loading window, lost focus, a created match, quitting or
 * a full disk ends the film. StopRecording gives the recorder a callback to Save, which renames
 * the file by fileNameFormat and raises OnVideoSaved. Scene and mode are noted during the film,
 * for use in that name.
 */
#include "devtools/recorder/GameplayVideoRecorder.h"

#include <regex>

#include "backend/client/TesselClient.h"
#include "backend/client/modules/Matchmaker.h"
#include "engine/graphics/Camera.h"
#include "engine/storage/Files.h"
#include "engine/video/VideoRecorder.h"
#include "engine/world/App.h"
#include "engine/world/Clock.h"
#include "foundation/math/MathX.h"
#include "foundation/time/TaskMaster.h"
#include "match/players/ModeEventsBase.h"
#include "match/rules/GameplayConst.h"
#include "match/rules/ModeManagerBase.h"
#include "online/GameEvents.h"
#include "online/TesselManager.h"
#include "ui/windows/UILoadingWindow.h"

namespace game {

REGISTER(GameplayVideoRecorder);
REGISTER(GameplayVideoRecorder::SceneRecorderSettings);

namespace {

constexpr int kStartTask = 842'361'796;
constexpr double kStartDelay = 2, kBetweenLooks = 5;  // s

bool IsLoading() { return UILoadingWindow::HasInstanceCheck() && UILoadingWindow::Inst()->IsVisible(); }

// The integer division cuts to a multiple of 10: 1080 at 0.7 is 756, and then 750.
int FilmSize(int pixels, float scale) { return MathX::RoundToInt(float(pixels) * scale) / 10 * 10; }

Text LocalDate() {
  // The offset is added first and gmtime_r applies no zone, so the parts read as local time.
  std::time_t seconds = (Clock::UtcMs() + Clock::LocalOffsetMs()) / 1000;
  std::tm parts;
  char text[32];
  std::strftime(text, sizeof(text), "%Y_%m_%d_%H_%M_%S", gmtime_r(&seconds, &parts));
  return text;
}

// 7 gives 007, 42 gives 042 and 1000 stays as it is, which is why HasNamed accepts three digits or
// more.
Text ThreeDigits(int number) { return (number < 10 ? "00" : number < 100 ? "0" : "") + ToText(number); }

}  // namespace

List<Text> GameplayVideoRecorder::SceneRecorderSettings::AllSceneNames() {
  List<Text> names{GameplayConst::Scenes::MainMenu, GameplayConst::Scenes::Tutorial};
  for (const Text& arena : GameplayConst::Scenes::ALL) names.Add(arena);
  return names;
}

GameplayVideoRecorder::GameplayVideoRecorder() = default;
GameplayVideoRecorder::~GameplayVideoRecorder() = default;

// The command line and the backend may both ask for one.
void GameplayVideoRecorder::OnCreate() {
  // Just the recorder that Find returns stays active; a second one switches itself off.
  if (Scenes::Find<GameplayVideoRecorder>() != this) GetObject()->SetActive(false);
  GetTransform()->SetParent(TesselManager::Inst()->GetTransform());
}

void GameplayVideoRecorder::OnFirstFrame() {
  TesselManager::Inst()->Client->Matchmaker->OnMatchCreated.Add(this, [this](const auto&) { StopRecording(); });
  if (UILoadingWindow::HasInstanceCheck()) {
    UILoadingWindow::Inst()->OnVisable.Add(this, &GameplayVideoRecorder::StopRecording);
    UILoadingWindow::Inst()->OnInvisible.Add(this, &GameplayVideoRecorder::TryStartRecording);
  }
  App::OnFocused->Add(this, [this](bool hasFocus) { hasFocus ? TryStartRecording() : StopRecording(); });
  App::OnQuitting->Add(this, &GameplayVideoRecorder::StopRecording);
  ModeEventsBase::OnGameplayModeChanged->Add(this, [this](GameplayMode mode) { m_Mode = ToText(mode); });
  // The loading window may have gone before the handlers were added, so the first start can't wait
  // for an event.
  TryStartRecording();
}

void GameplayVideoRecorder::OnEachFrame() {
  // Looks at the disk every 5 seconds rather than on each frame.
  if (!IsRecording() || Clock::Real() < m_NextLook) return;
  m_NextLook = Clock::Real() + kBetweenLooks;
  if (!HasRoom()) StopRecording();
}

bool GameplayVideoRecorder::HasRoom() const {
  const int64_t free = Files::FreeBytes();
  if (free >= leastRoom) return true;
  // The shift turns bytes into whole units of 1,048,576: 3,000,000 bytes show as 2 MB.
  Log::Warning(Format("Nothing is filmed: only {0} MB are free on the disk.", free >> 20));
  return false;
}

void GameplayVideoRecorder::TryStartRecording() {
  StopRecording();
  auto start = [this] {
    // Asked after the delay, since loading may have begun meanwhile.
    if (!IsLoading()) StartRecording();
  };
  if (recordOnAndroid) TaskMaster::AddDelayed({this, start}, kStartDelay, kStartTask);
}

GameplayVideoRecorder::SceneRecorderSettings GameplayVideoRecorder::SettingsOfScene() const {
  // The first entry whose name occurs in the scene's wins, whatever the case: "arena" also fits
  // "Arena_2", so narrower names belong before wider ones.
  for (const SceneRecorderSettings& settings : sceneSettings)
    if (Scenes::ActiveName().ToLower().Contains(settings.sceneName.ToLower())) return settings;
  return {.screenScale = screenScale, .frameRate = frameRate, .skipFrames = skipFrames};
}

void GameplayVideoRecorder::StartRecording() {
  Ref<Camera> camera = Camera::MainOrAny();
  // HasRoom comes last because it logs a warning, which would be wrong when no film was about to
  // start anyway.
  if (IsRecording() || !camera || !HasRoom()) return;
  SceneRecorderSettings settings = SettingsOfScene();
  VideoSettings film{.width = FilmSize(camera->PixelWidth(), settings.screenScale),
                     .height = FilmSize(camera->PixelHeight(), settings.screenScale),
                     .frameRate = settings.frameRate};
  Log::Info(Format("Start Recording {0}x{1}, scale vale: {2}, frame rate: {3}, skip frames: {4}", film.width,
                   film.height, settings.screenScale, settings.frameRate, settings.skipFrames));
  recorder = std::make_unique<VideoRecorder>(camera, film, settings.skipFrames);
  m_Scene = Scenes::ActiveName();
  // Read here because the event reports only later changes.
  m_Mode = ModeManagerBase::HasInstance() ? ToText(ModeManagerBase::Inst()->GameplayMode()) : Text("None");
  GameEvents::OnVideoRecordingStarted->RaiseGuarded();
}

void GameplayVideoRecorder::StopRecording() {
  if (!IsRecording()) return;
  // Captured by value: the next film may have overwritten both fields by the time this one is
  // written.
  auto save = [this, scene = m_Scene, mode = m_Mode](const Text& path) { Save(path, scene, mode); };
  // The field is emptied before Finish runs, so the finishing recorder is no longer the current
  // one.
  std::exchange(recorder, nullptr)->Finish({this, save});
  GameEvents::OnVideoRecordingFinished->RaiseGuarded();
}

bool GameplayVideoRecorder::HasNamed(const Text& file) const {
  // Escapes the format first, so that its dots and brackets stand for themselves. The placeholders
  // are then sought in escaped form: "{scene}_{take}" becomes \w+_\d{3,} and fits "Arena_007.mp4".
  std::string pattern = std::regex_replace(fileNameFormat.Str(), std::regex(R"([.{}()\[\]\\^$|*+?])"), R"(\$&)");
  for (auto [placeholder, value] : {std::pair(R"(\{date\})", R"(\d{4}(_\d\d){5})"),
                                    {R"(\{take\})", R"(\d{3,})"},
                                    {R"(\{scene\})", R"(\w+)"},
                                    {R"(\{mode\})", R"(\w+)"}})
    pattern = Text(pattern).Replace(placeholder, value).Str();
  // The other one is that of a film whose naming failed.
  return std::regex_match(file.Str(), std::regex(pattern + R"((\.mp4)?|recording-\d+\.mp4)"));
}

void GameplayVideoRecorder::Save(const Text& path, const Text& scene, const Text& mode) {
  if (path.IsEmpty()) return Log::Warning("No video was saved: the camera has drawn nothing, or writing failed.");
  // Counted before naming, so a number is used up even if the rename fails. The date below is that
  // of saving, not of the start.
  takeNumber.SetValue(takeNumber + 1);
  Text name = fileNameFormat.Replace("{date}", LocalDate()).Replace("{take}", ThreeDigits(takeNumber));
  name = name.Replace("{scene}", scene).Replace("{mode}", mode);
  if (!name.EndsWith(".mp4")) name += ".mp4";

  std::filesystem::path written = path.Str(), named = written.parent_path() / name.Str();
  std::error_code fault;
  bool isTaken = std::filesystem::exists(named, fault);  // by a film that a rename would replace
  if (!isTaken) std::filesystem::rename(written, named, fault);
  // If the name is taken or the rename fails, the film stays where it was written, and listeners
  // get that path.
  Text saved = (isTaken || fault ? written : named).string();
  Log::Info("Video saved at: " + saved);
  OnVideoSaved.RaiseGuarded(saved);
}

}  // namespace game
