/*
 * Runs a small HTTP server on its own thread, which takes one connection at a time, reads the
 * request head, logs it and answers from the maps filled by `Put` and `PutRaw`. `mLock` guards
 * these maps and the log, while `mServing` is held for a whole connection, so that `Fork` waits
 * until it is finished. Waiting for input happens in short polls, so the thread soon notices when
 * the destructor sets `mStopping`.
 */
#include "platform/http/testing/TestWebServer.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/base/Format.h"

namespace Quillory {

namespace {

constexpr int kPollMilliseconds = 20;

void SendAll(int connection, std::string_view bytes) {
    while (!bytes.empty()) {
        // May send only a part, so the loop goes on with the rest. Without the flag, a client that
        // hangs up early would raise SIGPIPE and end the process.
        const ssize_t sent = ::send(connection, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (sent <= 0) return;
        bytes.remove_prefix(sent);
    }
}

bool Readable(int socket) {
    pollfd waiting{socket, POLLIN, 0};
    return ::poll(&waiting, 1, kPollMilliseconds) > 0;
}

}  // namespace

TestWebServer::TestWebServer() {
    mSocket = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    ::bind(mSocket, reinterpret_cast<sockaddr*>(&address), sizeof address);
    ::listen(mSocket, 16);
    // The port was left at 0, so the system chose a free one, which is read back here.
    socklen_t length = sizeof address;
    ::getsockname(mSocket, reinterpret_cast<sockaddr*>(&address), &length);
    mPort = ntohs(address.sin_port);
    mThread = std::thread([this] { Run(); });
}

TestWebServer::~TestWebServer() {
    mStopping = true;
    // The thread polls the socket, so it must end before the socket is closed.
    mThread.join();
    ::close(mSocket);
}

std::string TestWebServer::Url() const {
    return Format("http://127.0.0.1:{0}/", mPort);
}

void TestWebServer::Put(const std::string& path, std::string body) {
    std::lock_guard guard(mLock);
    mFiles["/" + path] = std::move(body);
}

void TestWebServer::PutRaw(const std::string& path, std::string response) {
    std::lock_guard guard(mLock);
    mRaw["/" + path] = std::move(response);
}

std::vector<std::string> TestWebServer::Requests() const {
    std::lock_guard guard(mLock);
    return mRequests;
}

pid_t TestWebServer::Fork() {
    std::lock_guard guard(mServing);
    return ::fork();
}

void TestWebServer::Run() {
    while (!mStopping) {
        if (!Readable(mSocket)) continue;
        // Locked only once a client is waiting, so idle polling doesn't hold up `Fork`.
        std::lock_guard guard(mServing);
        const int connection = ::accept(mSocket, nullptr, nullptr);
        Serve(connection);
        ::close(connection);
    }
}

void TestWebServer::Serve(int connection) {
    std::string head;
    char block[4096];
    while (!mStopping && head.find("\r\n\r\n") == head.npos) {
        if (!Readable(connection)) continue;
        const ssize_t count = ::recv(connection, block, sizeof block, 0);
        if (count <= 0) return;
        head.append(block, count);
    }
    while (silent && !mStopping) ::usleep(kPollMilliseconds * 1000);

    const size_t space = head.find(' ');
    const std::string method = head.substr(0, space);
    // In "GET /a HTTP/1.1" the spaces are at 3 and 6, so this takes 6 - 3 - 1 = 2 characters:
    // "/a".
    const std::string path = head.substr(space + 1, head.find(' ', space + 1) - space - 1);
    std::string body, raw;
    bool found = false;
    {
        std::lock_guard guard(mLock);
        mRequests.push_back(method + " " + path);
        if (const auto answer = mRaw.find(path); answer != mRaw.end()) raw = answer->second;
        if (const auto file = mFiles.find(path); file != mFiles.end()) {
            body = file->second;
            found = true;
        }
    }
    // `mLock` is free again, so the callback may call `Put`, but this response is already chosen.
    // Calling `Fork` here would deadlock on `mServing`.
    if (onRequest) onRequest(method + " " + path);
    if (!raw.empty()) return SendAll(connection, raw);
    if (!found) {
        return SendAll(connection, "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\nConnection: close\r\n\r\nnone");
    }

    const size_t range = head.find("Range: bytes=");
    size_t from = 0;
    // Parsing stops at the "-": "bytes=5-" gives 5, and a body of 10 bytes is then announced as
    // "5-9/10" with length 5.
    if (range != head.npos && !ignoreRanges) from = std::stoul(head.substr(range + 13));
    std::string response = range == head.npos || ignoreRanges
                               ? "HTTP/1.1 200 OK\r\n"
                               : Format("HTTP/1.1 206 Partial Content\r\nContent-Range: bytes {0}-{1}/{2}\r\n", from,
                                        body.size() - 1, body.size());
    response += Format("Content-Length: {0}\r\nConnection: close\r\n\r\n", body.size() - from);
    SendAll(connection, response);
    // A `closeAfter` of -1 converts to the largest size, which keeps everything. A smaller limit
    // cuts the body below the announced length.
    if (method != "HEAD") SendAll(connection, std::string_view(body).substr(from).substr(0, closeAfter));
}

}  // namespace Quillory
