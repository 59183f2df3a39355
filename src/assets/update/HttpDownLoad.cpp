#include "assets/update/HttpDownLoad.h"

#include <filesystem>

#include "engine/base/Debug.h"
#include "engine/files/Files.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

constexpr double kSpeedSampleSeconds = 0.3;
constexpr double kFileSizeTimeout = 20;

/// Returns an error message for a failed request. A request that has finished is only passed if the server sent an
/// error status.
std::string DescribeFailure(const WebRequest& request) {
    const std::string details = request.Exception().empty() ? "No Exception" : request.Exception();
    switch (request.State()) {
        case WebRequestState::Finished:
            return Format(
                "Request finished Successfully, but the server sent an error. Status Code: {0}-{1} Message: {2}",
                request.Response()->statusCode, request.Response()->message, request.Response()->body);
        case WebRequestState::Aborted: return "Request Finished with Aborted! " + details;
        case WebRequestState::ConnectionTimedOut: return "Connection Timed Out!";
        case WebRequestState::TimedOut: return "Processing the request Timed Out!";
        default: return "Request Finished with Error! " + details;
    }
}

}  // namespace

float ByteToMb(int64_t bytes) {
    const float mb = static_cast<float>(static_cast<double>(bytes) / 1048576);
    if (mb >= 1) return std::floor(mb);
    return mb < 0.011f ? 0.01f : std::floor(mb * 100) / 100;
}

int64_t FileSize(const std::string& path) {
    std::error_code failure;
    const auto size = std::filesystem::file_size(path, failure);
    return failure ? 0 : static_cast<int64_t>(size);
}

HttpDownLoad::~HttpDownLoad() {
    if (!mRequest) return;
    mRequest->onDone = nullptr;
    mRequest->onFragment = nullptr;
    mRequest->Abort();
}

void HttpDownLoad::GetDownLoadSize(const std::string& url, const Delegate<void(WebRequest&)>& done) {
    error.clear();
    mRequest = std::make_shared<WebRequest>(url, WebRequest::Method::Head);
    mRequest->timeout = kFileSizeTimeout;
    // The destructor removes this callback, so `this` is valid whenever it is called.
    mRequest->onDone = [this, done](WebRequest& request) {
        if (!request.Succeeded()) error = DescribeFailure(request);
        done(request);
    };
    WebRequest::Send(mRequest);
}

void HttpDownLoad::SetProgress(float value) {
    _progress = value;
    onProgress(value);
}

void HttpDownLoad::Start(const std::string& url, int64_t fullLength, const std::string& path) {
    error.clear();
    mPath = path;
    mCompleteSize = fullLength;
    // An interrupted download may have left a part of the file. Continue after it.
    mExistingSize = FileSize(path);
    downloadProgress = lastFileLength = 0;
    mIsFileReady = false;
    LastTime = Time::UnscaledNow();

    const bool isComplete = mExistingSize >= fullLength;
    if (isComplete) {
        fileLength = 0;
        SetProgress(1);
        return onSuccess(true);
    }

    // Only download the missing part. Until its first bytes arrive, `fileLength` is the size of the existing part.
    fileLength = mExistingSize;
    totalLength = fullLength - mExistingSize;
    if (!HasDiskSpace()) {
        error = Format("{0} bytes do not fit on the disk", totalLength);
        Debug::LogError(error);
        return onSuccess(false);
    }
    RequestMissingPart(url);
}

void HttpDownLoad::RequestMissingPart(const std::string& url) {
    mRequest = std::make_shared<WebRequest>(url);
    mRequest->headers["Range"] = Format("bytes={0}-", mExistingSize);
    mRequest->onFragment = [this](const WebResponse& response, std::string_view bytes) {
        return Write(response, bytes);
    };
    mRequest->onDone = [this](WebRequest& request) { End(request); };
    WebRequest::Send(mRequest);
}

/// Whether the disk has room for the download. Checked in advance because an incomplete file is kept: if it filled the
/// disk, the game couldn't save anything.
bool HttpDownLoad::HasDiskSpace() const {
    std::error_code unknown;
    const auto space = std::filesystem::space(std::filesystem::path(mPath).parent_path(), unknown);
    return unknown || static_cast<uintmax_t>(totalLength) <= space.available;
}

/// Decides where to write the response: after the existing part of the file or, if the server ignores ranges, from the
/// beginning.
bool HttpDownLoad::PrepareFile(const WebResponse& response) {
    const bool isWholeFile = response.statusCode == 200;
    if (isWholeFile) {
        // `Start` only expected the missing part.
        mExistingSize = 0;
        totalLength = mCompleteSize;
        return Files::Write(mPath, "");
    }
    const auto range = response.headers.find("content-range");
    if (range != response.headers.end() && range->second.starts_with(Format("bytes {0}-", mExistingSize))) return true;
    error = "The server sent a different part of the file than requested";
    return false;
}

/// Appends a part of the response to the file. Returns false to abort the request.
bool HttpDownLoad::Write(const WebResponse& response, std::string_view bytes) {
    // The body of an error response isn't part of the file.
    if (response.statusCode != 200 && response.statusCode != 206) return true;
    if (!mIsFileReady) {
        mIsFileReady = true;
        if (!PrepareFile(response)) return false;
    }
    if (mExistingSize + downloadProgress + static_cast<int64_t>(bytes.size()) > mCompleteSize) {
        error = "The server sent more than it announced";
        return false;
    }
    if (!Files::Append(mPath, bytes)) {
        error = "Cannot write " + mPath;
        return false;
    }
    Count(bytes.size());
    return true;
}

void HttpDownLoad::Count(size_t bytes) {
    downloadProgress += static_cast<int64_t>(bytes);
    fileLength = downloadProgress;  // Despite its name, the number of received bytes.

    const double now = Time::UnscaledNow();
    if (now - LastTime >= kSpeedSampleSeconds) {
        const double newKibibytes = static_cast<double>(fileLength - lastFileLength) / 1024;
        _speed = static_cast<float>(newKibibytes / (now - LastTime));
        LastTime = now;
        lastFileLength = fileLength;
        onSpeed(_speed);
    }

    SetProgress(static_cast<float>(static_cast<double>(downloadProgress) / static_cast<double>(totalLength)));
}

void HttpDownLoad::End(WebRequest& request) {
    const bool isComplete = request.Succeeded() && mExistingSize + downloadProgress == mCompleteSize;
    if (!isComplete && error.empty()) {
        error = request.Succeeded() ? "The server sent less than it announced" : DescribeFailure(request);
    }
    if (!isComplete) Debug::LogError(error);
    onSuccess(isComplete);
}

}  // namespace Quillory
