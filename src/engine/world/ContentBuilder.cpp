/*
 * Turns the parsed tree of a content file into objects, components and assets. Build makes or
 * copies an object and Adjust applies its keys, going down through AddChildren; component members
 * are merely queued, and Fill reads them once m_Roots is complete, with Resolve turning paths into
 * targets. m_At follows along as the start of relative paths and the place named in errors. The
 * queue points into the caller's tree, which has to live until Fill is done, and is not emptied,
 * so a builder serves one scene or template.
 */
#include "engine/world/ContentBuilder.h"

#include "engine/base/Log.h"
#include "engine/world/Breakdown.h"
#include "engine/world/Layers.h"
#include "engine/world/Life.h"
#include "engine/world/Resources.h"

namespace engine {
namespace {

// "BoxCollider 2" is the second one of its class, "Row[2]" the third child of that name.
std::pair<std::string_view, int> Numbered(std::string_view text, char open, int first) {
  size_t at = text.rfind(open);
  // Without a digit after the last `open` the whole text is the name, so "Main Camera" stays as it
  // is.
  if (at == std::string_view::npos || at + 1 >= text.size() || !std::isdigit(text[at + 1])) return {text, 0};
  // atoi stops at the closing bracket. With `first` 1, "BoxCollider 2" gives index 1, and
  // "BoxCollider 0" is raised from -1 to 0.
  return {text.substr(0, at), std::max(0, std::atoi(std::string(text.substr(at + 1)).c_str()) - first)};
}

std::string PathOf(const Transform& transform) {
  return (transform.Parent() ? PathOf(*transform.Parent()) : "") + "/" + transform.Name().Str();
}

template <class Range, class NameOf>
auto Nth(const Range& range, std::string_view name, int index, NameOf nameOf) {
  // The index counts down only on entries whose name fits; if they run out, the caller gets an
  // empty entry and takes it for null.
  for (auto& entry : range)
    if (nameOf(*entry) == name && index-- == 0) return entry;
  return typename std::remove_cvref_t<decltype(*range.begin())>();
}

}  // namespace

std::vector<Object*> ContentBuilder::BuildScene(const Value& tree, Scene* scene) {
  const Value::Array* objects = tree["objects"].AsArray();
  if (!objects) {
    OnProblem("a scene has a list \"objects\"");
    return {};
  }
  for (const Value& object : *objects)
    if (Object* made = Build(object, nullptr, scene)) m_Roots.push_back(made);
  Fill();
  return m_Roots;
}

Object* ContentBuilder::BuildTemplate(const Value& tree) {
  Object* root = Build(tree, nullptr, nullptr);
  if (!root) return nullptr;
  // Before Fill, since paths from the top of the file start at m_Roots.
  m_Roots.push_back(root);
  Fill();
  return root;
}

Asset* ContentBuilder::BuildAsset(const ClassInfo& wanted, const Value& tree) {
  const ClassInfo* info = tree["class"].IsNull() ? &wanted : Classes::Find(tree["class"].ToText(), wanted);
  if (!info || !info->make || !tree.AsObject()) throw FormatFault(std::string("this is no ") + wanted.name);
  Asset* asset = Resources::Own(std::unique_ptr<Asset>(static_cast<Asset*>(info->asTracked(info->make()))));
  // "ui/shop.json" gives "shop.json"; with no slash, npos + 1 wraps to 0 and the whole name stays.
  asset->SetName(m_File.Str().substr(m_File.Str().rfind('/') + 1));
  m_Assets.push_back(asset);
  FillAsset(*asset, *info, tree);
  asset->OnLoaded();
  return asset;
}

void ContentBuilder::FillAsset(Tracked& asset, const ClassInfo& info, const Value& tree) {
  // A copy, because the tree is const and "class" must not be read as a member. The tree has to be
  // an object already; BuildAsset checks that beforehand.
  Value::Object members = *tree.AsObject();
  members.Remove("class");
  JsonReader(this).ReadMembers(info, dynamic_cast<void*>(&asset), members);
}

Object* ContentBuilder::Build(const Value& tree, Transform* parent, Scene* scene) {
  // There is no object yet, so what goes wrong here is reported at the parent.
  m_At = parent ? parent->GetObject() : nullptr;
  if (!tree.AsObject()) {
    OnProblem("an object is written in braces");
    return nullptr;
  }
  Life& life = *Life::Current;
  Object* object = nullptr;
  if (Text path = tree["template"].ToText(); !path.IsAbsent()) {
    if (Object* source = Resources::LoadTemplate(path))
      object = &life.Copy(*source, parent, scene);
    else
      OnMissingTemplate(path);
  }
  // Also reached when the template is missing and OnMissingTemplate returns. The kind of transform
  // is settled as the object is made, hence the look ahead into its components.
  if (!object) object = &life.Make("", parent, scene, TransformClass(tree["components"]));
  Adjust(*object, tree);
  return object;
}

const ClassInfo* ContentBuilder::TransformClass(const Value& components) const {
  const Value::Object* entries = components.AsObject();
  if (!entries) return nullptr;
  for (const auto& [name, members] : *entries)
    if (const ClassInfo* info = Classes::Find(Numbered(name, ' ', 1).first, ClassOf<Component>())) {
      // The first component that is a transform or asks for one decides; later ones are not looked
      // at.
      if (info->IsA(ClassOf<Transform>())) return info;
      if (info->transform) return &info->transform();
    }
  return nullptr;
}

void ContentBuilder::Adjust(Object& object, const Value& tree) {
  m_At = &object;
  Transform& transform = *object.GetTransform();
  auto vector = [&](const Value& value) {
    Vector3 result;
    JsonReader().ReadValue(TypeOf<Vector3>(), &result, value);
    return result;
  };
  for (const auto& [key, value] : *tree.AsObject()) {
    // Caught key by key, so that a bad "scale" doesn't cost the object its children.
    try {
      if (key == "name")
        object.SetName(value.ToText());
      else if (key == "layer")
        object.SetLayer(Layers::Index(value.ToText()));
      else if (key == "active")
        object.SetActive(value.ToBool(true));
      else if (key == "position")
        transform.SetLocalPosition(vector(value));
      else if (key == "rotation")
        transform.SetLocalEulerAngles(vector(value));
      else if (key == "scale")
        transform.SetLocalScale(value.IsNumber() ? Vector3(float(value.ToNumber())) : vector(value));
      else if (key == "components")
        AddComponents(object, value);
      else if (key == "children")
        AddChildren(object, value);
      else if (key != "template")
        OnProblem("an object has no \"" + key.Str() + "\"");
    } catch (const FormatFault& fault) { OnProblem(key.Str() + ": " + fault.what()); }
    // AddChildren has moved it on to the children.
    m_At = &object;
  }
}

void ContentBuilder::AddComponents(Object& object, const Value& components) {
  if (!components.AsObject()) return OnProblem("components are written in braces");
  for (const auto& [key, members] : *components.AsObject()) {
    auto [name, index] = Numbered(key, ' ', 1);
    const ClassInfo* info = Classes::Find(name, ClassOf<Component>());
    if (!info) {
      OnProblem("there is no component \"" + key.Str() + "\"");
      continue;
    }
    auto nameOf = [](const Component& component) { return std::string_view(component.Info().name); };
    // One that came with the template is filled anew instead of doubled: "BoxCollider 2" takes the
    // second if there is one, otherwise another is attached.
    Component* component = Nth(object.Components(), info->name, index, nameOf);
    if (!component) component = &Life::Current->Attach(object, *info);
    m_Fillings.push_back({component, &members});
  }
}

void ContentBuilder::AddChildren(Object& object, const Value& children) {
  if (!children.AsArray()) return OnProblem("children are a list");
  Map<Text, int> met;
  for (const Value& child : *children.AsArray()) {
    Text name = child["name"].ToText("");
    auto nameOf = [](const Transform& transform) { return transform.Name().View(); };
    // Counts equal names within this list, so the second "Row" goes to the second existing child
    // of that name and not to the first again.
    int index = met.GetOrAdd(name)++;
    Transform* existing = Nth(object.GetTransform()->Children(), name, index, nameOf);
    if (existing && child.AsObject())
      Adjust(*existing->GetObject(), child);
    else
      Build(child, object.GetTransform(), nullptr);
  }
}

void ContentBuilder::Fill() {
  for (const Filling& filling : m_Fillings) {
    m_At = filling.component->GetObject();
    const ClassInfo& info = filling.component->Info();
    if (!filling.members->AsObject()) {
      OnProblem(std::string(info.name) + ": members are written in braces");
      continue;
    }
    JsonReader(this).ReadMembers(info, dynamic_cast<void*>(filling.component), *filling.members);
  }
}

void ContentBuilder::OnProblem(const std::string& text) { Log::Error(WithPlace(text)); }

// Half a game would go on without its shop, or whatever else it was.
void ContentBuilder::OnMissingTemplate(const Text& path) {
  Breakdown::OnDamagedGame(WithPlace("there is no template \"" + path.Str() + "\""));
}

Text ContentBuilder::WithPlace(const std::string& text) const {
  return m_File + ": " + (m_At ? PathOf(*m_At->GetTransform()) + ": " : std::string()) + text;
}

// "/Ball/Body" from the top of the file, "Body" a child, "." the own object, "../Hud".
Object* ContentBuilder::FindObject(std::string_view path) const {
  // Null stands for the top of the file, where the next step is sought among m_Roots.
  Object* at = path.starts_with('/') ? nullptr : m_At;
  if (!at && !path.starts_with('/')) return nullptr;
  auto nameOf = [](const auto& entry) { return entry.Name().View(); };
  for (const Text& step : Text(path).Split('/')) {
    // The empty step before a leading slash falls out here, too.
    if (step.IsEmpty() || step == ".") continue;
    auto [name, index] = Numbered(step, '[', 0);
    if (step == "..") {
      Transform* parent = at ? at->GetTransform()->Parent() : nullptr;
      if (!parent) return nullptr;
      at = parent->GetObject();
    } else if (!at) {
      at = Nth(m_Roots, name, index, nameOf);
    } else {
      Transform* child = Nth(at->GetTransform()->Children(), name, index, nameOf);
      at = child ? child->GetObject() : nullptr;
    }
    if (!at) return nullptr;
  }
  return at;
}

void ContentBuilder::Resolve(const Type& type, void* ref, const Value& value) {
  if (type.asset && value.AsObject()) return void(type.setTarget(ref, BuildAsset(type.asset(), value)));
  const Text* text = value.AsText();
  if (!text) throw FormatFault("a reference is a path");
  if (text->IsEmpty()) return void(type.setTarget(ref, nullptr));

  if (type.asset) {
    if (!type.setTarget(ref, Resources::LoadAsset(type.asset(), *text)))
      throw FormatFault(std::string("there is no ") + type.asset().name + " \"" + text->Str() + "\"");
    if (!type.getTarget(ref)) throw FormatFault("there is no asset \"" + text->Str() + "\"");
    return;
  }

  size_t colon = text->Str().rfind(':');
  bool isTemplate = text->StartsWith("res:");
  std::string_view path = *text, wanted;
  if (isTemplate) {
    path.remove_prefix(4);
  } else if (colon != std::string::npos) {
    // "/Ball:BoxCollider 2" becomes "/Ball" and "BoxCollider 2"; ":BoxCollider" leaves an empty
    // path, which is the object at m_At. After "res:" no class is split off.
    wanted = path.substr(colon + 1);
    path = path.substr(0, colon);
  }
  Object* object = isTemplate ? Resources::LoadTemplate(path) : FindObject(path);
  if (!object && isTemplate) return OnMissingTemplate(path);
  if (!object) throw FormatFault("there is no object \"" + text->Str() + "\"");
  // A field that can't hold an object refuses it, and the search goes on among its components.
  if (wanted.empty() && type.setTarget(ref, object)) return;
  auto [name, index] = Numbered(wanted, ' ', 1);
  const ClassInfo* info = name.empty() ? nullptr : Classes::Find(name, ClassOf<Component>());
  for (Component* component : object->Components()) {
    // Derived classes count here, unlike in AddComponents. Without a name the first component that
    // the field accepts is taken.
    bool fits = name.empty() || (info && component->Info().IsA(*info) && index-- == 0);
    if (fits && type.setTarget(ref, component)) return;
  }
  // Cleared first, or the field would keep what it held before, such as a template's reference.
  type.setTarget(ref, nullptr);
  throw FormatFault("\"" + text->Str() + "\" has no component of the wanted class");
}

}  // namespace engine
