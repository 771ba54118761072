/*
 * Sends mission objects through their text and binary forms and checks what comes back. Parse
 * builds an object from XML, Print and GetBytes write one as a string, and Read builds one from
 * bytes, so a test can compare whole objects at once. TestCopies joins these helpers into a round
 * trip for a tree of tags. The other tests cover defaults, odd or damaged input, the shapes of
 * zones and the control points of camera splines.
 */
#include "code/data/PathSteps.h"
#include "code/data/SetupObjectFactory.h"
#include "code/data/SoundEntries.h"
#include "common/code/core/BFXMLDocument.h"
#include "common/code/core/records/TestLog.h"
#include "platform/os/TestFolder.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;
using ObjectPtr = std::unique_ptr<SetupObject>;

// Calls itself for the children but writes no closing tags, so the expected texts below have none
// either.
std::string Print(const BFXMLTag& tag)
{
    std::string text = "<" + std::string(tag.GetName());
    for (const BFXMLAttribute& attribute : tag.Attributes()) {
        text += " " + std::string(attribute.mName) + "='" + std::string(attribute.mValue) + "'";
    }
    text += ">";
    for (const BFXMLTag& child : tag.Children()) {
        text += Print(child);
    }
    return text;
}

std::string Print(const SetupObject& object)
{
    const BFXMLTagPtr tag = BFXMLTag::Create(object.GetTagName());
    object.WriteXML(*tag);
    return Print(*tag);
}

std::string GetBytes(const SetupObject& object)
{
    std::ostringstream out;
    object.WriteBin(out);
    return out.str();
}

// The caller names the kind, as an object must exist before ReadBin can fill it. A stream that
// ends right after the last field still counts as good; reading past its end makes it fail.
ObjectPtr Read(SetupType type, const std::string& bytes, bool complete)
{
    ObjectPtr object = SetupObjectFactory::Create(type);
    std::istringstream in(bytes);
    object->ReadBin(in);
    EXPECT_EQ(bool(in), complete);
    return object;
}

ObjectPtr Parse(const BFXMLTag& tag)
{
    const bool isUnmapped = tag.GetName() == "SoftBodyObject";
    ObjectPtr object = SetupObjectFactory::Create(isUnmapped ? SetupType::SoftBodyObject
                                                             : SetupObject::GetTypeByName(tag.GetName()));
    if (object) {
        object->ParseXML(tag);
    }
    return object;
}

ObjectPtr Parse(const std::string& text)
{
    std::istringstream in(text);
    BFXMLDocument document;
    // EXPECT instead of ASSERT, because GoogleTest allows fatal checks only in functions that
    // return void.
    EXPECT_TRUE(document.Parse(in)) << text;
    return Parse(*document.GetRoot());
}

int TestCopies(const BFXMLTag& tag) // checks every object in the tag; returns their number
{
    int count = 0;
    if (const ObjectPtr object = Parse(tag)) {
        SCOPED_TRACE(Print(tag));
        const SetupType type = object->GetType();
        const std::string bytes = GetBytes(*object);
        const ObjectPtr received = Read(type, bytes, true);
        // Bytes that ReadBin skips without failing the stream are found here, when the object is
        // written again.
        EXPECT_EQ(GetBytes(*received), bytes);
        if (type != SetupType::Plan) { // "Assigned" isn't in binary streams
            EXPECT_EQ(Print(*received), Print(*object));
        }
        // One byte less must fail the stream, which shows that the last field is read to its end.
        Read(type, bytes.substr(0, bytes.size() - 1), false);

        const ObjectPtr copy = SetupObjectFactory::Create(type);
        copy->CopyFrom(*object);
        // Only the sizes are compared, so a copy may differ in its values but must take as many
        // bytes.
        EXPECT_EQ(GetBytes(*copy).size(), bytes.size());
        EXPECT_EQ(SetupObjectFactory::Create(type)->GetTypeName(), copy->GetTypeName());
        ++count;
    }
    for (const BFXMLTag& child : tag.Children()) {
        count += TestCopies(child);
    }
    return count;
}

TEST(SetupObject, EveryKindSurvivesABinaryRoundTrip)
{
    const TestLog log;
    std::ifstream in("code/data/MissionFileTest.mis");
    BFXMLDocument document;
    ASSERT_TRUE(document.Parse(in));
    // The lower limit matters: if no tag gave an object, TestCopies would check nothing and still
    // pass.
    EXPECT_GT(TestCopies(*document.GetRoot()), 55);
}

