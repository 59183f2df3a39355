#include "actions/nodes/base/NodeRecord.h"

namespace Quillory {

NodeRecord::NodeRecord(ActionNodeAttribute* (*make)(), const FieldList& fields)
    : mMake(make), mFields(&fields), mValue(make()) {}

bool NodeRecord::Read(const Json& json, FieldContext& context) {
    std::unique_ptr<ActionNodeAttribute> read(mMake());
    if (!mFields->Read(json, dynamic_cast<void*>(read.get()), context)) return false;
    mValue = std::move(read);
    return true;
}

Json NodeRecord::Write(const FieldContext& context) const {
    return mFields->Write(dynamic_cast<const void*>(mValue.get()), context);
}

}  // namespace Quillory
