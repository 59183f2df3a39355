#pragma once

#include <vector>

namespace Quillory {

class Entity;

/// Counts who still needs an entity. It is used again once nobody does.
class IAERC {
public:
    virtual ~IAERC() = default;

    virtual int retainCount() const = 0;
    virtual void Retain(const void* owner) = 0;
    virtual void Release(const void* owner) = 0;
};

/// Remembers the owners, so that none counts twice.
class SafeAERC final : public IAERC {
public:
    int retainCount() const override { return static_cast<int>(mOwners.size()); }
    void Retain(const void* owner) override;
    void Release(const void* owner) override;

private:
    std::vector<const void*> mOwners;
};

}  // namespace Quillory
