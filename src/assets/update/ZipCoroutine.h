#pragma once

#include "engine/base/StableList.h"
#include "engine/jobs/Job.h"
#include "engine/scene/Routine.h"

namespace Quillory {

struct UnpackProgress;

/// Unpacks an archive. `StartDecompress` and `StartBytes` work in the background; stopping their coroutine cancels the
/// unpacking. `IsDone`, `error` and the progress are final when the coroutine has ended.
class ZipCoroutine {
public:
    /// Unpacks an archive for the update. Progress is measured in bytes read from the archive.
    Routine StartDecompress(std::string archive, std::string folder);
    /// Unpacks an archive synchronously, and ends in the next frame. If unpacking fails, `error` is "Zip Fail" and,
    /// unlike in the other functions, `IsDone` stays false.
    Routine Start(std::string archive, std::string folder);
    /// Unpacks an archive that is in memory. Progress is measured in bytes written.
    Routine StartBytes(std::string archive, std::string folder);
    /// Unpacks `zipFile` into `outDir` synchronously. Progress is measured in entries. Throws `Error` if the archive is
    /// malformed.
    void ExtractAll();

    bool IsDone() const { return isDone; }
    float Progress() const { return progress; }

    std::string error;
    std::string zipFile;
    std::string outDir;
    int64_t totalSize = 0;
    int64_t processedSize = 0;
    Delegate<void(float)> onProgress;
    /// Called if `Start` or `StartBytes` fails.
    StableList<Delegate<void()>> ExceptionHandler;

private:
    void Begin(std::string archive, std::string folder);
    void SetProgress(float value);
    void Count(int64_t done);
    void ReportFailure();

    bool isDone = false;
    float progress = 0;
};

}  // namespace Quillory