// Each case pairs a text with the exact XML that comes back. A zone without a name gets 'no name',
// while an empty name isn't written. A number counts only if a semicolon follows, so Pos0 '1;2;3'
// loses its 3; nan becomes 0. The waypoint keeps 8 of 10 links, and the plan keeps only the last
// of its three children.
TEST(SetupObject, ReadsOlderAndHandWrittenFiles)
{
    const struct {
        std::string text, written;
    } kCases[] = {
        {"<Zone/>",
         "<Zone ScriptId='0' Name='no name' Type='0' Pos0='0.00;0.00;0.00;' Pos1='0.00;0.00;0.00;' "
         "Insertion='0' Extraction='0' DeathDirection='0' MPSide='1'>"},
        {"<Zone Name='' Grounded='1' Pos0='1;2;3' Pos1='1;nan;3;4;5;'/>",
         "<Zone ScriptId='0' Type='0' Pos0='1.00;2.00;0.00;' Pos1='1.00;0.00;3.00;' Insertion='0' "
         "Extraction='0' DeathDirection='0' MPSide='1'>"},
        {"<Waypoint Name='' Action='0' Text='a' Links='1;2;3;4;5;6;7;8;9;10;'/>",
         "<Waypoint ScriptId='0' VeskId='-1' Pos='0.00;0.00;0.00;' Links='1;2;3;4;5;6;7;8;'>"},
        {"<CoverPoint Name='' PeekDirOverride='2' PeekDir='1'/>",
         "<CoverPoint ScriptId='0' Pos='0.00;0.00;0.00;' Facing='0.00' Room='0' HalfArc='0.70' CoverType='0' "
         "PeekDirOverride='2' PeekDir='2' LeftBoundry='0.00;0.00;0.00;' RightBoundry='0.00;0.00;0.00;'>"},
        {"<Actor Name='' Owner='3' Difficulty='4' ModelFile='a.cms'/>",
         "<Actor ScriptId='0' Hidden='0'><ActorSpawnData><ActorSpawnData ModelFile='a.cms' GameFile='' "
         "WeaponFile='' Difficulty='4' SpawnSet='A'><ActorPositions><Position Pos='0.00;0.00;0.00;' "
         "Facing='0.00'>"},
        {"<MissionObject Name='' Type='2' ModelFile='Model\\Box.pob' Facing='' visualType='C4'/>",
         "<MissionObject ScriptId='0' Type='2' ModelFile='box.pob' Pos='0.00;0.00;0.00;' "
         "Facing='0.00;0.00;0.00;1.00;' ManipulationTime='0'>"},
        {"<SoundZone Name='' roomTone=''/>",
         "<SoundZone ScriptId='0' Pos0='0.00;0.00;0.00;' Pos1='0.00;0.00;0.00;' reverb='0' "
         "roomTone='<invalid>' IsTransitionZone='0'>"},
        {"<Plan Name='' VeskId='3'><Zone/><EnterVehicle/><Wait Time='2'/></Plan>",
         "<Plan VeskId='3' ScriptId='0' Assigned='0'><Wait Time='2.00'>"},
    };
    for (const auto& c : kCases) {
        EXPECT_EQ(Print(*Parse(c.text)), c.written);
    }
    const TestLog log;
    Parse("<Wait ScriptId='3'/>");
    EXPECT_THAT(TestLog::Take(), HasSubstr("SetupObject::XMLParseAttribute | 163] "
                                           "!!!Invalid XML attribute: ScriptId with value: 3"));
    // Numbers without a class must give null, which Parse checks before it uses the object.
    for (const int number : {-1, 10, 26, 31, 44, 60}) {
        EXPECT_EQ(SetupObjectFactory::Create(SetupType(number)), nullptr);
    }
}

// Changes one byte of a good stream and expects the read to fail. The offsets follow from the
// order and size of the fields, so a change to a binary form moves them.
TEST(SetupObject, RejectsInvalidReferences)
{
    const struct {
        const char* text;
        std::size_t place; // offset of the byte to damage; the ids take 12 bytes without a name
        char value;
    } kCases[] = {
        {"<Waypoint Name=''/>", 24, 9},                 // links
        {"<Plan Name=''><Wait/></Plan>", 16, 15},       // the kind of a step
        {"<SpawnArea Name='' SpawnCount='1'/>", 64, 1}, // the chosen area
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.text);
        const ObjectPtr object = Parse(c.text);
        std::string bytes = GetBytes(*object);
        bytes[c.place] = c.value;
        Read(object->GetType(), bytes, false);
    }
}

