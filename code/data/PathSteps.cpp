#include "code/data/PathSteps.h"

namespace {

struct ControlPoints : ByType {
    static void ParseXML(const BFXMLTag& tag, BFBezierPath& path)
    {
        BFString position;
        tag.GetAttribute("Pos", position);
        path.mPoints.Append(BFTextToVector(position));
    }
    static void WriteEach(BFXMLTag& parent, const char* name, const BFBezierPath& path)
    {
        for (const BFVector3& point : path.mPoints) {
            parent.AddChild(BFXMLTag::Create(name)).AddAttribute("Pos", ByType::Print(point));
        }
    }
};

struct PaddedTime : ByType { // followed by two numbers that are always 0
    static void ReadBin(std::istream& in, float& time)
    {
        ByType::ReadBin(in, time);
        ReadBytes<std::uint64_t>(in);
    }
    static void WriteBin(std::ostream& out, float time)
    {
        WriteBytes(out, time);
        WriteBytes(out, std::uint64_t(0));
    }
};

constexpr Form<CameraPathSplineStep> kCameraPoints = {
    .elements{{"Camera", Into<&CameraPathSplineStep::mCameraPoints, Each<std::uint16_t>>}},
};
constexpr Form<CameraPathSplineStep> kSplinePoints = {
    .elements{{"ControlPoint", Into<&CameraPathSplineStep::mSpline, ControlPoints>}},
};

// Returns the two control points between two points of a curve that leaves the first in the given direction.
// The curve arrives at the second as if mirrored half-way.
std::pair<BFVector3, BFVector3> Bend(const BFVector3& from, const BFVector3& direction, const BFVector3& to)
{
    const BFVector3 along = (to - from).GetNormalized();
    return {from + direction, to + direction - 2 * along.Dot(direction) * along};
}

} // namespace

constinit const Form<PathStep> PathStep::kForm = {
    .fields{{"Action", Into<&Self::mAction>}},
    .elements{{"Point", Into<&Self::mPoints, Each<std::uint32_t>>}},
    .binary{Into<&Self::mPoints, Counted<std::uint32_t>>, Into<&Self::mAction, InByte>},
};

constinit const Form<CameraPathPoint> CameraPathPoint::kForm = {
    .fields{{"TransitionTime", Into<&Self::mTransitionTime, Decimals<6>>}},
    .binary{Into<&Self::mTransitionTime, PaddedTime>},
    .ignored{"EaseIn", "EaseOut"},
};

constinit const Form<CameraPathStep> CameraPathStep::kForm = {
    .fields{{"UseCamera", Into<&Self::mUseCamera>}},
    .elements{{"Camera", Into<&Self::mCameraPoints, Each<std::uint16_t>>}},
    .binary{Into<&Self::mCameraPoints, Counted<std::uint16_t>>, Into<&Self::mUseCamera>},
};

constinit const Form<CameraPathSplineStep> CameraPathSplineStep::kForm = {
    .fields{{"UseCamera", Into<&Self::mUseCamera>}},
    .elements{
        {"CameraPoints", Within<kCameraPoints>},
        {"SplinePoints", Within<kSplinePoints>},
    },
    .binary{Within<kCameraPoints>, Into<&Self::mSpline>, Into<&Self::mUseCamera>},
};

void CameraPath::InsertPointAt(std::uint32_t index, const CameraPathPoint& point)
{
    mCameraPoints.InsertAt(std::min(index, mCameraPoints.GetSize()), point);
}

void CameraPath::RemovePointAt(std::uint32_t index)
{
    mCameraPoints.RemoveAt(index);
}

float CameraPath::TotalTransitionTime() const
{
    return mCameraPoints.IsEmpty() ? 0
                                   : CameraPath::GetTransitionTimeUpTo(mCameraPoints.GetSize()) -
                                         mCameraPoints[0].mTransitionTime;
}

