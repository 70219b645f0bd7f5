/*
 * Turns names from JSON into identity and group numbers when content is read, and plays by those
 * numbers later. Reading fails on an unknown name. Playing asks SoundManager for the scene's
 * player each time and does nothing without one. An identityId of kAnyOfGroup makes it play a
 * random clip of groupId.
 */
#include "ui/sound/SoundIdentityReference.h"

#include "ui/sound/SoundIdentityPreset.h"
#include "ui/sound/SoundManager.h"

namespace game {

REGISTER(SoundGroupReference);
REGISTER(SoundIdentityReference);

namespace {

FormatFault Unknown(const Text& name, const JsonReader& reader) {
  return FormatFault(reader.Path() + ": there is no sound named \"" + name.Str() + "\".");
}

}  // namespace

void SoundGroupReference::ReadJson(const Value& value, JsonReader& reader) {
  if (!value.AsText()) reader.Fail("the name of a group of sounds", value);
  Ref<SoundIdentityPreset> names = SoundIdentityPreset::Inst();
  std::optional<int> group = names ? names->GetGroup(*value.AsText()) : std::nullopt;
  // A missing names asset ends here as well, as if the name were unknown.
  if (!group) throw Unknown(*value.AsText(), reader);
  groupId = *group;
}

void SoundIdentityReference::ReadJson(const Value& value, JsonReader& reader) {
  if (const Text* name = value.AsText()) {
    Ref<SoundIdentityPreset> names = SoundIdentityPreset::Inst();
    // Sounds are tried before groups, so a sound wins over a group of the same name.
    if (const SoundIdentity* identity = names ? names->GetIdentity(*name) : nullptr) {
      groupId = identity->m_group;
      identityId = identity->m_id;
    } else {
      SoundGroupReference::ReadJson(value, reader);
      identityId = kAnyOfGroup;
    }
    return;
  }
  if (!value.AsObject()) reader.Fail("a sound", value);
  // Info() is virtual and describes the derived type, so this one function also reads members that
  // derived types add, such as "delay". The cast yields the start of the most derived object, in
  // which the member is then located.
  for (const auto& [name, part] : *value.AsObject()) {
    // The part is read by this same function, so it sets both numbers as a bare name would.
    if (name == "sound")
      ReadJson(part, reader);
    else if (const Member* member = Info().FindMember(name))
      reader.ReadValue(*member->type, member->In(dynamic_cast<void*>(this)), part);
    else
      throw FormatFault(reader.Path() + ": " + Info().name + " has no member \"" + name.Str() + "\".");
  }
}

void SoundIdentityReference::Play() const { Play(kOwnVolume, kOwnPitch); }

void SoundIdentityReference::Play(Vector3 worldPosition) const { Play(kOwnVolume, kOwnPitch, {}, worldPosition); }

Ref<SoundSource> SoundIdentityReference::Play(float volume, float pitch, std::optional<bool> loop,
                                              std::optional<Vector3> position) const {
  SoundPlayerModule* player = SoundManager::PlayerOfScene();
  if (!player) return {};
  return identityId == kAnyOfGroup ? player->PlayRandom(groupId, volume, pitch, loop, position)
                                   : player->Play(identityId, volume, pitch, loop, position);
}

void SoundIdentityReference::PlayWithMultipledVolume(float multiplier, float pitch, std::optional<bool> loop,
                                                     std::optional<Vector3> position) const {
  SoundPlayerModule* player = SoundManager::PlayerOfScene();
  if (!player) return;
  const SoundClipContainer& clips = *SoundManager::Inst()->clipContainer;
  // The clip is picked here because its own volume is needed, and then played by its identity, so
  // no second random pick is made. A clip volume of 0.8 with a multiplier of 0.5 plays at 0.4.
  const SoundClip* clip = identityId == kAnyOfGroup ? clips.GetRandomClip(groupId) : clips.GetClip(identityId);
  if (clip) player->Play(clip->identityId, clip->volume * multiplier, pitch, loop, position);
}

void SoundIdentityReference::Pause() const {
  if (SoundPlayerModule* player = SoundManager::PlayerOfScene()) player->Pause(identityId);
}

void SoundIdentityReference::Stop() const {
  if (SoundPlayerModule* player = SoundManager::PlayerOfScene()) player->Stop(identityId);
}

}  // namespace game
