#include "platform/http/WebRequest.h"

#include <charconv>
#include <chrono>
#include <curl/curl.h>
#include <filesystem>

#include "core/strings/ParseNumber.h"
#include "core/strings/StringFunctions.h"
#include "engine/application/BackgroundWork.h"
#include "engine/base/CallGuarded.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/scene/FrameLoop.h"

namespace Quillory {

namespace {

constexpr size_t kMaxBodySize = 64 << 20;
constexpr long kConnectSeconds = 20;
constexpr long kStalledSeconds = 30;
/// Size of the receive buffer.
constexpr long kBlock = 128 << 10;
/// Received data is read at most this many times per frame. With a full buffer each time, this is 4 MiB for each
/// request.
constexpr int kBlocksPerFrame = 32;
/// Maximum time in seconds that one frame adds towards a timeout. Requests make no progress during a long frame, so a
/// long frame must not make them time out.
constexpr double kMaxCountedFrameTime = 0.1;

/// Sets the URL or the path of a file, and the protocols that the request and its redirects may use.
void SetAddress(CURL* handle, const std::string& url, bool isFile) {
    char* path = isFile ? curl_easy_escape(handle, std::filesystem::absolute(url).c_str(), 0) : nullptr;
    // Unescape the slashes, because error messages contain this path.
    curl_easy_setopt(handle, CURLOPT_URL, path ? ("file://" + ReplaceAll(path, "%2F", "/")).c_str() : url.c_str());
    curl_free(path);

    // Without this, curl would assume HTTP for a URL without a protocol.
    curl_easy_setopt(handle, CURLOPT_DEFAULT_PROTOCOL, "none");
    curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, isFile ? "file" : "http,https");
    curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(handle, CURLOPT_MAXREDIRS, 5L);
    const bool isEncrypted = url.starts_with("https:");
    curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, isEncrypted ? "https" : "http,https");
}

void SetLimits(CURL* handle) {
    curl_easy_setopt(handle, CURLOPT_BUFFERSIZE, kBlock);
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, kConnectSeconds);
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_TIME, kStalledSeconds);
}

/// Returns the state of a request that has failed with this code of curl.
WebRequestState StateAfterFailure(CURL* handle, int result) {
    if (result != CURLE_OPERATION_TIMEDOUT) return WebRequestState::Error;
    // 0 if no connection was established.
    curl_off_t connectTime = 0;
    curl_easy_getinfo(handle, CURLINFO_PRETRANSFER_TIME_T, &connectTime);
    return connectTime == 0 ? WebRequestState::ConnectionTimedOut : WebRequestState::TimedOut;
}

}  // namespace

struct WebRequest::Transfer {
    CURL* handle = curl_easy_init();
    curl_slist* headers = nullptr;
    char error[CURL_ERROR_SIZE] = {};
    BackgroundWork work;
    std::chrono::steady_clock::time_point lastPoll = std::chrono::steady_clock::now();
    double waitedSeconds = 0;

    /// Adds the last frame to the time that counts towards the timeout, and returns the total in seconds. Called once
    /// per frame.
    double AddFrameTime() {
        const auto now = std::chrono::steady_clock::now();
        const std::chrono::duration<double> frame = now - lastPoll;
        lastPoll = now;
        waitedSeconds += std::min(frame.count(), kMaxCountedFrameTime);
        return waitedSeconds;
    }

    ~Transfer() {
        curl_easy_cleanup(handle);
        curl_slist_free_all(headers);
    }
};

/// Runs all requests. Polled once per frame.
class WebClient {
public:
    WebClient() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        mMulti = curl_multi_init();
        FrameLoop::OnPoll(Delegate<void()>::Bind<&WebClient::Poll>(this));
    }
    ~WebClient() {
        while (!mRunning.empty()) Remove(*mRunning.back());
        curl_multi_cleanup(mMulti);
    }
    static WebClient& Get() { return Runtime::State<WebClient>(); }

    void Add(const std::shared_ptr<WebRequest>& request) {
        mRunning.push_back(request);
        curl_multi_add_handle(mMulti, request->mTransfer->handle);
    }

    /// Removes and returns a running request. Returns null if the request isn't running.
    std::shared_ptr<WebRequest> Remove(WebRequest& request) {
        const auto position =
            std::find_if(mRunning.begin(), mRunning.end(), [&](const auto& own) { return own.get() == &request; });
        if (position == mRunning.end()) return nullptr;
        curl_multi_remove_handle(mMulti, request.mTransfer->handle);
        std::shared_ptr<WebRequest> removed = std::move(*position);
        mRunning.erase(position);
        return removed;
    }

