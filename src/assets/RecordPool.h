#pragma once

#include <memory>
#include <vector>

namespace Quillory {

/// Records that wait for their next use. What somebody still holds never comes back.
template <class T>
class RecordPool {
public:
    std::shared_ptr<T> Take() {
        if (mFree.empty()) return std::make_shared<T>();
        std::shared_ptr<T> record = std::move(mFree.back());
        mFree.pop_back();
        return record;
    }

    void Give(std::shared_ptr<T> record) {
        if (record.use_count() == 1) mFree.push_back(std::move(record));
    }

private:
    std::vector<std::shared_ptr<T>> mFree;
};

}  // namespace Quillory
