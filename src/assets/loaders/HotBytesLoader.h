#pragma once

#include "assets/loaders/WWWLoader.h"

namespace Quillory {

/// Reads the bytes of a resource by relative path; a copy in the persistent data folder wins.
class HotBytesLoader final : public AbstractResourceLoader {
public:
    /// Starts to read a resource. In the synchronous form it has finished when this returns.
    static std::shared_ptr<HotBytesLoader> Load(const std::string& path, LoaderMode loaderMode);
    /// The bytes of a resource; none for a missing file.
    static std::shared_ptr<std::string> LoadSync(const std::string& url);

    /// The bytes that were read; none until the end, and after a failure.
    std::shared_ptr<std::string> Bytes;

protected:
    void Init(const std::string& url, LoaderMode mode) override;
    void DoDispose() override;

private:
    /// The argument keeps the loader alive.
    Routine Run(std::shared_ptr<HotBytesLoader> self, LoaderMode mode);

    std::shared_ptr<WWWLoader> _wwwLoader;
};

}  // namespace Quillory
