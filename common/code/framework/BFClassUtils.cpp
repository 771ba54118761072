#include "common/code/framework/BFClassUtils.h"

#include "common/code/core/BFAddressObject.h"
#include "common/code/core/BFBinaryPayloadObject.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFTypeText.h"
#include "common/code/core/BFTypedValues.h"

#include <cassert>
#include <cstdio>
#include <memory>

namespace {

std::unique_ptr<BFClassUtils> gClassUtils;

template <class Value> void Register(BFClassUtils& utils)
{
    utils.RegisterCreator(Value::kClassID, [] { return BFRef<BFStreamable>(Value::Create()); });
}

template <class... Values> void RegisterAll(BFClassUtils& utils)
{
    (Register<Values>(utils), ...);
}

} // namespace

BFClassUtils* BFClassUtils::Create()
{
    if (!gClassUtils) {
        gClassUtils = std::make_unique<BFClassUtils>();
    }
    return gClassUtils.get();
}

BFClassUtils* BFClassUtils::Get()
{
    return gClassUtils.get();
}

void BFClassUtils::Destroy()
{
    gClassUtils.reset();
}

int BFClassUtils::Initialize()
{
    mCreators = {};
    RegisterAll<BFBool, BFChar, BFUChar, BFShort, BFUShort, BFInt, BFUInt, BFFloat, BFFloat2, BFFloat3,
                BFFloat4, BFStr, BFInt64, BFVoidPtr, BFAddressObject, BFBinaryPayloadObject>(*this);
    return 0;
}

std::uint16_t BFClassUtils::RegisterCreator(std::uint16_t classID, Creator creator)
{
    if (classID > 0 && classID < mCreators.size()) {
        mCreators[classID] = creator;
    }
    return classID;
}

void BFClassUtils::RegisterOwner(std::uint16_t classID, Creator creator, const std::type_info& type)
{
    if (HasCreator(classID) && mCreators[classID] != creator) {
        const BFRef<BFStreamable> object = mCreators[classID]();
        const BFStreamable& owner = *object;
        std::fprintf(stderr, "%s and %s have the same id %u\n", BFTypeText(typeid(owner)).c_str(),
                     BFTypeText(type).c_str(), classID);
        assert(false && "two classes have the same id");
    }
    RegisterCreator(classID, creator);
}

BFRef<BFStreamable> BFClassUtils::CreateObject(std::uint16_t classID) const
{
    const Creator creator = classID < mCreators.size() ? mCreators[classID] : nullptr;
    return creator ? creator() : BFRef<BFStreamable>();
}

BFRef<BFStreamable> BFClassUtils::ReadObject(std::istream& in) const
{
    BFRef<BFStreamable> object = CreateObject(ReadBytes<std::uint16_t>(in));
    if (object) {
        object->ReadBin(in);
    }
    return object;
}

void BFClassUtils::WriteObject(const BFStreamable* object, std::ostream& out) const
{
    WriteBytes(out, object ? object->GetClassID() : std::uint16_t(0));
    if (object) {
        object->WriteBin(out);
    }
}
