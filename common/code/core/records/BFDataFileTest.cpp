#include "common/code/core/records/BFDataFile.h"

#include "code/data/StringHash.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/records/XMLFile.h"
#include "platform/os/TestFolder.h"

#include <gtest/gtest.h>

namespace {

struct PlainFile : BFDataFile {
    PlainFile() : BFDataFile(1) {}
    std::uint16_t GetClassID() const override { return 0; }
    const char* GetClassName() const override { return "PlainFile"; }
    void ResetToDefaults() override {}
};

TEST(BFDataFile, PathsFromOtherMachinesStayInTheFolder)
{
    const TestFolder folder;
    BFFileSystem::Get().BuildRoots("data/");
    const std::string own = folder.GetPath() + "data/equip/m9.gun";
    const struct {
        std::string sent, path;
    } kCases[] = {
        {"data/equip/M9.gun", "data/equip/M9.gun"},
        {own, own},
        {"/srv/game/data/equip/m9.gun", "m9.gun"},
        {"data/../../m9.gun", "m9.gun"},
        {"c:\\game\\m9.gun", "m9.gun"},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.sent);
        std::stringstream stream;
        WriteBytes(stream, 2.5f);
        BFString(c.sent).WriteBin(stream);
        BFString("../M9.gun").WriteBin(stream);
        PlainFile file;
        file.ReadBin(stream);
        EXPECT_EQ(file.GetPath().View(), c.path);
        EXPECT_EQ(file.GetKey(), "m9.gun");
        EXPECT_EQ(file.mVersion, 2.5f);
    }
}

TEST(XMLFile, ReadsWhatEditorsAndAuthorsWrite)
{
    const TestFolder folder;
    BFXMLDocument document;
    TestFolder::Write("kit.xml", "\xEF\xBB\xBF<?xml version=\"1.0\"?>\r\n<!-- <Kit> -->\r\n"
                                 "<Kit><!-- <Gun/> -->J\xC3\xBCrgen \xE2\x98\x85</Kit>");
    EXPECT_EQ(ReadXMLFile("kit.xml", "Kit", document), "");
    EXPECT_EQ(document.GetRoot()->GetValue(), "J\xFCrgen \xE2\x98\x85");
    TestFolder::Write("kit.xml", "<Kit>\xC2\xB3\xED</Kit>"); // for a mod's own fonts
    EXPECT_EQ(ReadXMLFile("kit.xml", "Kit", document), "");
    EXPECT_EQ(document.GetRoot()->GetValue(), "\xC2\xB3\xED");
    BFXMLWriter copy("J\xFCrgen");
    EXPECT_EQ(WriteXMLFile("copy.xml", copy), "");
    EXPECT_EQ(TestFolder::Read("copy.xml"), "<J\xC3\xBCrgen/>\n");

    TestFolder::Write("kit.xml", "<Kit><!-- <Gun/></Kit>");
    EXPECT_EQ(ReadXMLFile("kit.xml", "Kit", document), "XML Parse Error - syntax error in file: kit.xml");
}

TEST(StringHash, AgreesWithPublishedValues)
{
    EXPECT_EQ(BFStringHash("hello"), 99162322);
    EXPECT_EQ(HashDJB("hello"), 261238937);
    EXPECT_EQ(HashSDBM("hello"), 684824882);
    EXPECT_EQ(HashOneAtATime("The quick brown fox jumps over the lazy dog"), 0x519e91f5);
    EXPECT_EQ(HashELF("hello"), 0x6EC32F);
    EXPECT_EQ(HashAP("a"), 97);
    EXPECT_EQ(HashAP("ab"), 0x7FFCF7FF);
    EXPECT_NE(BFStringHash("\xE9"), 0xE9); // a signed character
}

} // namespace
