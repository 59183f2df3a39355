#pragma once

#include "platform/http/WebRequest.h"

namespace Quillory {

/// Fetches one large file and goes on where an earlier try broke off.
class HttpDownLoad {
public:
    ~HttpDownLoad();

    Delegate<void(float)> onProgress;
    /// Hears the speed in KiB per second, every 0.3 s at most.
    Delegate<void(float)> onSpeed;
    Delegate<void(bool)> onSuccess;

    std::string error;
    /// How many bytes were received since the start, or were there before the first ones.
    int64_t fileLength = 0;
    /// How many bytes were missing at the start.
    int64_t totalLength = 0;

    void GetDownLoadSize(const std::string& url, const Delegate<void(WebRequest&)>& done);
    /// Starts the download. `fullLength` is what the whole file will have, in bytes.
    void Start(const std::string& url, int64_t fullLength, const std::string& path);
    void Stop() { isStop = true; }

    float progress() const { return _progress; }
    float speed() const { return _speed; }

private:
    bool HasRoom() const;
    bool Write(const WebResponse& response, std::string_view bytes);
    bool BeginAt(const WebResponse& response);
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
    bool mBegun = false;
};

/// A size in MiB, cut to whole ones; below one, to two decimals.
float ByteToMb(int64_t bytes);

/// The size of a file in bytes; 0 for a file that is not there.
int64_t FileSize(const std::string& path);

}  // namespace Quillory
