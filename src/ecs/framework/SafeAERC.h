#pragma once

#include <vector>

namespace Quillory {

class Entity;

/// Reference counter of an entity. The entity is reused when it has no more owners.
class IAERC {
public:
    virtual ~IAERC() = default;

    virtual int retainCount() const = 0;
    virtual void Retain(const void* owner) = 0;
    virtual void Release(const void* owner) = 0;
};

/// Stores the owners, so that a repeated `Retain` or `Release` is reported as an error and not counted.
class SafeAERC final : public IAERC {
public:
    int retainCount() const override { return static_cast<int>(mOwners.size()); }
    void Retain(const void* owner) override;
    void Release(const void* owner) override;

private:
    std::vector<const void*> mOwners;
};

}  // namespace Quillory
