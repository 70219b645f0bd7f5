/*
 * Fetches a picture by its address, shows it and unloads it once its last viewer lets go.
 * FetchTexture notes the address it wants, and OnFetched drops whatever no longer matches it. Both
 * new pictures and clearing go through the virtual SetTexture, where NetworkRawImage adds the
 * image and its size. The viewers are counted per world, across all renderers.
 */
#include "ui/windows/NetworkRawImage.h"

#include "engine/base/Log.h"
#include "engine/canvas/LayoutElement.h"
#include "engine/world/Resources.h"
#include "foundation/download/FileDownloader.h"

namespace game {

REGISTER(NetworkTextureRendererBase);
REGISTER(NetworkRawImage);

namespace {

PerWorld<std::unordered_map<int, int>> s_Viewers;  // of each texture that was fetched, by its id

int IdOf(const Ref<Texture>& texture) { return texture ? texture->Id() : 0; }

}  // namespace

void NetworkTextureRendererBase::OnCreate() {
  if (fetchOnAwake) Fetch();
}

void NetworkTextureRendererBase::FetchTexture(const Text& url) {
  if (url.IsEmpty()) return Log::Info("NetworkTexturRenderer: URL is null");
  Text address = MultyUrl::Create(url).Url();
  if (address.IsEmpty()) return Clear();
  m_RequestedUrl = address;
  // It is shown already. As m_RequestedUrl has changed back to it, another picture still on its
  // way will be dropped on arrival.
  if (address == m_LastFetchedUrl) return;
  FileDownloader::FetchTexture(address,
                               {this, [=, this](const Ref<Texture>& fetched) { OnFetched(address, fetched); }});
}

void NetworkTextureRendererBase::OnFetched(const Text& url, const Ref<Texture>& fetched) {
  if (url != m_RequestedUrl || url == m_LastFetchedUrl) return Resources::Unload(fetched);  // it came too late
  m_LastFetchedUrl = url;
  // Entered before SetTexture, which counts only textures it finds here. If another renderer shows
  // the same one, its count stays.
  s_Viewers->try_emplace(fetched->Id(), 0);
  SetTexture(fetched);
}

void NetworkTextureRendererBase::Clear() {
  m_LastFetchedUrl = m_RequestedUrl = {};
  SetTexture({});
}

void NetworkTextureRendererBase::SetTexture(const Ref<Texture>& value) {
  if (texture == value) return;
  ExpectDestroying();  // the screen may never be opened
  if (auto viewers = s_Viewers->find(IdOf(value)); viewers != s_Viewers->end()) ++viewers->second;
  Release();
  texture = value;
}

// With two viewers the first release takes the count from 2 to 1, and the second to 0, which
// unloads the texture. One that was set from elsewhere has no entry and is left alone.
void NetworkTextureRendererBase::Release() {
  auto viewers = s_Viewers->find(IdOf(texture));
  if (viewers == s_Viewers->end() || --viewers->second > 0) return;
  s_Viewers->erase(viewers);
  if (!doNotdestroyOldTexture) Resources::Unload(texture);
}

// ---- In an interface

void NetworkRawImage::Initialize() {
  // The size is taken once, before any picture changes it, because later fits and Clear start from
  // it.
  if (std::exchange(isInited, true)) return;
  rawImage = Get<RawImage>();
  layoutElement = Get<LayoutElement>();
  initialSize = static_cast<UiRect*>(GetTransform())->Size();
}

void NetworkRawImage::SetTexture(const Ref<Texture>& value) {
  Initialize();
  NetworkTextureRendererBase::SetTexture(value);
  rawImage->texture = value;
  // With AspectMode::None the rectangle keeps its size and onTextureUpdated is not raised.
  if (!value || aspectMode == AspectMode::None) return;
  Vector2 size = value->Size();
  ShowSize(Utility::AdjustRectSize(static_cast<UiRect&>(*GetTransform()), aspectMode, initialSize, size.x / size.y));
  onTextureUpdated.RaiseGuarded();
}

void NetworkRawImage::Clear() {
  // This runs the SetTexture above with no texture, so initialSize is known by the next line.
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
