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
    Delegate<void(bool)> onSuccess;

    std::string error;
    /// Number of bytes received since `Start`. Until the first bytes arrive, the size of the existing part of the file.
    int64_t fileLength = 0;
    /// Number of bytes that `Start` has to download.
    int64_t totalLength = 0;

    void GetDownLoadSize(const std::string& url, const Delegate<void(WebRequest&)>& done);
    /// Starts the download. `fullLength` is the size of the complete file in bytes.
    void Start(const std::string& url, int64_t fullLength, const std::string& path);
    void Stop() { isStop = true; }

    float progress() const { return _progress; }
    float speed() const { return _speed; }

private:
    bool HasDiskSpace() const;
    bool Write(const WebResponse& response, std::string_view bytes);
    bool PrepareFile(const WebResponse& response);
    void Count(size_t bytes);
    void End(WebRequest& request);
    void SetProgress(float value);

    std::shared_ptr<WebRequest> mRequest;
    std::string mPath;
    int64_t mFullLength = 0;
    int64_t mOffset = 0;
    int64_t downloadProgress = 0;
    int64_t lastFileLength = 0;
    double LastTime = 0;
    float _speed = 0;
    float _progress = 0;
    bool isStop = false;
    bool mIsFileReady = false;
};

/// Converts bytes to MiB. Rounds down to a whole number or, below 1 MiB, to two decimals. Returns at least 0.01.
float ByteToMb(int64_t bytes);

/// Returns the size of a file in bytes; 0 if it doesn't exist.
int64_t FileSize(const std::string& path);

}  // namespace Quillory
