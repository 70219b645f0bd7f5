#pragma once

#include "engine/base/Json.h"
#include "engine/world/Asset.h"
#include "engine/world/Object.h"

namespace engine {

class Scene;

// Makes the objects of one content file: first all of them, then their members, so that references find everything.
// What doesn't fit is an error line with file and place; the rest is built.
class ContentBuilder : private JsonReader::Content {
 public:
  explicit ContentBuilder(const Text& file) : m_File(file) {}

  // Not awake yet. A template has no scene, and objects without one never wake.
  std::vector<Object*> BuildScene(const Value& tree, Scene* scene);
  Object* BuildTemplate(const Value& tree);
  // One that has no file of its own; it lasts as long as the world. Without a "class" it is of the wanted one.
  Asset* BuildAsset(const ClassInfo& wanted, const Value& tree);
  void FillAsset(Tracked& asset, const ClassInfo& info, const Value& tree);
  const std::vector<Ref<Asset>>& Assets() const { return m_Assets; }  // all that it has built so

 private:
  struct Filling {
    Component* component;
    const Value* members;
  };

  Object* Build(const Value& tree, Transform* parent, Scene* scene);
  void Adjust(Object& object, const Value& tree);
  void AddComponents(Object& object, const Value& components);
  void AddChildren(Object& object, const Value& children);
  void Fill();
  const ClassInfo* TransformClass(const Value& components) const;

  void Resolve(const Type& type, void* ref, const Value& value) override;
  void OnProblem(const std::string& text) override;
  void OnMissingTemplate(const Text& path);
  Text WithPlace(const std::string& text) const;  // in the file
  Object* FindObject(std::string_view path) const;

  Text m_File;
  std::vector<Object*> m_Roots;
  std::vector<Ref<Asset>> m_Assets;
  std::vector<Filling> m_Fillings;
  Object* m_At = nullptr;  // whose members are being read
};

}  // namespace engine
