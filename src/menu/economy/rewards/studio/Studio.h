#pragma once

#include "engine/canvas/Canvas.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Sky.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/motion/TweenAnimation.h"
#include "engine/world/Component.h"
#include "engine/world/Routine.h"
#include "foundation/core/Engine.h"
#include "foundation/core/MonoSingleton.h"
#include "foundation/core/Tools.h"

namespace game {

// The light of the studio in which chests and presents are opened.
class PresentBoxLight : public Component {
  DESCRIBED(PresentBoxLight, Component)

 public:
  FIELD(mainLight, Ref<Light>);
  FIELD(sky, Ref<Sky>);  // its shade follows the light
  FIELD(studioBackground, Ref<Renderer>);
  FIELD(lightSprites, List<Ref<SpriteRenderer>>);  // shafts
  FIELD(brightLightIntensity, float) = 2;
  FIELD(brightLightColor, Color) = Color::White();
  FIELD(darkLightIntensity, float) = 0.3f;
  FIELD(darkLightColor, Color) = Color(0.5f, 0.5f, 0.5f, 1);
  FIELD(changeBackroundColor, bool) = true;
  FIELD(brightStudioColor, Color) = Color::White();
  FIELD(darkStudioColor, Color) = Color(0.5f, 0.5f, 0.5f, 1);

  void Init();
  void RestoreDefaults();
  float LightValue() const { return lightValue; }  // from -1, dark, to 1, bright
  void SetLightValue(float value);
  void SetLightSpritesAlpha(float value);
  void SetLightSpritesColor(Color color);  // its alpha is their strength
  void SetStudioColor(Color color);        // at a light value of 0

 private:
  float lightValue = 0, defaultLightIntensity = 1, m_ShaftStrength = 1;
  Color defaultMainLightColor, defaultStudioColor, m_DefaultShade;
  List<float> lightSpriteDefaultAlphas;
};

// The rig that its camera circles on.
class PresentBoxCamera : public Component {
  DESCRIBED(PresentBoxCamera, Component)

 public:
  FIELD(viewCamera, Ref<Camera>);
  Ref<TweenAnimation> CameraShake;
  float DefaultDistance = 0;
  Vector3 DefaultViewOrbit, DefaultViewPosition;

  void Init();
  void RestoreDefaults();
  float Distance() const { return -viewCamera->GetTransform()->LocalPosition().z; }
  void SetDistance(float value);
  Vector3 ViewOrbit() const { return GetTransform()->LocalEulerAngles(); }
  void SetViewOrbit(Vector3 degrees) { GetTransform()->SetLocalEulerAngles(degrees); }
  Vector3 ViewPosition() const { return GetTransform()->LocalPosition(); }
  void SetViewPosition(Vector3 position) { GetTransform()->SetLocalPosition(position); }
};

namespace Studio {

void ShowMenu(bool isShown);                                   // its camera and its canvas
bool WasTapped();                                              // in this frame, by one finger alone or a key
Routine Over(float seconds, std::function<void(float)> show);  // each frame with the fraction, at last with 1

}  // namespace Studio

// A studio in place of the menu, until it is finished.
template <class T>
class StudioScene : public MonoSingleton<T> {
 public:
  Ref<PresentBoxLight> Light;
  Ref<PresentBoxCamera> Camera;
  Callback<> onFinishedCallback;

  void SetVisibility(bool visible) {
    this->GetObject()->SetActive(visible);
    Camera->viewCamera->SetEnabled(visible);
    Studio::ShowMenu(!visible);
  }
  void Finish() {
    Callback<> callback = std::exchange(onFinishedCallback, {});
    SetVisibility(false);
    DestroyNow(Ref(this->GetObject()));  // the callback may open the next one
    Tools::SafeInvoke(callback);
  }

 protected:
  void InitStudio() {
    Light = this->template GetInChildren<PresentBoxLight>();
    Camera = this->template GetInChildren<PresentBoxCamera>();
    Light->Init();
    Camera->Init();
  }
};

}  // namespace game
