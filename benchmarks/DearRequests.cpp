#include "DearRequests.h"

#include <chrono>
#include <cstring>

#include "backend/protocol/TypeIdProvider.h"
#include "engine/base/MessagePack.h"

namespace game::tessel {
namespace {

using Octets = std::vector<uint8_t>;
using Forms = std::vector<Octets>;

constexpr int kDeepest = 3;  // lists in lists, and records in them
constexpr size_t kEntryHead = 6;
constexpr size_t kLarge = 1'000;
constexpr size_t kMargin = 200;  // for what stands around a long value

Octets operator+(Octets first, const Octets& second) {
  first.insert(first.end(), second.begin(), second.end());
  return first;
}

// Marks of MessagePack.
const Octets kNil{0xC0}, kTrue{0xC3}, kNoText{0xA0}, kNoBytes{0xC4, 0}, kNoList{0x90}, kNoMap{0x80}, kOne{1},
    kTime{0xD6, 0xFF, 0, 0, 0, 1};

Octets Head(uint8_t mark32, size_t size) {
  return {mark32, uint8_t(size >> 24), uint8_t(size >> 16), uint8_t(size >> 8), uint8_t(size)};
}
Octets ListHead(size_t size) { return size < 16 ? Octets{uint8_t(0x90 | size)} : Head(0xDD, size); }

Octets Times(size_t count, const Octets& part) {
  Octets all;
  all.reserve(count * part.size());
  while (count-- > 0) all.insert(all.end(), part.begin(), part.end());
  return all;
}

Octets Shortest(const Type& type) {
  switch (type.kind) {
    case TypeKind::Bool:
      return kTrue;
    case TypeKind::Time:
      return kTime;
    case TypeKind::Text:
      return kNoText;
    case TypeKind::Value:
      return kNoMap;
    case TypeKind::List:
      return type.isBytes ? kNoBytes : kNoList;
    case TypeKind::Set:
      return kNoList;
    case TypeKind::Map:
      return kNoMap;
    case TypeKind::Optional:
      return Shortest(type.element());
    case TypeKind::Record:
      return kNoList;
    default:
      return kOne;
  }
}

// One member as it is given, and the others as short as they can be; those behind it are left out.
Octets Record(const ClassInfo& info, const Member* chosen, const Octets& value) {
  size_t last = chosen ? size_t(chosen->key) + 1 : info.byKey.size();
  Octets record = ListHead(last);
  for (size_t key = 0; key < last; ++key) {
    const Member* member = info.byKey[key];
    record = record + (!member ? kNil : member == chosen ? value : Shortest(*member->type));
  }
  return record;
}

// What a long list may consist of.
Forms Parts(const Type& type, int depth) {
  Forms forms{Shortest(type)};
  auto add = [&](const Octets& head, const Forms& parts) {
    for (const Octets& part : parts) forms.push_back(head + part);
  };
  if (type.kind == TypeKind::Optional) return Parts(type.element(), depth);
  if (type.kind == TypeKind::Value) forms = {kNoMap, kNoList, kNoText, {0x91, 0x90}, {0x81, 0xA0, 0x80}};
  if (depth == kDeepest) return forms;
  if (type.kind == TypeKind::Set || (type.kind == TypeKind::List && !type.isBytes))
    add(ListHead(1), Parts(type.element(), depth + 1));
  if (type.kind == TypeKind::Map) add(Octets{0x81} + Shortest(type.key()), Parts(type.element(), depth + 1));
  if (type.kind == TypeKind::Record) {
    forms.push_back(Record(type.record(), nullptr, {}));
    for (const Member* member : type.record().byKey)
      if (member && member->type->kind > TypeKind::Text)
        for (const Octets& part : Parts(*member->type, depth + 1)) forms.push_back(Record(type.record(), member, part));
  }
  return forms;
}

// Values as long as they may be.
struct Extent {
  size_t bytes, entries;
};
Forms Long(const Type& type, Extent most, int depth) {
  Forms forms;
  auto fill = [&](uint8_t mark32, const Octets& part) {
    size_t last = 0;
    for (size_t inside = 0; inside <= kDeepest; ++inside) {  // entries that a part may have itself, and which count too
      size_t count = std::min(most.bytes / part.size(), most.entries / (1 + inside));
      if (std::exchange(last, count) != count) forms.push_back(Head(mark32, count) + Times(count, part));
    }
  };
  auto fillWithKeys = [&](uint8_t mark32, const Octets& value) {  // all different
    size_t count = std::min(most.bytes / (4 + value.size()), most.entries);
    Octets all = Head(mark32, count);
    for (size_t i = 0; i < count; ++i) {
      for (size_t byte : {size_t(0xA3), ' ' + (i >> 12), ' ' + (i >> 6 & 63), ' ' + (i & 63)})
        all.push_back(uint8_t(byte));
      all.insert(all.end(), value.begin(), value.end());
    }
    forms.push_back(std::move(all));
  };
  switch (type.kind) {
    case TypeKind::Text:
      for (uint8_t letter : {'x', '\xFF'}) forms.push_back(Head(0xDB, most.bytes) + Octets(most.bytes, letter));
      break;
    case TypeKind::Value:
      for (const Octets& part : Parts(type, depth)) fill(0xDD, part);
      fillWithKeys(0xDF, kNoMap);
      break;
    case TypeKind::Optional:
      return Long(type.element(), most, depth);
    case TypeKind::Set:
      fillWithKeys(0xDD, {});
      break;
    case TypeKind::Map:
      for (const Octets& part : Parts(type.element(), depth)) {
        fillWithKeys(0xDF, part);
        fill(0xDF, Shortest(type.key()) + part);
      }
      if (depth < kDeepest)
        for (const Octets& value : Long(type.element(), most, depth + 1))
          forms.push_back(Octets{0x81} + Shortest(type.key()) + value);
      break;
    case TypeKind::List:
      if (type.isBytes)
        forms.push_back(Head(0xC6, most.bytes) + Octets(most.bytes));
      else
        for (const Octets& part : Parts(type.element(), depth)) fill(0xDD, part);
      break;
    case TypeKind::Record:
      if (depth < kDeepest)
        for (const Member* member : type.record().byKey)
          if (member)
            for (const Octets& value : Long(*member->type, most, depth + 1))
              forms.push_back(Record(type.record(), member, value));
      break;
    default:
      break;
  }
  return forms;
}

Octets Entry(const ClassInfo& type, const Octets& body) {
  uint16_t id = TypeIdProvider::GetId(type);
  auto size = uint32_t(body.size());
  Octets head(kEntryHead);
  std::memcpy(head.data(), &id, sizeof id);
  std::memcpy(head.data() + sizeof id, &size, sizeof size);
  return head + body;
}

double Measure(const std::function<void()>& work) {
  auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

}  // namespace

DearRequests FindDearRequests(size_t frame, size_t mostEntries, const std::function<bool(const ClassInfo&)>& isAnswered,
                              const std::function<size_t(const AnyMessage&)>& answer) {
  DearRequests found;
  for (const ClassInfo* type : Classes::All()) {
    if (!type->IsA(ClassOf<Message>()) || !isAnswered(*type)) continue;
    DearRequest large, small, answered;
    auto weigh = [&](const Octets& body) {
      DearRequest request{type, Entry(*type, body)};
      if (request.entry.size() > frame) return;
      request.times = frame / request.entry.size();
      auto measure = [&] {
        return double(request.times) * Measure([&] {
                 try {
                   request.answered = answer(AnyMessage(*type, body, mostEntries));
                 } catch (const FormatFault&) { request.answered = 0; }  // to find that out costs, too
               });
      };
      request.seconds = measure();
      DearRequest& dearest = request.entry.size() > kLarge ? large : small;
      for (int again = 0; again < 3 && request.seconds > dearest.seconds; ++again)  // something else may have run
        request.seconds = std::min(request.seconds, measure());
      request.answered *= request.times;
      if (request.answered > answered.answered) answered = request;
      if (request.seconds > dearest.seconds) dearest = std::move(request);
    };
    weigh(Record(*type, nullptr, {}));
    for (const Member* member : type->byKey) {
      if (!member) continue;
      for (const Octets& value : Parts(*member->type, 1)) weigh(Record(*type, member, value));
      for (const Octets& value : Long(*member->type, {frame - kMargin, mostEntries - 1}, 0))
        weigh(Record(*type, member, value));
    }
    found.large.push_back(std::move(large));
    found.small.push_back(std::move(small));
    found.answered.push_back(std::move(answered));
  }
  std::ranges::sort(found.large, std::greater(), &DearRequest::seconds);
  std::ranges::sort(found.small, std::greater(), &DearRequest::seconds);
  std::ranges::sort(found.answered, std::greater(), &DearRequest::answered);
  return found;
}

}  // namespace game::tessel
