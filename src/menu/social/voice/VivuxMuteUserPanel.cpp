/*
 * Keeps one clone of the template for each account in voice chat. The first frame adds those
 * already present, and events add and remove the others from then on. The opening button follows
 * the list: it appears with the first entry and goes with the last, and the panel then closes too.
 */
#include "menu/social/voice/VivuxMuteUserPanel.h"

#include "menu/social/voice/VivuxMuteUserButton.h"
#include "online/voice/VivoxEvents.h"
#include "online/voice/VivoxManager.h"
#include "ui/core/UIButtonBase.h"
#include "ui/core/UIElementBase.h"

namespace game {

REGISTER(VivuxMuteUserPanel);

using services::VoiceParticipant;

void VivuxMuteUserPanel::OnCreate() {
  muteButton->onClickKadraEvent.Add(uiElement.Get(), &UIElementBase::Show);
  // The template serves only to be cloned; Spawn switches each clone on.
  userTemplate->GetObject()->SetActive(false);
  uiElement->onShowKadraEvents.Add(this, &VivuxMuteUserPanel::OnShow);
}

void VivuxMuteUserPanel::OnFirstFrame() {
  if (!VivoxManager::HasInstanceCheck()) return;
  VivoxEvents::OnParticipantAdded->Add(this, [this](const auto&, VoiceParticipant* who) { Spawn(who->Account()); });
  VivoxEvents::OnParticipantRemoved->Add(this, [this](const auto&, VoiceParticipant* who) { Destroy(who->Account()); });
  // Whoever is both listed here and reported by the event gets one entry, because Spawn looks for
  // a known id first.
  for (VoiceParticipant* participant : VivoxManager::Inst()->Participants()) Spawn(participant->Account());
  // With no participants Spawn isn't called, and the button still has to be hidden.
  UpdateMuteButton();
}

void VivuxMuteUserPanel::Spawn(const Text& userId) {
  if (auto* known = Spawned.Find([&](const auto& entry) { return entry->UserId() == userId; }))
    return (*known)->Refresh();
  VivuxMuteUserButton& entry = *Spawned.Add(Clone(userTemplate, Below(userTemplate->GetTransform()->Parent())));
  // The id comes before SetActive, so that the Refresh in OnEnabled already knows whom to draw.
  entry.SetUserId(userId);
  entry.GetObject()->SetActive(true);
  // The entry's own listener on the same button toggles the mute; this one closes the list.
  entry.button->onClickKadraEvent.Add(uiElement.Get(), &UIElementBase::Hide);
  UpdateMuteButton();
}

void VivuxMuteUserPanel::Destroy(const Text& userId) {
  // Goes backwards because RemoveAt moves the later entries down: after removing 1, the former 2
  // stands at 1 and has already been checked.
  for (int i = Spawned.Count() - 1; i >= 0; --i) {
    if (Spawned[i]->UserId() != userId) continue;
    // Without the qualifier the name would mean this class's own Destroy.
    engine::Destroy(Spawned[i]->GetObject());
    Spawned.RemoveAt(i);
  }
  UpdateMuteButton();
}

void VivuxMuteUserPanel::OnShow() {
  for (const Ref<VivuxMuteUserButton>& entry : Spawned) entry->Refresh();
}

void VivuxMuteUserPanel::UpdateMuteButton() {
  muteButton->GetObject()->SetActive(!Spawned.IsEmpty());
  if (Spawned.IsEmpty()) uiElement->Hide();
}

}  // namespace game
