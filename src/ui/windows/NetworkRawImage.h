#pragma once

#include "engine/canvas/RawImage.h"
#include "foundation/download/MultyUrl.h"
#include "ui/widgets/AspectMode.h"

namespace engine {
class LayoutElement;
}

namespace game {

// Shows a picture from the web, the last one that was asked for.
class NetworkTextureRendererBase : public Component {
  DESCRIBED(NetworkTextureRendererBase, Component)

 public:
  FIELD(multyUrl, MultyUrl);
  FIELD(fetchOnAwake, bool) = false;
  FIELD(doNotdestroyOldTexture, bool) = false;

  CALLABLE(Fetch) void Fetch() { FetchTexture(multyUrl.Url()); }
  void FetchTexture(const Text& url);  // an address, or several as JSON
  const Text& LastFetchedUrl() const { return m_LastFetchedUrl; }

  CALLABLE(Clear) virtual void Clear();
  // What was fetched lives as long as somebody shows it; of others' textures nothing is unloaded.
  virtual void SetTexture(const Ref<Texture>& value);

  void OnCreate() override;
  void OnDestroying() override { Release(); }

 private:
  void OnFetched(const Text& url, const Ref<Texture>& fetched);
  void Release();

  Text m_LastFetchedUrl, m_RequestedUrl;
  Ref<Texture> texture;
};

class NetworkRawImage : public NetworkTextureRendererBase {
  DESCRIBED(NetworkRawImage, NetworkTextureRendererBase)
  NEEDS_TRANSFORM(UiRect)

 public:
  FIELD(aspectMode, AspectMode) = AspectMode::None;
  Event<> onTextureUpdated;  // and it has its new size

  void Initialize();
  void Clear() override;
  void SetTexture(const Ref<Texture>& value) override;

 private:
  void ShowSize(Vector2 size);

  bool isInited = false;
  Ref<RawImage> rawImage;
  Ref<LayoutElement> layoutElement;
  Vector2 initialSize;
};

}  // namespace game
