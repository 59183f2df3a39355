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

// The name of each label is a number, which determines the label's year or month.

/// The label that shows `yearValue`. The label before it shows the next year, and so on.
constexpr int32_t kLabelOfYearValue = 3;
/// How much later than `monthValue` the month on the label 0 is. The label 1 shows the month after it, and so on.
constexpr int32_t kMonthOffset = 4;

int64_t YearOnLabel(int32_t label, int32_t yearValue) {
    return int64_t{yearValue} + kLabelOfYearValue - label;
}

/// Returns a month from 1 to 12.
int64_t MonthOnLabel(int32_t label, int32_t monthValue) {
    const int64_t month = int64_t{monthValue} + kMonthOffset + label;
    // The remainder of a negative number is negative. Add 12 to get a number from 0 to 11, where 0 is December.
    const int64_t remainder = (month % 12 + 12) % 12;
    return remainder == 0 ? 12 : remainder;
}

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

    /// Changes the selected year or month by one if the pointer has moved far enough in this frame.
    void ApplyDrag(float distance) const {
        // 1 if the player drags the column up, -1 if they drag it down.
        int step = 0;
        if (distance >= kStep) step = 1;
        if (distance <= -kStep) step = -1;

        // Dragging a column up shows what is further down in it: later months or, because the latest year is at the
        // top, earlier years.
        auto& shared = Runtime::State<DatePicker::Shared>();
        if (Object().Name() == "month") {
            // There is no limit, because `MonthOnLabel` starts again after December.
            shared.monthValue += step;
        } else if (Object().Name() == "year") {
            const bool isAtLimit =
                step > 0 ? shared.yearValue <= shared.yearMinValue : shared.yearValue >= shared.yearMaxValue;
            if (!isAtLimit) shared.yearValue -= step;
        }

        // Despite its name, `Singleton` is only the picker that was created last. It may belong to either column, so
        // also update the picker of this one.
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

// Selects the current date. Both columns do this, because they share the selection.
void DatePicker::Start() {
    auto& shared = Runtime::State<Shared>();
    const CivilTime now = CivilTime::Local(Clock::Current().Wall() / 1000);
    shared.yearMaxValue = endYearValue;
    shared.yearMinValue = startYearValue;
    // The label 0 shows the current year, and the labels below it the years before.
    shared.yearValue = now.year - kLabelOfYearValue;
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
        // The labels have their numbers in the column as names.
        const auto number = label ? ParseInteger<int32_t>(object->Name()) : std::nullopt;
        if (!number) continue;
        if (Object().Name() == "year") {
            const int64_t year = YearOnLabel(*number, shared.yearValue);
            label->SetTextFormat("{0}", year);
            object->SetActive(year >= shared.yearMinValue && year <= shared.yearMaxValue);
        } else if (Object().Name() == "month") {
            label->SetTextFormat("{0:D2}", MonthOnLabel(*number, shared.monthValue));
        }
    }
}

REGISTER_COMPONENT(DatePicker)
REGISTER_COMPONENT(DatePickerMove)

}  // namespace Quillory
