#pragma once

#include "assets/loaders/WWWLoader.h"

namespace Quillory {

/// Reads a file by relative path. Prefers the file's copy in the persistent data folder.
class HotBytesLoader final : public AbstractResourceLoader {
public:
    /// Starts reading a file. In `Sync` mode, the file has been read when the call returns.
    static std::shared_ptr<HotBytesLoader> Load(const std::string& path, LoaderMode loaderMode);
    /// Returns the content of a file. Null if it is missing.
    static std::shared_ptr<std::string> LoadSync(const std::string& url);

    /// The content of the file. Null until it has been read, or if reading failed.
    std::shared_ptr<std::string> Bytes;

protected:
    void Init(const std::string& url, LoaderMode mode) override;
    void DoDispose() override;

private:
    /// Reads the file: immediately in `Sync` mode, otherwise with a `WWWLoader`. `self` keeps the loader alive while
    /// the coroutine runs.
    Routine Run(std::shared_ptr<HotBytesLoader> self, LoaderMode mode);

    std::shared_ptr<WWWLoader> _wwwLoader;
};

}  // namespace Quillory