private:
    void Poll() {
        for (int block = 0; block < kBlocksPerFrame && !mRunning.empty(); ++block) {
            Perform();
            // Continue as long as more data is waiting.
            int ready = 0;
            curl_multi_poll(mMulti, nullptr, 0, /*timeout_ms=*/0, &ready);
            if (ready == 0) break;
        }

        // Check the timeouts. `AddFrameTime` doesn't count all of a long frame, because requests make no progress in
        // the meantime. Iterate over a copy: `Finish` calls callbacks, which may send and abort requests.
        for (const auto& request : std::vector(mRunning)) {
            const bool hasTimeout = request->timeout > 0;
            if (request->Done() || !hasTimeout) continue;
            if (request->mTransfer->AddFrameTime() < request->timeout) continue;
            Remove(*request);
            request->Finish(CURLE_OPERATION_TIMEDOUT);
        }
    }

    /// Sends and receives what is possible without waiting, and handles the results.
    void Perform() {
        int count = 0;
        curl_multi_perform(mMulti, &count);

        // First collect the requests that have ended, then iterate over copies: callbacks may send and abort requests.
        std::vector<std::pair<std::shared_ptr<WebRequest>, int>> done;
        while (const CURLMsg* message = curl_multi_info_read(mMulti, &count)) {
            for (const auto& request : mRunning) {
                if (message->msg == CURLMSG_DONE && request->mTransfer->handle == message->easy_handle) {
                    done.emplace_back(request, message->data.result);
                }
            }
        }

        for (const auto& request : std::vector(mRunning)) {
            const bool shouldContinue = request->Deliver(WebRequest::Fragments::OnlyFull);
            if (!shouldContinue) request->Abort();
        }

        for (const auto& [request, result] : done) {
            // A callback may have aborted the request in the meantime.
            if (request->Done()) continue;
            Remove(*request);
            request->Finish(result);
        }
    }

    CURLM* mMulti;
    std::vector<std::shared_ptr<WebRequest>> mRunning;
};

const char* Name(WebRequestState state) {
    static const char* const names[] = {"Initial", "Processing",         "Finished", "Error",
                                        "Aborted", "ConnectionTimedOut", "TimedOut"};
    return names[static_cast<int>(state)];
}

bool WebResponse::Succeeded() const {
    return (statusCode >= 200 && statusCode < 300) || statusCode == 304;
}

std::optional<int64_t> WebResponse::ContentLength() const {
    const auto header = headers.find("content-length");
    if (header == headers.end()) return std::nullopt;
    const auto length = ParseInteger<int64_t>(header->second);
    return length && *length >= 0 ? length : std::nullopt;
}

WebRequest::WebRequest(std::string url, Method method) : url(std::move(url)), method(method) {}

WebRequest::~WebRequest() = default;

std::shared_ptr<WebRequest> WebRequest::OfFile(std::string path) {
    auto request = std::make_shared<WebRequest>(std::move(path));
    request->mIsFile = true;
    return request;
}

std::shared_ptr<WebRequest> WebRequest::Send(std::shared_ptr<WebRequest> request) {
    WebRequest& self = *request;
    self.mTransfer = std::make_unique<Transfer>();
    self.mState = WebRequestState::Processing;
    CURL* handle = self.mTransfer->handle;
    if (self.url.starts_with("http:"))
        Debug::LogWarning("Not protected on its way: {0}", self.logsUrl ? self.url : "a request");

    SetAddress(handle, self.url, self.mIsFile);
    SetLimits(handle);
    curl_easy_setopt(handle, CURLOPT_NOBODY, self.method == Method::Head ? 1L : 0L);
    curl_easy_setopt(handle, CURLOPT_ERRORBUFFER, self.mTransfer->error);
    for (const auto& [name, value] : self.headers) {
        self.mTransfer->headers = curl_slist_append(self.mTransfer->headers, (name + ": " + value).c_str());
    }
    curl_easy_setopt(handle, CURLOPT_HTTPHEADER, self.mTransfer->headers);
    self.ListenToTransfer();
    WebClient::Get().Add(request);
    return request;
}

void WebRequest::ListenToTransfer() {
    CURL* handle = mTransfer->handle;
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, this);
    curl_easy_setopt(
        handle, CURLOPT_WRITEFUNCTION, +[](char* bytes, size_t, size_t count, void* own) {
            return static_cast<WebRequest*>(own)->Receive({bytes, count});
        });
    curl_easy_setopt(handle, CURLOPT_HEADERDATA, this);
    curl_easy_setopt(
        handle, CURLOPT_HEADERFUNCTION, +[](char* bytes, size_t, size_t count, void* own) {
            static_cast<WebRequest*>(own)->ReadHeader({bytes, count});
            return count;
        });
}

