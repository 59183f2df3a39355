#include "ui/framework/inputs/DatePicker.h"

#include "core/strings/CivilTime.h"
#include "core/strings/ParseNumber.h"
#include "engine/base/Clock.h"
#include "engine/base/Runtime.h"
#include "engine/input/Touches.h"
#include "engine/scene/ComponentClass.h"
#include "engine/text/Label.h"
#include "engine/ui/pointer/PointerHandlers.h"

namespace Quillory {

namespace {

/// Lets the player drag a column. In each frame, moving the pointer by at least `kStep` pixels changes the value by
/// one.
class DatePickerMove final : public Component, public IPointerDownHandler, public IPointerUpHandler {
    static constexpr float kStep = 5;

    void OnPointerDown(PointerEventData& data) override {
        mFinger = data.pointerId;
        mLastY = data.position.y;
    }
    void OnPointerUp(PointerEventData&) override { mFinger = PointerEventData::kNoPointer; }

    void Update() override {
        for (const Touch& touch : Touches::All()) {
            if (touch.fingerId == mFinger) ApplyDrag(touch.position.y - std::exchange(mLastY, touch.position.y));
        }
    }

    void ApplyDrag(float distance) const {
        auto& shared = Runtime::State<DatePicker::Shared>();
        const int step = distance >= kStep ? 1 : distance <= -kStep ? -1 : 0;
        const bool yearMayStep =
            step > 0 ? shared.yearValue > shared.yearMinValue : shared.yearValue < shared.yearMaxValue;
        if (Object().Name() == "year" && yearMayStep) shared.yearValue -= step;
        if (Object().Name() == "month") shared.monthValue += step;
        if (shared.Singleton) shared.Singleton->UpdateTime();
        if (auto* picker = GetComponent<DatePicker>()) picker->UpdateTime();
    }

    int mFinger = PointerEventData::kNoPointer;
    float mLastY = 0;
};

}  // namespace

void DatePicker::Awake() {
    Runtime::State<Shared>().Singleton = this;
}

void DatePicker::Start() {
    auto& shared = Runtime::State<Shared>();
    const CivilTime now = CivilTime::Local(Clock::Current().Wall() / 1000);
    shared.yearMaxValue = endYearValue;
    shared.yearMinValue = startYearValue;
    shared.yearValue = now.year - 3;
    shared.monthValue = now.month;
    for (const Transform* child : GetTransform().Children()) monthList.emplace_back(&child->Object());
    for (const Ref<SceneObject>& label : monthList) label->SetActive(true);
    UpdateTime();
}

void DatePicker::HideOther() {
    for (size_t i = 0; i < GetTransform().ChildCount(); ++i) GetTransform().Children()[i]->Object().SetActive(i == 2);
}

void DatePicker::UpdateTime() {
    const auto& shared = Runtime::State<Shared>();
    for (const Ref<SceneObject>& object : monthList) {
        auto* label = object ? object->GetComponent<Label>() : nullptr;
        const auto offset = label ? ParseInteger<int32_t>(object->Name()) : std::nullopt;
        if (!offset) continue;
        if (Object().Name() == "year") {
            const int64_t year = int64_t{shared.yearValue} - *offset + 3;
            label->SetTextFormat("{0}", year);
            object->SetActive(year >= shared.yearMinValue && year <= shared.yearMaxValue);
        } else if (Object().Name() == "month") {
            const int64_t month = ((int64_t{*offset} + shared.monthValue + 4) % 12 + 12) % 12;
            label->SetTextFormat("{0:D2}", month == 0 ? 12 : month);
        }
    }
}

REGISTER_COMPONENT(DatePicker)
REGISTER_COMPONENT(DatePickerMove)

}  // namespace Quillory
