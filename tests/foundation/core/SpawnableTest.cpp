/*
 * Checks components that list themselves while they live, and the helpers built around them: a
 * container keyed by transform, a module bound to a manager, and a pool of copies of a template.
 * Goal and Ball show two ways of handling a listener's fault. The pool tests share a template
 * below a list object, and items move between the pool's Spawned and Pool lists.
 */
#include "foundation/core/ModuleBase.h"
#include "foundation/core/MonoSpawnable.h"
#include "foundation/core/ObjectContainer.h"
#include "foundation/core/TemplatePool.h"
#include "support/TestWorld.h"

namespace game {
namespace {

class Goal : public MonoSpawnable<Goal> {
  DESCRIBED(Goal, MonoSpawnable<Goal>)

 public:
  int starts = 0;
  void OnInitialized() override { ++starts; }
};
REGISTER(Goal);

class Ball : public AutoRefMonoSpawnable<Ball> {
  DESCRIBED(Ball, AutoRefMonoSpawnable<Ball>)
};
REGISTER(Ball);

struct SpawnableTest : TestWorld {};

TEST_F(SpawnableTest, LiveOnesAreListedAndWatched) {
  std::string story;
  Goal::OnSpawned->Add([&](Goal* goal) { story += "+" + goal->Name().Str(); });
  Goal::OnDestroyed->Add([&](Goal* goal) {
    story += "-" + goal->Name().Str();
    // The goal has already left the list but can still be read, as its name above shows.
    EXPECT_TRUE(goal->IsBeingDestroyed());
    EXPECT_FALSE(Goal::Spawned->Contains(goal));
  });
  Goal *left = Add<Goal>("L"), *right = Add<Goal>("R");
  // Adding the component has initialized it already, so this second call must do nothing.
  right->Initialize();
  EXPECT_EQ(right->starts, 1);
  EXPECT_EQ(Goal::Spawned->First(), left);
  int id = left->GetTransform()->Id();
  EXPECT_EQ(Goal::Find(id), left);
  DestroyNow(left->GetObject());
  EXPECT_EQ(Goal::Find(id), nullptr);
  EXPECT_EQ(Goal::Spawned->Count(), 1);
  DestroyNow(right->GetObject());
  EXPECT_EQ(story, "+L+R-L-R");
}

TEST_F(SpawnableTest, ListenersFaultIsLoggedOrReachesTheMaker) {
  // Takes any pointer, so that it fits the listeners of both Goal and Ball.
  auto fail = [](auto*) { throw InvalidOperation("No."); };
  Goal::OnSpawned->Add(fail);
  ExpectLine("No. (in a listener)");
  EXPECT_EQ(Add<Goal>()->starts, 1);
  EXPECT_EQ(Goal::Spawned->Count(), 1);

  Ball::OnSpawned->Add(fail);
  // Here the fault leaves OnCreate: the ball is disabled, yet it stays listed. The goal above was
  // initialized in spite of the fault.
  ExpectLine("No. (in Ball::OnCreate");
  Ball* ball = Add<Ball>();
  EXPECT_FALSE(ball->IsEnabled());
  EXPECT_TRUE(Ball::Spawned->Contains(ball));
}

TEST_F(SpawnableTest, ContainerFindsByTransform) {
  ObjectContainer<Goal> container;
  // Both goals sit on one object and share its transform's id, the container's key. So the twin is
  // neither added nor able to remove the first.
  Goal *goal = Add<Goal>(), *twin = goal->GetObject()->AddComponent<Goal>();
  int id = goal->GetTransform()->Id();
  container.Add(goal);
  container.Add(goal);
  container.Add(twin);
  EXPECT_EQ(container.ItemsList.Count(), 1);
  container.Remove(twin);
  EXPECT_EQ(container.Items.Get(id), goal) << "one that was never added takes nothing along";
  container.Remove(goal);
  EXPECT_FALSE(container.Items.Contains(id));
}

TEST_F(SpawnableTest, ModuleKnowsItsManager) {
  // Notes whether the manager is already set when OnInitialize runs.
  struct Sound : ModuleBase<Goal> {
    void OnInitialize() override { wasSet = bool(Manager()); }
    bool wasSet = false;
  } sound;
  Goal* goal = Add<Goal>();
  EXPECT_FALSE(sound.IsInitialized());
  sound.SetUp(goal);
  EXPECT_TRUE(sound.wasSet);
  DestroyNow(goal->GetObject());
  // The module stays initialized even after its manager is destroyed.
  EXPECT_TRUE(sound.IsInitialized());
}

// The order of the members matters: the model needs the list, and the pool needs the model.
struct PoolTest : SpawnableTest {
  Object* list = NewObject("List");
  Goal* model = Add<Goal>("Entry", list);
  TemplatePoolExtended<Goal> pool{model};
};

TEST_F(PoolTest, LastReturnedIsUsedFirst) {
  int made = 0, popped = 0;
  pool.OnSpawn = [&](Goal*) { ++made; };
  pool.OnPop = [&](Goal*) { ++popped; };
  // Pop(false) hands the item out inactive, for the caller to show later.
  Goal *a = pool.Pop(), *b = pool.Pop(false);
  EXPECT_NE(a, b);
  EXPECT_EQ(a->Name(), "Entry");
  EXPECT_TRUE(a->GetObject()->IsActive());
  EXPECT_FALSE(b->GetObject()->IsActive());
  pool.Return(a);
  pool.Return(b);
  // Returning an item twice must not list it twice, or two callers could get the same one.
  pool.Return(b);
  EXPECT_EQ(pool.Pool.Count(), 2);
  EXPECT_EQ(pool.Pop(), b);
  EXPECT_EQ(pool.Spawned.Count(), 1);
  EXPECT_EQ(made, 2);
  // Three pops but only two copies made: OnPop also runs for reused items, OnSpawn only for new
  // ones.
  EXPECT_EQ(popped, 3);
  pool.Pop();
  pool.ReturnAll();
  EXPECT_TRUE(pool.Spawned.IsEmpty());
  EXPECT_EQ(pool.Pool.Count(), 2);
}

TEST_F(PoolTest, ReturnedOnesWaitAtTheTemplatesPlace) {
  Goal* item = pool.Pop();
  Transform* shelf = NewObject("Shelf")->GetTransform();
  shelf->SetLocalScale(Vector3(2));
  item->GetTransform()->SetParent(shelf);
  // The item now has a world scale of 2 * 3 = 6 under a foreign parent. Return must undo both and
  // put it where the moved list is.
  item->GetTransform()->SetLocalScale(Vector3(3));
  list->GetTransform()->SetPosition({5, 0, 0});
  pool.Return(item);
  EXPECT_EQ(item->GetTransform()->Parent(), list->GetTransform());
  EXPECT_EQ(item->GetTransform()->Position(), Vector3(5, 0, 0));
  EXPECT_EQ(item->GetTransform()->LocalScale(), Vector3(1));
  EXPECT_FALSE(item->GetObject()->IsActive());

  // An empty reference is ignored.
  pool.Return(Ref<Goal>());
  // The template must never enter the pool, or Pop could hand it out as an item.
  pool.Return(model);
  EXPECT_FALSE(model->GetObject()->IsActive());
  EXPECT_FALSE(pool.Pool.Contains(model));
}

}  // namespace
}  // namespace game