// The corners are out of order, with x going from 4 to 1, so the zone must sort them. The
// rectangle ignores height and accepts low, while the box needs z from 1 to 3. The circle is
// centered on mPos0; the positions are 3 and 4 apart, thus 5 on the ground, so far at distance 4
// is in and outside at 6 is not.
TEST(SetupFileZoneEntry, ContainedPointsDependOnItsType)
{
    SetupFileZoneEntry zone;
    zone.mPos0 = {4, 2, 1};
    zone.mPos1 = {1, 6, 3};
    const BFVector3 low = {2, 3, 0}, inside = {2, 3, 2}, far = {8, 2, 2}, outside = {10, 2, 2};
    const struct {
        int type;
        BFVector3 center;
        bool low, inside, far;
    } kCases[] = {
        {SetupFileZoneEntry::kRectangle, {2.5f, 4, 2}, true, true, false},
        {SetupFileZoneEntry::kCircle, {4, 2, 1}, true, true, true},
        {SetupFileZoneEntry::kBox, {2.5f, 4, 2}, false, true, false},
        {3, {4, 2, 1}, false, false, false},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.type);
        zone.mZoneType = c.type;
        EXPECT_EQ(zone.GetCenter(), c.center);
        EXPECT_EQ(zone.Contains(low), c.low);
        EXPECT_EQ(zone.Contains(inside), c.inside);
        EXPECT_EQ(zone.Contains(far), c.far);
        EXPECT_FALSE(zone.Contains(outside));
    }
}

CameraPathPoint At(float x, float y)
{
    CameraPathPoint point;
    point.mPos = {x, y, 0};
    return point;
}

TEST(CameraPathSplineStep, KeepsItsCurveSmooth)
{
    // Points on a straight line, added in every way, give a straight curve that never turns back.
    CameraPathSplineStep step;
    step.AppendPoint(At(3, 0));
    step.AppendPoint(At(6, 0));
    step.PrependPoint(At(0, 0));
    step.AppendPoint(At(12, 0));
    // Index 2 is the point at x = 6 by now, since PrependPoint has moved the others up by one.
    step.InsertPointAfter(2, At(9, 0));
    // Five camera points have 4 gaps with 2 control points each: 5 * 3 - 2 = 13 points in the
    // spline.
    ASSERT_EQ(step.GetPointCount(), 13);
    for (std::uint32_t i = 1; i < step.GetPointCount(); ++i) {
        EXPECT_GT(step.mSpline.mPoints[i].x, step.mSpline.mPoints[i - 1].x) << i;
    }
    for (std::uint32_t i = 0; i < step.mCameraPoints.GetSize(); ++i) {
        EXPECT_EQ(step.mSpline.mPoints[i * 3], step.mCameraPoints[i].mPos);
    }
    EXPECT_NEAR(step.GetTotalLength(), 12, 0.01f);
    EXPECT_NEAR(step.GetLengthUpTo(6), 6, 0.01f);
    // Spline point 6 is camera point 2, at x = 6 and two of the four gaps from the start, hence
    // half the total time.
    EXPECT_EQ(step.GetTransitionTimeUpTo(6), 2);
    EXPECT_EQ(step.TotalTransitionTime(), 4);

    // Takes away the last point, a middle one and the first, tries 9, which is past the end, and
    // then empties the step.
    for (const std::uint32_t index : {4, 1, 0, 9, 1, 0}) {
        step.RemovePointAt(index);
        const std::uint32_t count = step.mCameraPoints.GetSize();
        // No points need a case of their own, as 0 * 3 - 2 would wrap around in unsigned
        // arithmetic.
        ASSERT_EQ(step.GetPointCount(), count == 0 ? 0 : count * 3 - 2);
        for (std::uint32_t i = 0; i < count; ++i) {
            EXPECT_EQ(step.mSpline.mPoints[i * 3], step.mCameraPoints[i].mPos);
        }
    }
    EXPECT_EQ(CameraPathStep().GetTotalLength(), 1);
}

// Two camera points need two control points between them, but the text has only one. The expected
// pair lies at one and two thirds of the way from 0 to 3, not at the given 9;9;9.
TEST(CameraPathSplineStep, RebuildsMissingControlPoints)
{
    const ObjectPtr step =
        Parse("<CameraPathSpline><CameraPoints><Camera Pos='0;0;0;'/><Camera Pos='3;0;0;'/>"
              "</CameraPoints><SplinePoints><ControlPoint Pos='9;9;9;'/></SplinePoints>"
              "</CameraPathSpline>");
    EXPECT_THAT(Print(*step),
                HasSubstr("<ControlPoint Pos='1.00;0.00;0.00;'><ControlPoint Pos='2.00;0.00;0.00;'>"));
}

} // namespace
