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

/// The state's name as logs show it.
const char* Name(WebRequestState state);

struct WebResponse {
    int statusCode = 0;
    std::string message;
    /// The headers of the answer, by their names in lower case.
    std::map<std::string, std::string> headers;
    /// The body of the answer; empty when it was streamed.
    std::string body;

    /// Whether the status code is 200 to 299, or 304.
    bool Succeeded() const;
    /// The size that the server announced; none when it did not, or not as a number.
    std::optional<int64_t> ContentLength() const;
};

/// One question to a web server, by http or https only. `co_await UntilDone(request)` waits for its end; all
/// callbacks come on the main thread.
class WebRequest final : public RoutineStep {
public:
    enum class Method { Get, Head };
    static constexpr size_t kFragmentSize = 30720;

    explicit WebRequest(std::string url, Method method = Method::Get);
    ~WebRequest() override;
    /// Reads a local file in the same way. Never for a path that a server or a script gave.
    static std::shared_ptr<WebRequest> OfFile(std::string path);

    // Set before `Send`.
    std::string url;
    /// Whether the log may show the address.
    bool logsUrl = true;
    Method method;
    std::map<std::string, std::string> headers;
    /// Seconds for the whole request, without those of overlong frames; 0 lets it run as long as data arrives.
    double timeout = 0;
    /// Gets the body in pieces of at most `kFragmentSize` bytes, in place of `WebResponse::body`. The response's status
    /// and headers are there by then. False ends the request as `Aborted`.
    Delegate<bool(const WebResponse&, std::string_view)> onFragment;
    Delegate<void(WebRequest&)> onDone;

    /// Starts the request. A shared pointer must hold it from here on.
    static std::shared_ptr<WebRequest> Send(std::shared_ptr<WebRequest> request);
    void Abort();

    bool Done() override { return mState > WebRequestState::Processing; }
    WebRequestState State() const { return mState; }
    /// The answer of the server; none when nothing came back.
    const WebResponse* Response() const { return mResponse ? &*mResponse : nullptr; }
    /// Whether the request has finished, and the server said yes.
    bool Succeeded() const { return mState == WebRequestState::Finished && mResponse && mResponse->Succeeded(); }
    /// What went wrong, for logs.
    const std::string& Exception() const { return mException; }
    /// How much of the body has come, 0 to 1; 0 while its size is not known.
    float Progress() const;
    int64_t DownloadedBytes() const { return mReceived; }

private:
    friend class WebClient;

    struct Transfer;

    size_t Receive(std::string_view bytes);
    void ReadHeader(std::string_view line);
    bool Deliver(size_t keep);
    void Finish(int result);
    void TellEnd();

    bool mIsFile = false;
    WebRequestState mState = WebRequestState::Initial;
    std::optional<WebResponse> mResponse;
    std::string mException;
    std::string mFragments;
    int64_t mReceived = 0;
    std::unique_ptr<Transfer> mTransfer;
};

}  // namespace Quillory
