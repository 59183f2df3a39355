#pragma once

#include <memory>

#include "engine/content/FieldList.h"

namespace Quillory {

/// Base of the parameters of a node, which name their fields with `FIELDS`; itself the record of a node without any.
struct ActionNodeAttribute {
    virtual ~ActionNodeAttribute() = default;

    FIELDS(ActionNodeAttribute)
};

struct ConditionNodeAttribute : ActionNodeAttribute {};

/// The parameters of a node as a stored field: read-only, and shared by the copies of the node.
class NodeRecord {
public:
    /// A record with its defaults.
    template <class Record>
    static NodeRecord Of() {
        return NodeRecord([]() -> ActionNodeAttribute* { return new Record(); }, Record::Fields());
    }

    NodeRecord() = default;

    const ActionNodeAttribute& Get() const { return *mValue; }

    bool Read(const Json& json, FieldContext& context);
    Json Write(const FieldContext& context) const;

private:
    NodeRecord(ActionNodeAttribute* (*make)(), const FieldList& fields);

    ActionNodeAttribute* (*mMake)() = nullptr;
    const FieldList* mFields = nullptr;
    std::shared_ptr<const ActionNodeAttribute> mValue;
};

template <>
struct FieldValue<NodeRecord> {
    static bool Read(const Json& json, NodeRecord& record, FieldContext& context) { return record.Read(json, context); }
    static Json Write(const NodeRecord& record, const FieldContext& context) { return record.Write(context); }
};

}  // namespace Quillory
