/*
 * Checks what labels and pictures show when the language changes, and the order of letters in
 * labels that run from right to left. A text component sits beside a label and holds a key or a
 * value; once registered with LocalizedScene or LocalizedMultiScene it is refreshed at each change
 * of language. The change goes through in a fixed order: texts first, then OnLanguageChanged, then
 * the font and OnFontChanged. LocalizationOrder turns round what would otherwise read backwards
 * under Arabic, except what people wrote themselves.
 */
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/PlainLabel.h"
#include "engine/world/Resources.h"
#include "support/TestWorld.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationEvents.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedScene.h"
#include "ui/localization/PlayerName.h"
#include "ui/localization/WrittenText.h"

namespace game {
namespace {

struct LocalizedTextTest : TestWorld {
  LocalizedTextTest() { Clone(Resources::Load<Localization>("Prefabs/Services/Localization")); }
  static void Speak(const Text& language) { Localization::Preset()->SetLanguage(language); }

  // Puts the label on the object before the text component that writes to it. The text is not
  // registered here, so a test that wants it to follow the language must do that itself.
  template <class TText = LocalizedTextMesh, class TLabel = Label>
  TText* AddText(const LocalizedKey& key) {
    Object* object = NewObject("Text", m_Canvas);
    object->AddComponent<TLabel>();
    auto text = object->AddComponent<TText>();
    text->SetKey(key);
    return text;
  }

