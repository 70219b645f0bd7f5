/*
 * Asks for the address that friends in the same network can use, on machines that are made up for
 * each case. A child process moves into its own network namespace, builds devices and routes there
 * with shell commands, and sends the answer back through a pipe. The cases then try whether VPNs,
 * containers and bridges mislead the choice. It takes root, so the test is skipped where a first
 * trial fails.
 */
#include "engine/web/LocalNetwork.h"

#include <gtest/gtest.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/wait.h>
#include <unistd.h>

namespace engine {
namespace {

// Of a machine with the network that these commands make: a namespace of its own, in which nothing is sent.
std::optional<std::string> FirstAddressAfter(const std::string& commands) {
  int told[2];
  if (pipe(told) != 0) return {};
  const pid_t machine = fork();
  if (machine == 0) {
    // The mounts have to be private first, or the new /sys could spread to the real machine. It is
    // mounted again because sysfs shows the devices of the network namespace it was mounted in.
    const bool isAlone = unshare(CLONE_NEWNET | CLONE_NEWNS) == 0 &&
                         mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
                         mount("sysfs", "/sys", "sysfs", 0, nullptr) == 0;
    // With "set -e" the first command that fails ends the shell, so a half-built network counts as
    // a failure and not as an answer.
    if (!isAlone || std::system(("set -e; " + commands).c_str()) != 0) _exit(1);
    const std::string address = LocalNetwork::FirstAddress().Str();
    _exit(write(told[1], address.data(), address.size()) < 0);
  }
  // The parent must close its writing end, or the read below would wait forever when the child
  // ends without a word.
  close(told[1]);
  // The longest IPv4 address has 15 characters. No zero is sent, so the length comes from the
  // read.
  char address[16] = "";
  const ssize_t size = read(told[0], address, sizeof address);
  close(told[0]);
  // Starts as a failure, so that the answer counts only if waitpid reports a clean end.
  int end = 1;
  waitpid(machine, &end, 0);
  return end == 0 ? std::optional(std::string(address, size_t(size))) : std::nullopt;
}

TEST(LocalNetworkTest, FriendsAreToldWhereTheyReachThisMachine) {
  // Both ends of the virtual cable have to be up before eth0 counts as connected.
  const std::string cable = "ip link add eth0 type veth peer cable; ip link set cable up; ip link set eth0 up; ";
  const std::string home = cable + "ip address add 192.168.1.20/24 dev eth0; ";
  // The VPN cases add default routes with a lower metric, which Linux prefers to 600. The address
  // of the home network is expected all the same, so following the default route isn't enough.
  const std::string router = "ip route add default via 192.168.1.1 metric 600; ";
  const std::string containers =
      "ip link add docker0 type bridge; ip address add 172.17.0.1/16 dev docker0; ip link set docker0 up; ";
  // A running container keeps the docker0 bridge connected, so its address can't be ruled out for
  // want of a link.
  const std::string one = "ip link add one master docker0 type veth peer its; ip link set its up; ip link set one up; ";
  if (!FirstAddressAfter(cable)) GTEST_SKIP() << "only root may make networks";

  const struct {
    const char* machine;
    std::string commands, address;
  } cases[] = {
      {"at home", home + router, "192.168.1.20"},
      {"whose VPN has a device",
       home + router +
           "ip tuntap add tun0 mode tun; ip address add 10.8.0.2/24 dev tun0; ip link set tun0 up; "
           "ip route add default dev tun0 metric 50",
       "192.168.1.20"},
      {"whose VPN has none",
       home + router + "ip address add 10.3.0.1/32 dev eth0; ip route add default via 192.168.1.1 src 10.3.0.1",
       "192.168.1.20"},
      {"with a lone address, as in a cloud",
       cable + "ip address add 203.0.113.9/32 dev eth0; ip route add 203.0.113.1 dev eth0; "
               "ip route add default via 203.0.113.1",
       "203.0.113.9"},
      {"at a switch, with older containers", containers + one + home, "192.168.1.20"},
      {"with containers, while its router restarts", containers + one + cable, "127.0.0.1"},
      {"at a switch, with a bridge for virtual machines",
       cable + "ip link add br0 type bridge; ip link add port link eth0 type macvlan; "
               "ip link set port master br0; ip link set port up; ip link set br0 up; "
               "ip address add 192.168.1.20/24 dev br0",
       "192.168.1.20"},
  };
  for (const auto& one : cases) EXPECT_EQ(FirstAddressAfter(one.commands), one.address) << one.machine;
}

}  // namespace
}  // namespace engine