/// Called by curl for each line of the response's header.
void WebRequest::ReadHeader(std::string_view line) {
    while (line.ends_with('\n') || line.ends_with('\r')) line.remove_suffix(1);
    if (line.starts_with("HTTP/")) {
        // Redirects produce several responses; keep only the last one.
        mResponse.emplace();
        const size_t code = line.find(' '), text = line.find(' ', code + 1);
        if (code != line.npos) std::from_chars(&line[code] + 1, line.data() + line.size(), mResponse->statusCode);
        if (text != line.npos) mResponse->message = line.substr(text + 1);
        return;
    }
    const size_t colon = line.find(':');
    if (colon == line.npos) return;
    if (!mResponse) mResponse.emplace();
    const size_t value = std::min(line.find_first_not_of(' ', colon + 1), line.size());
    mResponse->headers[LowerCase(std::string(line.substr(0, colon)))] = line.substr(value);
}

/// Called by curl when data has arrived.
size_t WebRequest::Receive(std::string_view bytes) {
    if (!mResponse) mResponse.emplace();
    // Ignore the body of a redirect.
    if (mResponse->statusCode >= 300 && mResponse->statusCode < 400) return bytes.size();
    // Pause the download until the game has processed the data received so far.
    if (onFragment && mFragments.size() >= 16 * kFragmentSize) return CURL_WRITEFUNC_PAUSE;
    std::string& target = onFragment ? mFragments : mResponse->body;
    // Any result other than the size of the data makes curl abort the transfer.
    if (target.size() + bytes.size() > kMaxBodySize) return 0;
    target += bytes;
    mReceived += static_cast<int64_t>(bytes.size());
    return bytes.size();
}

bool WebRequest::Deliver(Fragments fragments) {
    const size_t minLength = fragments == Fragments::OnlyFull ? kFragmentSize : 1;
    size_t offset = 0;
    bool shouldContinue = true;
    while (shouldContinue && mState == WebRequestState::Processing && mFragments.size() - offset >= minLength) {
        const size_t length = std::min(kFragmentSize, mFragments.size() - offset);
        // Also abort the request if the callback throws, or if its owner was destroyed.
        shouldContinue = false;
        CallGuarded(typeid(*this), "onFragment", [&] {
            shouldContinue = onFragment.CallOr(false, *mResponse, std::string_view(mFragments).substr(offset, length));
        });
        offset += length;
    }
    if (offset == 0) return true;
    mFragments.erase(0, offset);
    // `Receive` pauses the transfer while too much data is waiting. Now there is room again. The transfer no longer
    // exists if the callback has aborted the request.
    if (mTransfer) curl_easy_pause(mTransfer->handle, CURLPAUSE_CONT);
    return shouldContinue;
}

void WebRequest::Finish(int result) {
    if (result == CURLE_OK) {
        if (!mResponse) mResponse.emplace();
        if (mIsFile) mResponse->statusCode = 200;
        const bool shouldContinue = Deliver(Fragments::All);
        // The callback may have called `Abort`, which has already notified the owner.
        if (mState != WebRequestState::Processing) return;
        mState = shouldContinue ? WebRequestState::Finished : WebRequestState::Aborted;
    } else {
        Deliver(Fragments::All);
        if (mState != WebRequestState::Processing) return;
        mState = StateAfterFailure(mTransfer->handle, result);
        mException = *mTransfer->error ? mTransfer->error : curl_easy_strerror(static_cast<CURLcode>(result));
        // The response was created for incoming data, but no status line has arrived.
        if (mResponse && mResponse->statusCode == 0) mResponse.reset();
    }
    NotifyDone();
}

void WebRequest::NotifyDone() {
    mTransfer.reset();
    CallGuarded(typeid(*this), "onDone", [&] { onDone(*this); });
}

void WebRequest::Abort() {
    if (mState != WebRequestState::Processing) return;
    mState = WebRequestState::Aborted;
    const auto keptAlive = Runtime::Has<WebClient>() ? WebClient::Get().Remove(*this) : nullptr;
    NotifyDone();
}

float WebRequest::Progress() const {
    const std::optional<int64_t> length = mResponse ? mResponse->ContentLength() : std::nullopt;
    if (Succeeded()) return 1;
    return length && *length > 0 ? std::min(1.0f, static_cast<float>(mReceived) / static_cast<float>(*length)) : 0;
}

}  // namespace Quillory
