#pragma once

namespace asio {
class io_context;
}

namespace Quillory {

/// Where the work of all sockets completes: on the main thread, when the network is pumped.
struct SocketLoop {
    static asio::io_context& Context();
    /// Runs the work that is ready; never waits.
    static void Poll();
};

}  // namespace Quillory
