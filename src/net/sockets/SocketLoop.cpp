#include "net/sockets/SocketLoop.h"

#include <asio/io_context.hpp>

#include "engine/base/Runtime.h"

namespace Quillory {

asio::io_context& SocketLoop::Context() {
    return Runtime::State<asio::io_context>();
}

void SocketLoop::Poll() {
    asio::io_context& context = Context();
    // The context stops whenever it runs out of work, and then has to be restarted.
    context.restart();
    context.poll();
}

}  // namespace Quillory
