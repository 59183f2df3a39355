#include "assets/update/ZipCoroutine.h"

#include "assets/update/HttpDownLoad.h"
#include "engine/base/Debug.h"
#include "engine/base/Error.h"
#include "engine/jobs/Jobs.h"
#include "platform/archive/Archive.h"

namespace Quillory {

namespace {

/// Shared with the thread that unpacks the archive, which may outlive the coroutine.
struct Work {
    UnpackProgress progress;
    std::string error;
};

/// Cancels the work when it goes out of scope. If the coroutine that waits for the work is stopped early, its local
/// variables are destroyed, and the thread must not continue to unpack. Has no effect on finished work.
struct CancelIfStopped {
    ~CancelIfStopped() { work->progress.cancelled = true; }
    std::shared_ptr<Work> work;
};

}  // namespace

void ZipCoroutine::Begin(std::string archive, std::string folder) {
    error.clear();
    zipFile = std::move(archive);
    outDir = std::move(folder);
    isDone = false;
    totalSize = processedSize = 0;
}

void ZipCoroutine::SetProgress(float value) {
    progress = value;
    onProgress(value);
}

void ZipCoroutine::Count(int64_t done) {
    processedSize = done;
    if (totalSize > 0) SetProgress(std::min(1.0f, static_cast<float>(done) / static_cast<float>(totalSize)));
}

void ZipCoroutine::ReportFailure() {
    ExceptionHandler.ForEach([](const Delegate<void()>& handler) { handler(); });
}

Routine ZipCoroutine::StartDecompress(std::string archive, std::string folder) {
    Begin(std::move(archive), std::move(folder));
    totalSize = FileSize(zipFile);
    const auto work = std::make_shared<Work>();
    const CancelIfStopped guard{work};
    const JobHandle job =
        Jobs::Schedule([work, from = zipFile, to = outDir] { work->error = UnpackFile(from, to, &work->progress); });
    while (!job.IsCompleted()) {
        Count(static_cast<int64_t>(work->progress.bytesRead));
        co_await NextFrame{};
    }
    error = work->error;
    isDone = true;
}

Routine ZipCoroutine::Start(std::string archive, std::string folder) {
    Begin(std::move(archive), std::move(folder));
    const std::optional<ArchiveSize> size = MeasureFile(zipFile);
    // `UnpackFile` returns an empty text on success.
    const bool isUnpacked = size && UnpackFile(zipFile, outDir).empty();
    if (isUnpacked) {
        totalSize = processedSize = size->bytes;
        SetProgress(1);
        isDone = true;
    } else {
        ReportFailure();
        error = "Zip Fail";
    }
    co_await NextFrame{};
}

Routine ZipCoroutine::StartBytes(std::string archive, std::string folder) {
    // Not an error, despite its level.
    Debug::LogError("Start zip :{0}", folder);
    Begin({}, std::move(folder));
    // If the size is unknown, no progress is reported.
    const std::optional<ArchiveSize> size = MeasureBytes(archive);
    totalSize = size ? size->bytes : 0;
    const auto work = std::make_shared<Work>();
    const CancelIfStopped guard{work};
    const JobHandle job = Jobs::Schedule(
        [work, bytes = std::move(archive), to = outDir] { work->error = UnpackBytes(bytes, to, &work->progress); });
    while (!job.IsCompleted()) {
        Count(static_cast<int64_t>(work->progress.bytesWritten));
        co_await NextFrame{};
    }
    error = work->error;
    if (error.empty()) SetProgress(1);
    else ReportFailure();
    isDone = true;
}

void ZipCoroutine::ExtractAll() {
    UnpackProgress entries;
    const std::string failure = UnpackFile(zipFile, outDir, &entries);
    if (!failure.empty()) throw Error(failure);
    totalSize = processedSize = entries.entries;
    SetProgress(1);
    isDone = true;
}

}  // namespace Quillory
