#include "devtools/testtools/PickHelper.h"

#include "core/managers/Manager.h"
#include "core/tasks/SchedularManager.h"
#include "devtools/testtools/PickAt.h"
#include "engine/base/Clock.h"
#include "engine/input/Touches.h"
#include "engine/physics/Rigidbody.h"

namespace Quillory::TestTools {

namespace {

int64_t NowInTicks() {
    return Clock::Current().Wall() * 10'000;
}

/// Calls the callback. Returns false if that has destroyed the helper or the object.
bool NotifyPick(const PickHelper& helper, const PickData::Callback& callback, const Vector3& point,
                SceneObject& object) {
    const LifeHandle life = helper.GetLifeHandle();
    callback(point, object);
    return life.Alive() && object.Alive();
}

}  // namespace

void PickHelper::SetActive(bool active) {
    SchedularManager& schedules = need(Manager::Get<SchedularManager>(), "scheduler");
    if (active) {
        schedules.AddFrameSchedule(Bind<&PickHelper::Update>(this), 1, 0, -1);
    } else {
        schedules.RemoveSchedule(Bind<&PickHelper::Update>(this));
    }
}

void PickHelper::Update(float) {
    const LifeHandle life = GetLifeHandle();
    MobilePick();
    for (const MouseButton button : {MouseButton::Left, MouseButton::Right, MouseButton::Middle}) {
        if (life.Alive()) CheckMousePick(button);
    }
    if (life.Alive() && Mouse::Wheel() != 0) onMouseWheel(Mouse::Wheel());
}

void PickHelper::Pick(Vector2 pixel, MouseButton button, Step step) {
    const auto hit = PickAt(pixel);
    if (!hit) return;
    const Rigidbody* body = Rigidbody::FindInParents(hit->Object()->GetTransform());
    (this->*step)(Of(button), hit->point, body ? body->Object() : *hit->Object());
}

void PickHelper::MobilePick() {
    if (Touches::Count() != 1) return;
    const Touch& touch = Touches::All()[0];
    if (touch.phase == TouchPhase::Ended) Pick(touch.position, MouseButton::Left, &PickHelper::OnPickUp);
    if (touch.phase == TouchPhase::Began) Pick(touch.position, MouseButton::Left, &PickHelper::OnPickDown);
}

void PickHelper::CheckMousePick(MouseButton button) {
    // Unless the cursor is captured, the left button was already handled as a touch.
    if (button == MouseButton::Left && Touches::Find(0)) return;
    const LifeHandle life = GetLifeHandle();
    if (Mouse::WentUp(button)) Pick(Mouse::Position(), button, &PickHelper::OnPickUp);
    if (life.Alive() && Mouse::WentDown(button)) Pick(Mouse::Position(), button, &PickHelper::OnPickDown);
}

void PickHelper::OnPickDown(PickData& data, const Vector3& point, SceneObject& object) {
    if (!NotifyPick(*this, data.onPickDown, point, object)) return;
    data.nowPickDownPos = point;
    data.nowPickDownTime = NowInTicks();
    data.nowPickDownGO = &object;
}

void PickHelper::OnPickUp(PickData& data, const Vector3& point, SceneObject& object) {
    if (!NotifyPick(*this, data.onPickUp, point, object)) return;
    if (data.nowPickDownGO.Get() != &object || Distance(data.nowPickDownPos, point) > DownUpDistance) return;
    if (NowInTicks() - data.nowPickDownTime < LongPickIntervalTime) return OnPick(data, point, object);
    NotifyPick(*this, data.onLongPick, point, object);
}

void PickHelper::OnPick(PickData& data, const Vector3& point, SceneObject& object) {
    if (!NotifyPick(*this, data.onPick, point, object)) return;
    const bool isSecond = data.PervPickGO.Get() == &object && NowInTicks() - data.PervPickTime < DoublePickIntervalTime;
    data.PervPickGO = isSecond ? nullptr : &object;
    data.PervPickTime = isSecond ? 0 : NowInTicks();
    if (isSecond) NotifyPick(*this, data.onDoublePick, point, object);
}

void PickHelper::TwoFingerStep() {
    if (!onMouseWheel.Alive() || Touches::Count() < 2) return;
    const Touch& second = Touches::All()[1];
    const float distance = Distance(Touches::All()[0].position, second.position);
    if (second.phase == TouchPhase::Began) preDestance = distance;
    if (second.phase == TouchPhase::Ended) onMouseWheel(distance - preDestance);
}

}  // namespace Quillory::TestTools
