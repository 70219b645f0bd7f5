#include "ui/windows/NetworkRawImage.h"

#include "engine/base/Log.h"
#include "engine/canvas/LayoutElement.h"
#include "engine/world/Resources.h"
#include "engine/world/Scenes.h"
#include "foundation/download/FileDownloader.h"

namespace game {

REGISTER(NetworkTextureRendererBase);
REGISTER(NetworkRawImage);

namespace {

// The textures that were fetched, and who shows each.
class Fetched {
 public:
  // One on a screen that was never opened goes without a word.
  Fetched() {
    Scenes::OnLoaded->Add([this](const Text&) { DropUnseen(); });
  }

  void Add(const Ref<Texture>& texture) { m_All.push_back({texture}); }
  void AddViewer(const Ref<Texture>& texture, Component* viewer) {
    for (Entry& entry : m_All)
      if (entry.texture == texture) entry.viewers.emplace_back(viewer);
  }
  void RemoveViewer(const Ref<Texture>& texture, const Component* viewer, bool unloads) {
    auto entry = std::ranges::find(m_All, texture, &Entry::texture);
    if (entry == m_All.end()) return;
    std::erase_if(entry->viewers, [&](const Ref<Component>& other) { return !other || other.Get() == viewer; });
    if (!entry->viewers.empty()) return;
    if (unloads) Resources::Unload(texture);
    m_All.erase(entry);
  }

 private:
  struct Entry {
    Ref<Texture> texture;
    std::vector<Ref<Component>> viewers;
  };

  void DropUnseen() {
    for (const Entry& entry : std::vector(m_All)) RemoveViewer(entry.texture, nullptr, true);
  }

  std::vector<Entry> m_All;
};
PerWorld<Fetched> s_Fetched;

}  // namespace

void NetworkTextureRendererBase::OnCreate() {
  if (fetchOnAwake) Fetch();
}

void NetworkTextureRendererBase::FetchTexture(const Text& url) {
  if (url.IsEmpty()) return Log::Info("NetworkTexturRenderer: URL is null");
  Text address = MultyUrl::Create(url).Url();
  if (address.IsEmpty()) return Clear();
  m_RequestedUrl = address;
  if (address == m_LastFetchedUrl) return;
  FileDownloader::FetchTexture(address,
                               {this, [=, this](const Ref<Texture>& fetched) { OnFetched(address, fetched); }});
}

void NetworkTextureRendererBase::OnFetched(const Text& url, const Ref<Texture>& fetched) {
  if (url != m_RequestedUrl || url == m_LastFetchedUrl) return Resources::Unload(fetched);  // it came too late
  m_LastFetchedUrl = url;
  s_Fetched->Add(fetched);
  SetTexture(fetched);
}

void NetworkTextureRendererBase::Clear() {
  m_LastFetchedUrl = m_RequestedUrl = {};
  SetTexture({});
}

void NetworkTextureRendererBase::SetTexture(const Ref<Texture>& value) {
  if (texture == value) return;
  s_Fetched->AddViewer(value, this);
  Release();
  texture = value;
}

void NetworkTextureRendererBase::Release() { s_Fetched->RemoveViewer(texture, this, !doNotdestroyOldTexture); }

// ---- In an interface

void NetworkRawImage::Initialize() {
  if (std::exchange(isInited, true)) return;
  rawImage = Get<RawImage>();
  layoutElement = Get<LayoutElement>();
  initialSize = static_cast<UiRect*>(GetTransform())->Size();
}

void NetworkRawImage::SetTexture(const Ref<Texture>& value) {
  Initialize();
  NetworkTextureRendererBase::SetTexture(value);
  rawImage->texture = value;
  if (!value || aspectMode == AspectMode::None) return;
  Vector2 size = value->Size();
  ShowSize(Utility::AdjustRectSize(static_cast<UiRect&>(*GetTransform()), aspectMode, initialSize, size.x / size.y));
  onTextureUpdated.RaiseGuarded();
}

void NetworkRawImage::Clear() {
  NetworkTextureRendererBase::Clear();
  static_cast<UiRect*>(GetTransform())->SetSize(initialSize);
  ShowSize(initialSize);
}

void NetworkRawImage::ShowSize(Vector2 size) {
  if (!layoutElement) return;
  layoutElement->preferredWidth = size.x;
  layoutElement->preferredHeight = size.y;
}

}  // namespace game