  Canvas* m_Canvas = Add<Canvas>();
};

TEST_F(LocalizedTextTest, RegisteredLabelsFollowTheLanguage) {
  LocalizedTextMesh *yes = AddText(LoKeys::Yes), *free = AddText(LoKeys::Free), *number = AddText(LoKeys::Ok);
  auto plain = AddText<LocalizedTextKadra, PlainLabel>(LoKeys::No);
  for (LocalizedText* text : std::initializer_list<LocalizedText*>{yes, number, plain})
    LocalizedScene::Inst()->Register(text);
  // A value set by hand takes the place of the key: later changes of language turn its digits but
  // do not bring "Ok" back.
  number->SetTextValue("12");
  EXPECT_EQ(plain->GetTextValue(), "No");
  int heard = 0;
  LocalizationEvents::OnLanguageChanged->Add([&](LanguagePreset*) {
    EXPECT_EQ(yes->GetTextValue(), "نعم");
    EXPECT_FALSE(yes->TextMesh()->rightToLeft) << "the font comes after the texts";
    ++heard;
  });
  LocalizationEvents::OnFontChanged->Add([&](FontPreset*) {
    EXPECT_TRUE(yes->TextMesh()->rightToLeft);
    ++heard;
  });
  Speak("ar");
  // One call from each event, so neither was raised twice or left out.
  EXPECT_EQ(heard, 2);
  EXPECT_EQ(plain->GetTextValue(), "لا");
  EXPECT_EQ(number->GetTextValue(), "21") << "which a label that runs from the right shows as 12";
  EXPECT_EQ(free->GetTextValue(), "Free") << "nobody registered it";
  free->Refresh();
  EXPECT_EQ(free->GetTextValue(), "مجانًا");

  // An empty key leaves the shown text alone, while an unknown one is logged and shown as it is.
  yes->SetKey(LoKeys::EmptyKey);
  EXPECT_EQ(yes->GetTextValue(), "نعم");
  plain->SetTextValue("+5");
  EXPECT_EQ(plain->GetTextValue(), "+5");
  ExpectLine("Key not found : #nothing on game object : Text");
  yes->SetKey("#nothing");
  EXPECT_EQ(yes->GetTextValue(), "#nothing");
}

TEST_F(LocalizedTextTest, ScenesRegisterTheirTexts) {
  Object* screen = NewObject("Screen", m_Canvas);
  Object* panel = NewObject("Panel", screen);
  // The text hangs below an inactive panel, so the search for texts has to reach objects that are
  // switched off.
  panel->SetActive(false);
  LocalizedTextMesh* yes = AddText(LoKeys::Yes);
  yes->GetTransform()->SetParent(panel->GetTransform());
  yes->SetMaterialType(FontMaterialType::OutlineMed);
  screen->AddComponent<RegisterSceneTextComponents>();
  // The component does its work within this frame and then removes itself from the screen.
  Frame();
  EXPECT_FALSE(screen->Get<RegisterSceneTextComponents>());
  EXPECT_EQ(yes->TextMesh()->material->Name(), "TextOutlineMed");
  Speak("de");
  EXPECT_EQ(yes->GetTextValue(), "Ja");

  // A destroyed text must not stay among the listeners, or the next change would reach for an
  // object that is gone.
  DestroyNow(yes->GetObject());
  Speak("es");
  EXPECT_TRUE(LocalizedScene::Inst()->TextListeners.listeners.IsEmpty());
}

TEST_F(LocalizedTextTest, CopiesFollowTooAndTheirNumbersStayReadable) {
  Object* label = NewObject("Count");
  label->AddComponent<Label>();
  LocalizedTextMesh* model = label->AddComponent<LocalizedTextMesh>();
  LocalizedScene::Inst()->Register(model);
  // The copy is never registered by hand, yet it has to follow the language as its model does.
  LocalizedTextMesh* copy = Clone(model);
  copy->SetTextValue("120");
  // "120" becomes "021" under Arabic and "120" again under English, so the turning is undone and
  // does not pile up.
  for (auto [language, stored] : {std::pair("ar", "021"), {"en", "120"}}) {
    Localization::Preset()->SetLanguage(language);
    EXPECT_EQ(copy->TextMesh()->rightToLeft, Text(language) == "ar");
    EXPECT_EQ(copy->GetTextValue(), stored);
  }
  // Text that somebody wrote keeps its order even inside a tag, so the change to Arabic leaves the
  // whole line as it was set.
  Text line = "<align=left>" + WrittenText::Of("gg (wp)") + "</align>";
  copy->SetTextValue(line);
  Localization::Preset()->SetLanguage("ar");
  EXPECT_EQ(copy->GetTextValue(), line) << "which would wrap from its end";
}

TEST_F(LocalizedTextTest, RegistriesTakeOnlyTheirOwn) {
  LocalizedTextMesh* yes = AddText(LoKeys::Yes);
  // Without the tag the registry logs and refuses the text. Once the tag is there the same call
  // succeeds, and "Ja" after the next change proves it.
  ExpectLine("[[LocalizedMultiScene]] Invalid text tag is invalid Unassigned != SceneIndependent GO:Text");
  LocalizedMultiScene::Inst()->Register(yes);
  yes->GetObject()->AddComponent<TagComponent>()->editorTag = Tag::SceneIndependent;
  LocalizedMultiScene::Inst()->Register(yes);
  Speak("de");
  EXPECT_EQ(yes->GetTextValue(), "Ja");
  // Unregistering leaves the last text standing: the label keeps "Ja" when Spanish comes.
  LocalizedMultiScene::Inst()->Unregister(yes);
  Speak("es");
  EXPECT_EQ(yes->GetTextValue(), "Ja");
}

TEST_F(LocalizedTextTest, PicturesFollowTheLanguage) {
  Object* object = NewObject("Flag", m_Canvas);
  Image* image = object->AddComponent<Image>();
  auto flag = object->AddComponent<LocalizedImage>();
  Ref<Sprite> german = Resources::Make<Sprite>(), other = Resources::Make<Sprite>();
  flag->sprites = {{.languageKey = "de", .sprite = german}};
  flag->defaultSprite = other;
  LocalizedScene::Inst()->Register(flag);
  // Registering applies the current language at once. English has no picture of its own here, so
  // the default is shown.
  EXPECT_EQ(image->sprite, other);
  Speak("de");
  EXPECT_EQ(image->sprite, german);
  Speak("es");
  EXPECT_EQ(image->sprite, other);
}

// What labels show from the right must read as written.
TEST_F(LocalizedTextTest, RightToLeftLabelsReadAsUsual) {
  EXPECT_EQ(LocalizationOrder::FixOrder("v1.0"), "v1.0");
  Speak("ar");
  struct Case {
    const char *text, *wanted;
  };
  // Without Arabic letters the whole text is reversed, brackets included: "(3/12)" becomes
  // ")21/3(". With them only the runs that read from the left are turned, and brackets keep their
  // places: "Max Power (AFK)" becomes "rewoP xaM (KFA)". Tags stay where they are and the text
  // between them is turned piece by piece, while the lone "<" in "3 < 4" is no tag. An emoji moves
  // together with its skin tone.
  for (auto [text, wanted] : {Case{"1234", "4321"},
                              {"v1.0", "0.1v"},
                              {"GO!", "!OG"},
                              {"(3/12)", ")21/3("},
                              {"Max 👍🏽", "👍🏽 xaM"},
                              {"<sprite name=coin>1,500", "<sprite name=coin>005,1"},
                              {"<size=40>12</size> left<br>+5", "<size=40>21</size> tfel<br>5+"},
                              {"3 < 4", "4 < 3"},
                              {"محمد", "محمد"},
                              {"12ي 30س", "21ي 03س"},
                              {"بقيت <size=65>30</size> ثانية", "بقيت <size=65>03</size> ثانية"},
                              {"انضم Max Power (AFK) إلى الفريق.", "انضم rewoP xaM (KFA) إلى الفريق."},
                              {"", ""}})
    EXPECT_EQ(LocalizationOrder::FixOrder(text), wanted) << text;
  // What people wrote has its own order, also in what is turned round.
  for (Text name : {"Max 12", "محمد (12)"}) {
    // The name comes back marked as written, and FixOrder then moves it as one piece: the words
    // around it are reversed, the name is not.
    Text shown = PlayerName::Shown(name);
    EXPECT_EQ(shown, TextMarkup::Written(name));
    EXPECT_EQ(LocalizationOrder::FixOrder(shown), shown);
    EXPECT_EQ(LocalizationOrder::FixOrder("Lv. 3 (" + shown + ")"), ")" + shown + "( 3 .vL");
  }
  EXPECT_EQ(LocalizationOrder::FixOrder(15), "51");
  EXPECT_EQ(LocalizationOrder::FixOrder(2.5f), "5.2");
  Speak("en");
  EXPECT_EQ(LocalizationOrder::FixOrder(15), "15");
  // A language that runs from the left needs no mark, so the plain name comes back.
  EXPECT_EQ(PlayerName::Shown("Max 12"), "Max 12");
}

}  // namespace
}  // namespace game
