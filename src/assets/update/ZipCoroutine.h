#pragma once

#include "engine/base/StableList.h"
#include "engine/jobs/Job.h"
#include "engine/scene/Routine.h"

namespace Quillory {

struct UnpackProgress;

/// One unpacking beside the frames. Its end, `error` and progress are there once the routine is over; a routine that is
/// stopped breaks the unpacking off.
class ZipCoroutine {
public:
    /// Unpacks an archive in the way of the update: progress counts the bytes of the archive.
    Routine StartDecompress(std::string archive, std::string folder);
    /// Unpacks an archive within one frame; a failure is "Zip Fail".
    Routine Start(std::string archive, std::string folder);
    /// Unpacks an archive in memory; progress counts the bytes of its files.
    Routine StartBytes(std::string archive, std::string folder);
    /// Unpacks `zipFile` into `outDir` at once; progress counts entries. Throws `Error` for a broken archive.
    void ExtractAll();

    bool IsDone() const { return isDone; }
    float Progress() const { return progress; }

    std::string error;
    std::string zipFile;
    std::string outDir;
    int64_t totalSize = 0;
    int64_t processedSize = 0;
    Delegate<void(float)> onProgress;
    /// Called when an unpacking other than the update's fails.
    StableList<Delegate<void()>> ExceptionHandler;

private:
    void Begin(std::string archive, std::string folder);
    void SetProgress(float value);
    void Count(int64_t done);
    void TellFailure();

    bool isDone = false;
    float progress = 0;
};

}  // namespace Quillory
