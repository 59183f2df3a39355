#include "platform/probe/PingService.h"

#include <arpa/inet.h>
#include <cstring>
#include <netinet/ip_icmp.h>
#include <random>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

namespace Quillory {

namespace {

struct PingPacket {
    icmphdr head;
    /// Random data that identifies the ping. The reply contains the same data.
    uint32_t mark[2];
};

uint16_t CheckSum(const PingPacket& packet) {
    uint16_t words[sizeof packet / 2];
    std::memcpy(words, &packet, sizeof packet);
    uint32_t sum = 0;
    for (const uint16_t word : words) sum += word;
    while (sum >> 16) sum = (sum & 0xFFFF) + (sum >> 16);
    return static_cast<uint16_t>(~sum);
}

class IcmpPing final : public SentPing {
public:
    explicit IcmpPing(const sockaddr_in& target) {
        constexpr int kFlags = SOCK_NONBLOCK | SOCK_CLOEXEC;
        // Depending on the system's settings, the game may be allowed to open only one of these sockets, or neither.
        mSocket = socket(AF_INET, SOCK_DGRAM | kFlags, IPPROTO_ICMP);
        mIsRaw = mSocket < 0;
        if (mIsRaw) mSocket = socket(AF_INET, SOCK_RAW | kFlags, IPPROTO_ICMP);
        if (mSocket >= 0) Send(target);
    }
    ~IcmpPing() override {
        if (mSocket >= 0) close(mSocket);
    }
    IcmpPing(const IcmpPing&) = delete;

    std::optional<int> Time() override {
        constexpr int kMaxReads = 64;
        for (int i = 0; i < kMaxReads && !mTime && mSocket >= 0; ++i) {
            if (!Receive()) break;
        }
        return mTime;
    }

private:
    void Send(const sockaddr_in& target) {
        // Let the system record when the reply arrives. Otherwise, the result would include the wait for the next
        // frame.
        const int on = 1;
        setsockopt(mSocket, SOL_SOCKET, SO_TIMESTAMP, &on, sizeof on);
        std::random_device random;
        mRequest.head.type = ICMP_ECHO;
        mRequest.mark[0] = random();
        mRequest.mark[1] = random();
        mRequest.head.checksum = CheckSum(mRequest);
        gettimeofday(&mSent, nullptr);
        if (connect(mSocket, reinterpret_cast<const sockaddr*>(&target), sizeof target) != 0) return;
        send(mSocket, &mRequest, sizeof mRequest, 0);
    }

    /// Reads one packet. Returns false if there was none.
    bool Receive() {
        unsigned char bytes[128];
        // Receives the time at which the packet arrived. `MillisecondsUntil` reads it.
        alignas(cmsghdr) char control[CMSG_SPACE(sizeof(timeval))];
        iovec buffer{bytes, sizeof bytes};
        msghdr message{.msg_iov = &buffer, .msg_iovlen = 1, .msg_control = control, .msg_controllen = sizeof control};
        const ssize_t size = recvmsg(mSocket, &message, 0);
        if (size <= 0) return false;

        // On a raw socket, packets start with their IP header. The lowest four bits of its first byte are its length in
        // units of four bytes.
        const size_t ipHeaderSize = mIsRaw ? (bytes[0] & 15) * 4 : 0;
        PingPacket answer;
        if (static_cast<size_t>(size) < ipHeaderSize + sizeof answer) return true;
        std::memcpy(&answer, bytes + ipHeaderSize, sizeof answer);
        // Ignore other packets, such as the replies to other pings.
        if (answer.head.type == ICMP_ECHOREPLY && std::memcmp(answer.mark, mRequest.mark, sizeof answer.mark) == 0) {
            mTime = MillisecondsUntil(message);
        }
        return true;
    }

    /// Returns the milliseconds between sending the ping and the arrival of `message`.
    int MillisecondsUntil(const msghdr& message) const {
        timeval arrival, passed;
        // Use the current time if the system hasn't recorded the arrival.
        gettimeofday(&arrival, nullptr);
        const cmsghdr* note = CMSG_FIRSTHDR(&message);
        if (note && note->cmsg_type == SCM_TIMESTAMP) std::memcpy(&arrival, CMSG_DATA(note), sizeof arrival);
        timersub(&arrival, &mSent, &passed);
        return std::max(0, static_cast<int>(passed.tv_sec * 1000 + passed.tv_usec / 1000));
    }

    int mSocket = -1;
    bool mIsRaw = false;
    PingPacket mRequest{};
    timeval mSent{};
    std::optional<int> mTime;
};

}  // namespace

std::unique_ptr<SentPing> PingService::Start(const std::string& address) {
    sockaddr_in target{.sin_family = AF_INET};
    if (inet_pton(AF_INET, address.c_str(), &target.sin_addr) != 1) return std::make_unique<SentPing>();
    return std::make_unique<IcmpPing>(target);
}

}  // namespace Quillory
