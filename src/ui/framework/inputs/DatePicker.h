#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// One column of a year and month picker. The object must be named "year" or "month". Its child labels must have
/// numbers as names, which determine the year or month that each label shows.
class DatePicker final : public Component {
public:
    /// State shared by all pickers: `Runtime::State<DatePicker::Shared>()`.
    struct Shared {
        /// The most recently created picker.
        Ref<DatePicker> Singleton;
        /// Value of the month column. Not limited to 1 to 12: the month after 12 is 13, which is shown as 1.
        int monthValue = 1;
        int yearValue = 1;
        int yearMaxValue = 2019, yearMinValue = 1970;
    };

    /// Updates the labels to match the selected year and month.
    void UpdateTime();
    /// Hides all children except the third one.
    void HideOther();

    int endYearValue = 2019, startYearValue = 1970;
    int fontSize = 140;

    FIELDS(DatePicker, endYearValue, startYearValue, fontSize)

private:
    void Awake() override;
    void Start() override;

    std::vector<Ref<SceneObject>> monthList;
};

}  // namespace Quillory
