#pragma once

#include "engine/canvas/Image.h"
#include "ui/windows/UIPopup.h"
#include "ui/windows/UIVideoPlayer.h"

namespace game {

// Explains with pictures and films, page by page. It can be closed on the last, or wherever its filler allows.
//   UISlideshowPopUp::Main()->Clear().AddSlide(picture, title, text).AddSlide(film, title, text).Open();
class UISlideshowPopUp : public UIPopupBase<UISlideshowPopUp> {
  DESCRIBED(UISlideshowPopUp, UIPopupWindow)

 public:
  struct Slide {
    Ref<Sprite> sprite;  // or
    Ref<VideoClip> video;
    Text title, description;
    Ref<Image> slideIndex;
  };

  FIELD(slideImage, Ref<Image>);
  FIELD(slideImageBg, Ref<Object>);
  FIELD(slideVideo, Ref<VideoPlayerBase>);
  FIELD(slideVideoBg, Ref<Object>);
  FIELD(descriptionText, Ref<LocalizedText>);
  FIELD(prevButton, Ref<UIButtonBase>);
  FIELD(nextButton, Ref<UIButtonBase>);
  FIELD(slideIndexEtalon, Ref<Image>);
  FIELD(slideIndexSelected, Color) = Color::Black();
  FIELD(slideIndexDefault, Color) = Color::White();
  List<Slide> Slides;
  int Index = 0;
  bool IsLooped = false;

  // The texts are shown as they are.
  UISlideshowPopUp& AddSlide(const Ref<Sprite>& sprite, const Text& title, const Text& description);
  UISlideshowPopUp& AddSlide(const Ref<VideoClip>& video, const Text& title, const Text& description);
  Slide& CreateSlide(const Text& title, const Text& description);
  UISlideshowPopUp& SetDescriptionValue(const Text& text);
  UISlideshowPopUp& SetLooped(bool value);
  UISlideshowPopUp& Clear() override;
  void ClearSlides();

  void Open() override;
  void Close() override;
  void Next() { Turn(1); }
  void Previous() { Turn(-1); }
  void Refresh();

  void OnCreate() override;

 private:
  void Turn(int pages);
  void ShowGraphic(const Slide& slide);
};

}  // namespace game
