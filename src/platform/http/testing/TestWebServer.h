#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace Quillory {

/// A web server on loopback for tests. Serves the files added with `Put`, supports range requests, and can simulate
/// faults.
class TestWebServer {
public:
    TestWebServer();
    ~TestWebServer();

    /// Returns "http://127.0.0.1:PORT/".
    std::string Url() const;
    void Put(const std::string& path, std::string body);
    /// Sets the complete response for a path, including status line and headers.
    void PutRaw(const std::string& path, std::string response);
    /// Returns all requests so far, in order, for example "GET /path".
    std::vector<std::string> Requests() const;
    /// Forks the process while the server's thread is idle. Otherwise, a lock held by the thread, such as the
    /// allocator's, would stay locked forever in the child process.
    pid_t Fork();

    /// Responds to range requests with the whole file and status 200.
    std::atomic<bool> ignoreRanges = false;
    /// Closes each connection after sending this many bytes of the body. -1 for no limit.
    std::atomic<int> closeAfter = -1;
    /// Accepts requests, but never responds.
    std::atomic<bool> silent = false;
    /// Called on the server's thread before each response, with a request such as "GET /path". Must be set before the
    /// first request.
    std::function<void(const std::string&)> onRequest;

private:
    void Run();
    void Serve(int connection);

    int mSocket = -1;
    int mPort = 0;
    mutable std::mutex mLock;
    std::mutex mServing;
    std::map<std::string, std::string> mFiles;
    std::map<std::string, std::string> mRaw;
    std::vector<std::string> mRequests;
    std::atomic<bool> mStopping = false;
    std::thread mThread;
};

}  // namespace Quillory
