/*
 * Checks the exact layout of written XML, that texts survive writing and reading, and the text
 * form of vectors. The documents are built in memory and go through string streams, so no files
 * are needed.
 */
#include "common/code/core/BFXMLWriter.h"

#include "common/code/core/BFXMLVector.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

TEST(BFXMLWriter, WritesOneElementPerLine)
{
    BFXMLWriter file("Preferences");
    // The writer prefers children to a text, so this value must not appear in the output.
    file.GetRoot()->SetValue("dropped, as there are children");
    file.GetRoot()->AddAttributeInt("version", -2);
    file.GetRoot()->AddAttributeFloat("gain", 3.25f);
    BFXMLTag& group = file.GetRoot()->AddChild(BFXMLTag::Create("Group"));
    group.AddChild(BFXMLTag::CreateWithBool("Flag", true));
    // AddChild returns the tag inside the tree, so the attribute can be added after the tag has
    // been handed over. Six digits aren't enough to write 1e8 in full, hence the exponent.
    group.AddChild(BFXMLTag::CreateWithInt("Count", 12)).AddAttributeFloat("big", 1e8f);
    file.GetRoot()->AddChild(BFXMLTag::Create("Empty"));

    std::ostringstream plain;
    file.WriteBool(plain, false);
    EXPECT_EQ(plain.str(), "<Preferences version = \"-2\" gain = \"3.25\">\n"
                           "\t<Group>\n"
                           "\t\t<Flag>TRUE</Flag>\n"
                           "\t\t<Count big = \"1e+08\">12</Count>\n"
                           "\t</Group>\n"
                           "\t<Empty/>\n"
                           "</Preferences>\n");
    std::ostringstream onLines;
    file.WriteBool(onLines, true);
    EXPECT_EQ(onLines.str(), "<Preferences\n\tversion = \"-2\"\n\tgain = \"3.25\">\n"
                             "\t<Group>\n"
                             "\t\t<Flag>TRUE</Flag>\n"
                             "\t\t<Count\n\t\t\tbig = \"1e+08\">12</Count>\n"
                             "\t</Group>\n"
                             "\t<Empty/>\n"
                             "</Preferences>\n");
}

TEST(BFXMLWriter, TextsReadBackUnchanged)
{
    // Each text is awkward in its own way: characters that need escaping, an entity that must not
    // be decoded twice, leading blanks and quotes that the parser would otherwise drop, and
    // characters that are tokens elsewhere.
    for (const char* text :
         {"a \"b\" & <c>", "&amp;", "  two blanks ", "'tis", "''", "\"", "/home/x", "\n", "="}) {
        BFXMLWriter file("File");
        // The same text is tried as an attribute and as content, because the parser reads the two
        // along different paths.
        file.GetRoot()->AddChild(BFXMLTag::CreateWithValue("Text", text)).AddAttribute("a", text);
        std::stringstream stream;
        file.WriteBool(stream, false);
        BFXMLDocument read;
        // Stops the test here on failure, as the lines below dereference the root and its first
        // child.
        ASSERT_TRUE(read.Parse(stream)) << stream.str();
        BFString attribute;
        EXPECT_TRUE(read.GetRoot()->GetFirstChild()->GetAttribute("a", attribute));
        EXPECT_EQ(attribute, text);
        EXPECT_EQ(read.GetRoot()->GetFirstChild()->GetValue(), text);
    }
}

TEST(BFXMLVector, EachNumberEndsWithASemicolon)
{
    BFString text;
    // 0.126 is rounded to two decimals, so a vector doesn't always come back exactly.
    BFVectorToText({1, -2.5f, 0.126f}, text);
    EXPECT_EQ(text, "1.00;-2.50;0.13;");
    // The fourth number is ignored, since reading stops after three components.
    EXPECT_TRUE(BFTextToVector("1.00;-2.50;0.13;9;") == (BFVector3{1, -2.5f, 0.13f}));
    // The x isn't a number and the 5 has no semicolon, so both components are 0.
    EXPECT_TRUE(BFTextToVector("4;x;5") == (BFVector3{4, 0, 0}));
}

} // namespace