float CameraPath::GetTransitionTimeUpTo(std::uint32_t count) const
{
    float time = 0;
    for (std::uint32_t i = 0; i < std::min(count, mCameraPoints.GetSize()); ++i) {
        time += mCameraPoints[i].mTransitionTime;
    }
    return time;
}

float CameraPath::GetLengthUpTo(std::uint32_t count) const
{
    float length = 0;
    for (std::uint32_t i = 1; i < mCameraPoints.GetSize() && i <= count; ++i) {
        length += BFVector3::Distance(mCameraPoints[i - 1].mPos, mCameraPoints[i].mPos);
    }
    return length;
}

float CameraPath::GetTotalLength() const
{
    return mCameraPoints.GetSize() < 2 ? 1 : CameraPath::GetLengthUpTo(mCameraPoints.GetSize());
}

void CameraPathSplineStep::ParseXML(const BFXMLTag& tag)
{
    SetupKind::ParseXML(tag);
    CheckSpline();
}

void CameraPathSplineStep::ReadBin(std::istream& in)
{
    SetupKind::ReadBin(in);
    CheckSpline();
}

// A file may have too many or too few control points for its cameras: then they are rebuilt.
void CameraPathSplineStep::CheckSpline()
{
    const std::uint32_t count = mCameraPoints.GetSize();
    if (mSpline.mPoints.GetSize() != (count == 0 ? 0 : count * 3 - 2)) {
        mSpline.mPoints.SetSize(0);
        for (std::uint32_t i = 0; i < count; ++i) {
            AddControls(i, i, mCameraPoints[i].mPos);
        }
    }
    mSpline.RebuildLengths();
}

void CameraPathSplineStep::InsertPointAt(std::uint32_t index, const CameraPathPoint& point)
{
    const std::uint32_t count = mCameraPoints.GetSize();
    CameraPath::InsertPointAt(index, point);
    AddControls(std::min(index, count), count, point.mPos);
    mSpline.RebuildLengths();
}

void CameraPathSplineStep::AddControls(std::uint32_t index, std::uint32_t count, const BFVector3& added)
{
    auto& controls = mSpline.mPoints.Items();
    if (count == 0) {
        controls = {added};
    } else if (index == count) {
        const BFVector3 last = controls.back();
        const BFVector3 direction = count == 1 ? (added - last) / 3 : last - controls[controls.size() - 2];
        const auto [first, second] = Bend(last, direction, added);
        controls.insert(controls.end(), {first, second, added});
    } else if (index == 0) {
        const BFVector3 next = controls.front();
        const BFVector3 direction = count == 1 ? (added - next) / 3 : next - controls[1];
        const auto [second, first] = Bend(next, direction, added);
        controls.insert(controls.begin(), {added, first, second});
    } else {
        const std::uint32_t before = index * 3 - 3;
        const BFVector3 direction = (controls[before + 3] - controls[before]) / 6;
        controls.insert(controls.begin() + before + 2, {added - direction, added, added + direction});
    }
}

void CameraPathSplineStep::RemovePointAt(std::uint32_t index)
{
    const std::uint32_t count = mCameraPoints.GetSize();
    if (index >= count) {
        return;
    }
    CameraPath::RemovePointAt(index);

    // Removes the point and the control points on either side of it; at an end, the two next to it.
    auto& controls = mSpline.mPoints.Items();
    const std::uint32_t first = index == 0 ? 0 : index * 3 - (index == count - 1 ? 2 : 1);
    controls.erase(controls.begin() + first, controls.begin() + std::min(first + 3, count * 3 - 2));
    mSpline.RebuildLengths();
}

float CameraPathSplineStep::GetTransitionTimeUpTo(std::uint32_t count) const
{
    return CameraPath::GetTransitionTimeUpTo(count / 3);
}

float CameraPathSplineStep::GetLengthUpTo(std::uint32_t count) const
{
    return mSpline.GetLengthBetween(0, float(count / 3));
}
