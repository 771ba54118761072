/*
 * Reads, writes and scales a ragdoll. ReadBin and WriteBin walk the same fields in the same order,
 * so a change to one needs its counterpart in the other. Joints take two passes, their loose
 * limits coming last in joint order, and so the second count must equal the first.
 */
#include "common/code/animation/RagdollTemplate.h"

#include "common/code/core/BFBinaryStream.h"

#include <algorithm>

void RagdollTemplate::ReadBin(std::istream& in)
{
    // Sizes in bytes. A joint holds two numbers, two axes and five limits: 8 + 24 + 20 = 52. A
    // body has 32 bytes besides its name, which leaves 4 for that.
    constexpr std::uint32_t kSmallestBody = 36, kJointSize = 52, kLimitsSize = 20;
    ReadBytes<std::uint32_t>(in);
    bodies.resize(ReadCount(in, kSmallestBody));
    for (Body& body : bodies) {
        body.bone.ReadBin(in);
        ReadBytes(in, body.from);
        ReadBytes(in, body.to);
        ReadBytes(in, body.radius);
        ReadBytes(in, body.mass);
    }
    joints.resize(ReadCount(in, kJointSize));
    for (Joint& joint : joints) {
        ReadBytes(in, joint.body);
        ReadBytes(in, joint.parent);
        ReadBytes(in, joint.twist);
        ReadBytes(in, joint.hinge);
        ReadBytes(in, joint.stiff);
    }
    const auto isBody = [this](std::int32_t number) { return number >= 0 && number < int(bodies.size()); };
    // With 3 bodies, the numbers 0 to 2 pass, and no joint may tie a body to itself.
    const bool fits =
        ReadCount(in, kLimitsSize) == joints.size() && std::ranges::all_of(joints, [&](const Joint& joint) {
            return isBody(joint.body) && isBody(joint.parent) && joint.body != joint.parent;
        });
    if (!fits) {
        // Both lists stay filled, so the caller has to test the stream before using them.
        in.setstate(std::ios::failbit);
    }
    for (Joint& joint : joints) {
        ReadBytes(in, joint.loose);
    }
}

void RagdollTemplate::WriteBin(std::ostream& out) const
{
    WriteBytes(out, std::uint32_t(0));
    WriteBytes(out, std::uint32_t(bodies.size()));
    for (const Body& body : bodies) {
        body.bone.WriteBin(out);
        WriteBytes(out, body.from);
        WriteBytes(out, body.to);
        WriteBytes(out, body.radius);
        WriteBytes(out, body.mass);
    }
    WriteBytes(out, std::uint32_t(joints.size()));
    for (const Joint& joint : joints) {
        WriteBytes(out, joint.body);
        WriteBytes(out, joint.parent);
        WriteBytes(out, joint.twist);
        WriteBytes(out, joint.hinge);
        WriteBytes(out, joint.stiff);
    }
    WriteBytes(out, std::uint32_t(joints.size()));
    for (const Joint& joint : joints) {
        WriteBytes(out, joint.loose);
    }
}

void RagdollTemplate::Scale(float scale)
{
    // Mass is kept, and joints hold just axes and angles. Calls add up: scaling by 2 twice gives
    // 4.
    for (Body& body : bodies) {
        body.from *= scale;
        body.to *= scale;
        body.radius *= scale;
    }
}
