#include "net/sockets/SocketLoop.h"

#include <asio/io_context.hpp>

#include "engine/base/Runtime.h"

namespace Quillory {

asio::io_context& SocketLoop::Context() {
    return Runtime::State<asio::io_context>();
}

void SocketLoop::Poll() {
    asio::io_context& context = Context();
    // It stops by itself whenever it runs out of work.
    context.restart();
    context.poll();
}

}  // namespace Quillory
