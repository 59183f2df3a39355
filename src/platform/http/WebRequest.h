#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/scene/Routine.h"

namespace Quillory {

enum class WebRequestState { Initial, Processing, Finished, Error, Aborted, ConnectionTimedOut, TimedOut };

/// Returns the state's name for the log.
const char* Name(WebRequestState state);

struct WebResponse {
    int statusCode = 0;
    std::string message;
    /// Response headers; their names are in lower case.
    std::map<std::string, std::string> headers;
    /// The response's body. Empty if it was passed to `WebRequest::onFragment` instead.
    std::string body;

    /// Returns whether the status code is 200 to 299, or 304.
    bool Succeeded() const;
    /// Returns the "Content-Length" header; nullopt if it is missing or invalid.
    std::optional<int64_t> ContentLength() const;
};

/// An HTTP or HTTPS request. A routine waits for it with `co_await UntilDone(request)`. All callbacks run on the main
/// thread.
class WebRequest final : public AsyncOperation {
public:
    enum class Method { Get, Head };
    static constexpr size_t kFragmentSize = 30720;

    explicit WebRequest(std::string url, Method method = Method::Get);
    ~WebRequest() override;
    /// Creates a request that reads a local file. Never pass a path that comes from a server or a script.
    static std::shared_ptr<WebRequest> OfFile(std::string path);

    // The following fields must be set before `Send`.
    std::string url;
    /// Whether the URL may appear in the log.
    bool logsUrl = true;
    Method method;
    std::map<std::string, std::string> headers;
    /// Timeout for the whole request in seconds. If 0, the request may run as long as data arrives. Each frame counts
    /// as at most 0.1 s, even if it takes longer.
    double timeout = 0;
    /// If set, receives the body in fragments of up to `kFragmentSize` bytes, and `WebResponse::body` stays empty. The
    /// response already contains the status and headers. Return false to abort the request.
    Delegate<bool(const WebResponse&, std::string_view)> onFragment;
    Delegate<void(WebRequest&)> onDone;

    /// Starts the request and returns it. The request is kept alive until it is done.
    static std::shared_ptr<WebRequest> Send(std::shared_ptr<WebRequest> request);
    void Abort();

    bool Done() override { return mState > WebRequestState::Processing; }
    WebRequestState State() const { return mState; }
    /// Returns the server's response; null if nothing was received.
    const WebResponse* Response() const { return mResponse ? &*mResponse : nullptr; }
    /// Returns whether the request has finished, and the server reported success.
    bool Succeeded() const { return mState == WebRequestState::Finished && mResponse && mResponse->Succeeded(); }
    /// Returns a description of the error, for the log.
    const std::string& Exception() const { return mException; }
    /// Returns the download progress from 0 to 1; 0 while the total size is unknown.
    float Progress() const;
    int64_t DownloadedBytes() const { return mReceived; }

private:
    friend class WebClient;

    struct Transfer;

    /// Makes curl call `Receive` and `ReadHeader`.
    void ListenToTransfer();
    size_t Receive(std::string_view bytes);
    void ReadHeader(std::string_view line);
    /// Which part of the received data `Deliver` passes on. `OnlyFull` leaves the rest until it fills a fragment.
    enum class Fragments { OnlyFull, All };
    /// Passes received data to `onFragment`. Returns false if the callback aborts the request.
    bool Deliver(Fragments fragments);
    /// Called when the transfer has ended, with curl's result code.
    void Finish(int result);
    void NotifyDone();

    bool mIsFile = false;
    WebRequestState mState = WebRequestState::Initial;
    std::optional<WebResponse> mResponse;
    std::string mException;
    /// Received data for `onFragment`.
    std::string mFragments;
    int64_t mReceived = 0;
    std::unique_ptr<Transfer> mTransfer;
};

}  // namespace Quillory
