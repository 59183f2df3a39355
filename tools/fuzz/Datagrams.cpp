#include <arpa/inet.h>
#include <sys/socket.h>

#include "Fuzz.h"
#include "net/sockets/UdpSocket.h"

using namespace Quillory;

namespace {

/// The server's socket, on the loopback interface.
struct Service {
    Service() : handle(socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0)) {
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        if (bind(handle, reinterpret_cast<sockaddr*>(&address), size) != 0) std::abort();
        getsockname(handle, reinterpret_cast<sockaddr*>(&address), &size);
    }
    int handle;
    sockaddr_in address{};
};

}  // namespace

/// Splits the input into KCP datagrams, and sends them to a client. In the input, each datagram is preceded by its
/// length, in two bytes. The conversation ID is 1.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const Service service;
    FuzzRun run;
    UdpSocket socket([](NetClientEvent, std::span<const uint8_t>, std::string_view) {});
    socket.Connect("127.0.0.1", ntohs(service.address.sin_port));
    socket.Update(0);
    char probe[4];
    sockaddr_in client{};
    socklen_t length = sizeof client;
    while (recvfrom(service.handle, probe, 4, 0, reinterpret_cast<sockaddr*>(&client), &length) < 0) {
    }
    const auto send = [&](const void* bytes, size_t count) {
        sendto(service.handle, bytes, count, 0, reinterpret_cast<sockaddr*>(&client), sizeof client);
    };
    send("\1\0\0", 4);
    socket.Update(0);
    // Send some packets from the client, so that the datagrams can acknowledge them.
    for (int i = 0; i < 5; ++i) socket.Send(std::vector<uint8_t>(300 * i + 1));
    while (size >= 2) {
        const size_t count = std::min<size_t>(data[0] | data[1] << 8, size - 2);
        send(data + 2, count);
        data += count + 2;
        size -= count + 2;
        run.clock.Advance(0.01);
        socket.Update(50000);
        char answer[2000];
        while (recv(service.handle, answer, sizeof answer, 0) >= 0) {
        }
    }
    socket.Close();
    return 0;
}
