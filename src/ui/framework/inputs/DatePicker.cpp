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

// The name of each label is a number, from which the label's year or month is calculated. With higher numbers, the
// years become earlier, but the months later.

/// The label with this number shows the year `yearValue`.
constexpr int32_t kLabelOfYear = 3;
/// The label with this number shows the month `monthValue`.
constexpr int32_t kLabelOfMonth = -4;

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
        // 1 if the player drags the column up, -1 if they drag it down.
        int step = 0;
        if (distance >= kStep) step = 1;
        if (distance <= -kStep) step = -1;

        // The years are in descending order, and limited. The months are in ascending order, and start again after
        // December.
        auto& shared = Runtime::State<DatePicker::Shared>();
        const bool yearMayStep =
            step > 0 ? shared.yearValue > shared.yearMinValue : shared.yearValue < shared.yearMaxValue;
        if (Object().Name() == "year" && yearMayStep) shared.yearValue -= step;
        if (Object().Name() == "month") shared.monthValue += step;

        // Besides the picker of this column, update the one that was created last, which may belong to the other
        // column.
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
    // Makes label 0 show the current year.
    shared.yearValue = now.year - kLabelOfYear;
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
        const auto number = label ? ParseInteger<int32_t>(object->Name()) : std::nullopt;
        if (!number) continue;
        if (Object().Name() == "year") {
            const int64_t year = int64_t{shared.yearValue} - (int64_t{*number} - kLabelOfYear);
            label->SetTextFormat("{0}", year);
            object->SetActive(year >= shared.yearMinValue && year <= shared.yearMaxValue);
        } else if (Object().Name() == "month") {
            // The second `% 12` is for negative sums. A remainder of 0 is December.
            const int64_t month = ((int64_t{shared.monthValue} + (int64_t{*number} - kLabelOfMonth)) % 12 + 12) % 12;
            label->SetTextFormat("{0:D2}", month == 0 ? 12 : month);
        }
    }
}

REGISTER_COMPONENT(DatePicker)
REGISTER_COMPONENT(DatePickerMove)

}  // namespace Quillory
