#include "tools/makedata/people/MotionSet.h"

#include "common/code/animation/Motion.h"
#include "common/code/core/BFText.h"
#include "tools/makedata/Bytes.h"
#include "tools/makedata/Parts.h"

void MotionSet::Add(Motion& motion, const BFString& ids, const std::string& events, std::uint32_t bits)
{
    for (const BFString& id : Split(ids, ';')) {
        if (id.IsEmpty()) {
            continue;
        }
        motion.mId = std::uint16_t(ParseInt(id));
        std::ostringstream bytes;
        motion.WriteBin(bytes);
        mMotions.push_back(Bytes(std::uint32_t(motion.GetKind()), events, bits, bytes.str()));
    }
}

std::string MotionSet::GetBytes() const
{
    return Bytes(Motion::kFileVersion, CountedBytes(mMotions));
}
