#pragma once

#include "platform/http/WebRequest.h"

namespace Quillory {

/// Downloads a large file, and resumes interrupted downloads.
class HttpDownLoad {
public:
    ~HttpDownLoad();

    Delegate<void(float)> onProgress;
    /// Receives the speed in KiB/s, at most every 0.3 s.
    Delegate<void(float)> onSpeed;
    /// Despite its name, also called if the download fails, with false.
    Delegate<void(bool success)> onSuccess;

    std::string error;
    /// Number of bytes received since `Start`. Until the first bytes arrive, the size of the existing part of the file.
    int64_t fileLength = 0;
    /// Number of bytes that `Start` has to download.
    int64_t totalLength = 0;

    void GetDownLoadSize(const std::string& url, const Delegate<void(WebRequest&)>& done);
    /// Downloads a file to `path`. `fullLength` is its complete size in bytes. If the file exists already and has at
    /// least this size, nothing is downloaded: the caller has to compare checksums.
    void Start(const std::string& url, int64_t fullLength, const std::string& path);
    void Stop() { isStop = true; }

    float progress() const { return _progress; }
    float speed() const { return _speed; }

private:
    void RequestMissingPart(const std::string& url);
    bool HasDiskSpace() const;
    bool Write(const WebResponse& response, std::string_view bytes);
    bool PrepareFile(const WebResponse& response);
    /// Adds received bytes to the progress, and reports the progress and the speed.
    void Count(size_t bytes);
    void End(WebRequest& request);
    void SetProgress(float value);

    std::shared_ptr<WebRequest> mRequest;
    std::string mPath;
    /// Size of the complete file in bytes.
    int64_t mCompleteSize = 0;
    /// Size of the part of the file that existed before `Start`. The received bytes are added after it.
    int64_t mExistingSize = 0;
    /// Number of bytes received since `Start`.
    int64_t downloadProgress = 0;
    /// The value of `fileLength` when the speed was last measured.
    int64_t lastFileLength = 0;
    /// The time at which the speed was last measured.
    double LastTime = 0;
    float _speed = 0;
    float _progress = 0;
    bool isStop = false;
    /// Whether `PrepareFile` has been called for the current response.
    bool mIsFileReady = false;
};

/// Converts bytes to MiB. Rounds down to a whole number or, below 1 MiB, to two decimals. Returns at least 0.01.
float ByteToMb(int64_t bytes);

/// Returns the size of a file in bytes; 0 if it doesn't exist.
int64_t FileSize(const std::string& path);

}  // namespace Quillory
