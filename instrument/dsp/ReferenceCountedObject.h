#pragma once

#include <atomic>
#include <cstdint>
#include <memory>

namespace Ostrake
{

/** An object that several holders share, and that the last of them deletes. It starts with one reference, its creator's. */
class ReferenceCountedObject
{
public:
    ReferenceCountedObject() = default;
    ReferenceCountedObject (const ReferenceCountedObject&) = delete;
    ReferenceCountedObject& operator= (const ReferenceCountedObject&) = delete;
    virtual ~ReferenceCountedObject() = default;

    virtual void incReferenceCount() { ++referenceCount; }

    virtual void decReferenceCount()
    {
        if (--referenceCount == 0)
            lastReferenceDropped();
    }

    virtual std::int64_t getReferenceCount() const { return referenceCount; }

protected:
    /** Objects whose last holder may be the audio thread put themselves aside here instead. */
    virtual void lastReferenceDropped() { delete this; }

private:
    std::atomic<std::int64_t> referenceCount { 1 };
};

struct ReleaseReference
{
    void operator() (ReferenceCountedObject* object) const { object->decReferenceCount(); }
};

/** Holds one reference and releases it at its end: Reference<Sample> sample (new Sample). */
template <class Object>
using Reference = std::unique_ptr<Object, ReleaseReference>;

/** A further reference to an object that somebody else holds, too. */
template <class Object>
Reference<Object> share (Object* object)
{
    if (object != nullptr)
        object->incReferenceCount();

    return Reference<Object> (object);
}

} // namespace Ostrake
