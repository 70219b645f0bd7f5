#pragma once

#include "backend/protocol/Message.h"
#include "engine/base/Event.h"

namespace game::tessel {

// A function for replies of one class, held by code that is compiled once for all. Only such replies may reach it.
class AnyReplyCallback {
 public:
  AnyReplyCallback() = default;

  void operator()(const Response& reply) const;  // does nothing when the owner is gone

 protected:
  struct Function {
    virtual ~Function() = default;
    virtual void Run(const Response& reply) = 0;
  };

  explicit AnyReplyCallback(Function* function);
  AnyReplyCallback(const Tracked* owner, Function* function);

 private:
  Callback<Response> m_Callback;
};

// Written like a Callback<TReply>, and takes one too, but compiles in a third of its time.
template <class TReply>
class ReplyCallback : public AnyReplyCallback {
 public:
  ReplyCallback() = default;
  ReplyCallback(std::nullptr_t) {}
  template <class Target>
  requires(std::is_invocable_v<Target&, const TReply&> && !std::is_base_of_v<AnyReplyCallback, Target>)
      ReplyCallback(Target target)
      : AnyReplyCallback(new Free<Target>(std::move(target))) {}
  template <class Target>
  requires std::is_invocable_v<Target&, const TReply&> ReplyCallback(const Tracked* owner, Target target)
      : AnyReplyCallback(owner, new Free<Target>(std::move(target))) {}
  template <class Owner, class Signature, class Class>
  ReplyCallback(Owner* owner, Signature Class::*method)
      : AnyReplyCallback(owner, new Method<Owner, Signature Class::*>(owner, method)) {}

 private:
  template <class Target>
  struct Free final : Function {
    explicit Free(Target target) : target(std::move(target)) {}
    void Run(const Response& reply) override { target(static_cast<const TReply&>(reply)); }
    Target target;
  };

  template <class Owner, class Pointer>
  struct Method final : Function {
    Method(Owner* owner, Pointer method) : owner(owner), method(method) {}
    void Run(const Response& reply) override { (owner->*method)(static_cast<const TReply&>(reply)); }
    Owner* owner;
    Pointer method;
  };
};

// The classes of a request and of its reply.
struct QueryClasses {
  const ClassInfo& request;
  const ClassInfo& reply;

  template <class TRequest>
  static QueryClasses Of() {
    return {ClassOf<TRequest>(), ClassOf<typename TRequest::Reply>()};
  }
};

}  // namespace game::tessel
