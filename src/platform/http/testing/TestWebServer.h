#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace Quillory {

/// A web server on loopback for tests: what stands in `files`, with ranges, and with the faults that a test asks for.
class TestWebServer {
public:
    TestWebServer();
    ~TestWebServer();

    /// "http://127.0.0.1:PORT/"
    std::string Url() const;
    void Put(const std::string& path, std::string body);
    /// Answers with these bytes as they are, head and all.
    void PutRaw(const std::string& path, std::string answer);
    /// "GET /path", in order.
    std::vector<std::string> Requests() const;
    /// Splits the program while the server's thread does nothing. A lock that it held then, of the memory's say, would
    /// stay locked in the new process for ever.
    pid_t Fork();

    /// Answers 200 with the whole file to a range.
    std::atomic<bool> ignoreRanges = false;
    /// Closes each connection after so many bytes of a body.
    std::atomic<int> breakAfter = -1;
    /// Takes requests and never answers.
    std::atomic<bool> silent = false;
    /// Called by the server's thread ahead of each answer, with what `Requests` has of it. Set before the first one.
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
    std::atomic<bool> mEnd = false;
    std::thread mThread;
};

}  // namespace Quillory
