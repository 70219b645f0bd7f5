#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <optional>
#include <span>
#include <string>
#include <vector>

// What games and the relay between them say to each other, in datagrams. A ping has four bytes and its answer
// one, each of these more.
//
// A game says Hello, and proves with a LogIn that it hears at its address and has the key of its account. From then on
// it says once a second where it is and wants to be (Here), and hears who else is there when that has changed: a state
// is sent until it has arrived, and only speech may be missed.
namespace services::voice {

inline constexpr size_t kLargestDatagram = 1'200, kPing = 4;
inline constexpr size_t kLongestName = 40, kMostChannels = 4, kMostMembers = 24;  // accounts, channels
inline constexpr int kRate = 48'000, kFrame = kRate / 50;                         // samples: 20 ms of speech

using Proof = std::array<uint8_t, 16>;

// A right is a key for one account or channel, made from the account's own key. It never travels: it signs what the
// relay has just made up, so that nothing that was overheard serves anybody again.
std::string RightTo(std::string_view key, std::string_view subject);
Proof Sign(std::string_view key, std::span<const uint8_t> what);

// The frames of a voice, 20 ms each. They are numbered by the speaker's clock, through silence, too.
struct Speech {
  uint32_t frame = 0;
  uint8_t level = 0;  // how loud, up to 255
  uint8_t size = 0;   // 0: silence begins
  std::array<uint8_t, 200> data{};

  std::span<const uint8_t> Data() const { return {data.data(), size}; }
  void Pass(auto& wire) {
    wire(frame, level, size);
    wire.Part(data, size);
  }
};

// ---- From a game

struct Hello {
  static constexpr uint8_t kKind = 1;
  Proof room{};  // an answer is never larger than what asked for it
  void Pass(auto& wire) { wire(room); }
};

struct LogIn {
  static constexpr uint8_t kKind = 2;
  Proof challenge{}, proof{};
  std::string account;
  void Pass(auto& wire) { wire(challenge, proof, account); }
};

struct Here {
  static constexpr uint8_t kKind = 3;
  struct Channel {
    std::string name;
    Proof proof{};
    uint32_t version = 0;  // of its members, as last heard
    void Pass(auto& wire) { wire(name, proof, version); }
  };
  uint64_t session = 0;
  uint32_t number = 0;  // a greater one each time
  std::vector<Channel> channels;
  void Pass(auto& wire) { wire(session, number, channels); }
};

struct Say {
  static constexpr uint8_t kKind = 4;
  uint64_t session = 0;
  uint8_t channel = 0;  // its place in `Here`
  Speech speech;
  void Pass(auto& wire) { wire(session, channel, speech); }
};

struct Bye {
  static constexpr uint8_t kKind = 5;
  uint64_t session = 0;
  uint32_t number = 0;
  void Pass(auto& wire) { wire(session, number); }
};

// ---- From the relay

struct Challenge {
  static constexpr uint8_t kKind = 11;
  Proof challenge{};
  void Pass(auto& wire) { wire(challenge); }
};

struct Welcome {
  static constexpr uint8_t kKind = 12;
  Proof challenge{};  // the one that was answered
  uint64_t session = 0;
  void Pass(auto& wire) { wire(challenge, session); }
};

enum class Obstacle : uint8_t { WrongKey, NotSignedIn };

struct Refusal {
  static constexpr uint8_t kKind = 13;
  Proof challenge{};
  uint8_t obstacle = 0;
  void Pass(auto& wire) { wire(challenge, obstacle); }
};

struct Heard {  // a `Here`
  static constexpr uint8_t kKind = 14;
  uint64_t session = 0;
  uint32_t number = 0;
  void Pass(auto& wire) { wire(session, number); }
};

struct Member {
  uint32_t speaker = 0;  // another number for each of his devices
  std::string account;
  void Pass(auto& wire) { wire(speaker, account); }
};

struct Members {
  static constexpr uint8_t kKind = 15;
  uint64_t session = 0;
  std::string channel;
  uint32_t version = 0;  // 0: he may not be in it
  std::vector<Member> members;
  void Pass(auto& wire) { wire(session, channel, version, members); }
};

struct Voice {
  static constexpr uint8_t kKind = 16;
  uint64_t session = 0;  // the listener's
  uint32_t speaker = 0;
  Speech speech;
  void Pass(auto& wire) { wire(session, speaker, speech); }
};

// ---- To bytes and back

// What doesn't fit is left out, and nobody takes the rest for a message.
class Datagram {
 public:
  template <class Message>
  explicit Datagram(const Message& message) {
    (*this)(uint8_t(Message::kKind));
    const_cast<Message&>(message).Pass(*this);
  }
  std::span<const uint8_t> Bytes() const { return {m_Bytes.data(), m_Size}; }

