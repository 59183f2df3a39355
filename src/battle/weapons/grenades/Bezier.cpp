/*
 * Samples a quadratic Bézier curve either directly or in a job. Both ways take their list from the
 * same cache and fill it with `SampleBezier`, so they give the same points. The cache has no lock
 * here, so the asynchronous path takes its list before it schedules the job.
 */
#include "battle/weapons/grenades/Bezier.h"

#include "core/managers/Manager.h"
#include "core/tasks/JobsManager.h"
#include "engine/jobs/Jobs.h"

namespace Quillory {

namespace {

void SampleBezier(Bezier::Points& points, const Vector3& p1, const Vector3& p2, const Vector3& p3) {
    points.resize(Bezier::posCount);
    for (size_t i = 0; i < points.size(); ++i) {
        // `part` runs from 1/50 = 0.02 to 50/50 = 1, so p1 itself is left out and p3 is included.
        const float part = static_cast<float>(i + 1) / Bezier::posCount;
        points[i] = LerpUnclamped(LerpUnclamped(p1, p2, part), LerpUnclamped(p2, p3, part), part);
    }
}

}  // namespace

Bezier::Points Bezier::PopCatch() {
    if (posCatch.empty()) return {};
    Points points = std::move(posCatch.back());
    posCatch.pop_back();
    return points;
}

Bezier::Points Bezier::GetBezier(const Vector3& p1, const Vector3& p2, const Vector3& p3) {
    Points points = PopCatch();
    SampleBezier(points, p1, p2, p3);
    return points;
}

void Bezier::GetBezierSysn(OwnedDelegate<void(JobHandleData&, Points)> callback, const Vector3& p1, const Vector3& p2,
                           const Vector3& p3) {
    JobsManager& jobs = need(Manager::Get<JobsManager>(), "jobs manager");
    // `PopCatch` reuses the memory of a list that an earlier caller has returned with `PushCatch`.
    const auto points = std::make_shared<Points>(PopCatch());
    auto record = jobs.GetJobHandleData();
    // The job runs after this method may have returned, so it captures copies of the three points,
    // not the references. `points` is shared with the callback below, which keeps the list alive
    // until both are done.
    record->handle = Jobs::Schedule([=] { SampleBezier(*points, p1, p2, p3); });
    record->allocator = Allocator::Temp;
    // The jobs manager calls this when the job is completed.
    record->back = [points, callback = std::move(callback)](JobHandleData& done) {
        callback(done, std::move(*points));
    };
    jobs.InsertJobsSchedule(std::move(record));
}

}  // namespace Quillory
