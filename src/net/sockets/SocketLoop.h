#pragma once

namespace asio {
class io_context;
}

namespace Quillory {

/// Event loop of all sockets. Runs on the main thread, when the network is updated.
struct SocketLoop {
    static asio::io_context& Context();
    /// Runs the callbacks that are ready. Never blocks.
    static void Poll();
};

}  // namespace Quillory