  void operator()(const auto&... values) { (Put(values), ...); }
  void Part(const auto& bytes, size_t size) { Put(bytes.data(), size); }

 private:
  template <class T>
  void Put(const T& value) {
    if constexpr (std::is_integral_v<T>) {
      std::array<uint8_t, sizeof(T)> bytes;
      for (size_t i = 0; i < sizeof(T); ++i) bytes[i] = uint8_t(value >> 8 * i);
      Put(bytes.data(), bytes.size());
    } else if constexpr (std::is_same_v<T, Proof>) {
      Put(value.data(), value.size());
    } else if constexpr (requires { value.size(); }) {
      Put(uint8_t(value.size()));
      if constexpr (std::is_same_v<T, std::string>)
        Put(value.data(), value.size());
      else
        for (const auto& item : value) Put(item);
    } else {
      const_cast<T&>(value).Pass(*this);
    }
  }
  void Put(const void* bytes, size_t size) {
    size = std::min(size, m_Bytes.size() - m_Size);
    std::memcpy(m_Bytes.data() + m_Size, bytes, size);
    m_Size += size;
  }

  std::array<uint8_t, kLargestDatagram> m_Bytes;
  size_t m_Size = 0;
};

// None unless the datagram holds just this message, with no more than its limits allow.
class DatagramReader {
 public:
  template <class Message>
  static std::optional<Message> Read(std::span<const uint8_t> datagram) {
    if (datagram.empty() || datagram[0] != Message::kKind) return {};
    DatagramReader reader(datagram.subspan(1));
    Message message;
    message.Pass(reader);
    return reader.m_IsGood && reader.m_Rest.empty() ? std::optional(std::move(message)) : std::nullopt;
  }

  void operator()(auto&... values) { (Take(values), ...); }
  void Part(auto& bytes, size_t size) {
    if (size > bytes.size()) m_IsGood = false;
    if (m_IsGood) Take(bytes.data(), size);
  }

 private:
  explicit DatagramReader(std::span<const uint8_t> bytes) : m_Rest(bytes) {}

  template <class T>
  void Take(T& value) {
    if constexpr (std::is_integral_v<T>) {
      uint8_t bytes[sizeof(T)]{};
      Take(bytes, sizeof(T));
      value = 0;
      for (size_t i = 0; i < sizeof(T); ++i) value = T(value | T(bytes[i]) << 8 * i);
    } else if constexpr (std::is_same_v<T, Proof>) {
      Take(value.data(), value.size());
    } else if constexpr (requires { value.size(); }) {
      constexpr bool isName = std::is_same_v<T, std::string>;
      uint8_t size = 0;
      Take(size);
      if (size > (isName ? kLongestName : kMostMembers)) m_IsGood = false;
      if (!m_IsGood) return;
      value.resize(size);
      if constexpr (isName)
        Take(value.data(), size);
      else
        for (auto& item : value) Take(item);
    } else {
      value.Pass(*this);
    }
  }
  void Take(void* to, size_t size) {
    if (size > m_Rest.size()) m_IsGood = false;
    if (!m_IsGood) return;
    std::memcpy(to, m_Rest.data(), size);
    m_Rest = m_Rest.subspan(size);
  }

  std::span<const uint8_t> m_Rest;
  bool m_IsGood = true;
};

}  // namespace services::voice
