#include "common/code/core/records/DataRecord.h"

#include "common/code/core/BFArray.h"
#include "common/code/core/BFXMLWriter.h"
#include "common/code/core/records/TestLog.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

enum class Colour : std::uint8_t { Red, Green, Other };

} // namespace
template <> inline constexpr Vocabulary kVocabulary<Colour> = {{"red", "green"}, 2};
namespace {

struct Lamp : DataRecord<Lamp> {
    static const Form<Lamp> kForm;
    bool IsOn() const { return mPower != 0; }

    Colour mColour = Colour::Red;
    std::int32_t mNameId = -1, mPower = 0;
    BFVector3 mPlace;
    BFString mNote;
    std::array<float, 2> mRange = {1, 2};
    BFArray<std::int32_t> mRooms;
};

constexpr Form<Lamp> kLight = {
    .fields{{"near", Into<&Lamp::mRange, At<0>>}, {"far", Into<&Lamp::mRange, At<1, Decimals<2>>>}}};
constinit const Form<Lamp> Lamp::kForm = {
    .fields{
        {"colour", Into<&Lamp::mColour>},
        {"NameId", Into<&Lamp::mNameId>, "-1"},
        {"power", Into<&Lamp::mPower, InByte>},
        {"place", Into<&Lamp::mPlace>},
    },
    .elements{
        {"Note", Into<&Lamp::mNote>, ""},
        {"Light", Within<kLight>, &Lamp::IsOn},
    },
    .binary{Into<&Lamp::mPower, InByte>, Into<&Lamp::mColour>, Within<kLight>,
            Into<&Lamp::mRooms, Counted<std::uint16_t>>},
    .unknown{"Lamp::ParseXML", "Unknown attribute ", "Unknown tag "},
};

std::string Write(const Lamp& lamp)
{
    BFXMLWriter document("Lamp");
    lamp.WriteXML(*document.GetRoot());
    std::ostringstream out;
    document.WriteBool(out, false);
    return out.str();
}

TEST(DataRecord, ReadsAndWritesTheFieldsOfItsForm)
{
    const TestLog log;
    Lamp lamp;
    EXPECT_EQ(Write(lamp), "<Lamp colour = \"red\" power = \"0\" place = \"0.00;0.00;0.00;\"/>\n");

    std::istringstream in(R"(<Lamp colour="GREEN" power=" +260W" size="3" place="1;2;3;">
        <Light far="-1.5e1"/><Note>by the door</Note><Bulb/></Lamp>)");
    BFXMLDocument document;
    ASSERT_TRUE(document.Parse(in));
    lamp.ParseXML(*document.GetRoot());
    const std::string records = TestLog::Take();
    EXPECT_NE(records.find("Unknown attribute size\n"), std::string::npos);
    EXPECT_NE(records.find("Unknown tag Bulb\n"), std::string::npos);
    EXPECT_EQ(Write(lamp), "<Lamp colour = \"green\" power = \"260\" place = \"1.00;2.00;3.00;\">\n"
                           "\t<Note>by the door</Note>\n"
                           "\t<Light near = \"1\" far = \"-15.00\"/>\n"
                           "</Lamp>\n");

    lamp.mRooms.Append(7);
    std::stringstream stream;
    lamp.WriteBin(stream);
    EXPECT_EQ(stream.str(), std::string("\4\1\0\0\x80\x3F\0\0\x70\xC1\1\0\7\0\0\0", 16));
    Lamp copy;
    copy.ReadBin(stream);
    EXPECT_TRUE(stream);
    EXPECT_EQ(copy.mPower, 4); // the form stores only one byte
    EXPECT_EQ(copy.mRooms.GetSize(), 1);
}

TEST(DataRecord, SurvivesInvalidBinaryData)
{
    Lamp lamp;
    std::istringstream strange(std::string("\0\x63\0\0\0\0\0\0\0\0\0\0", 12));
    lamp.ReadBin(strange);
    EXPECT_TRUE(strange);
    EXPECT_EQ(lamp.mColour, Colour::Other);
    std::istringstream infinite(std::string("\0\0\0\0\x80\x7F\0\0\0\0\0\0", 12));
    lamp.ReadBin(infinite);
    EXPECT_FALSE(infinite);
    std::istringstream endless(std::string("\0\0\0\0\0\0\0\0\0\0\xFF\xFF\1\0\0\0", 16));
    lamp.ReadBin(endless);
    EXPECT_FALSE(endless);
    EXPECT_LE(lamp.mRooms.GetSize(), 2);
}

} // namespace
