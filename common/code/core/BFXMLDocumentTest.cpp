/*
 * Checks which files the XML reader accepts and what tree it builds from them. Read parses a text
 * and returns the tree as one line made by Show, the error text, or a word for an empty document,
 * so whole results can be compared as strings. Further tests cover the stop name, long tokens,
 * deep nesting, several open documents and randomly damaged input.
 */
#include "common/code/core/BFXMLDocument.h"

#include <gtest/gtest.h>
#include <random>
#include <sstream>

namespace {

// Returns a form such as a{name=value}"text"(child)(child).
std::string Show(const BFXMLTag& tag)
{
    std::ostringstream out;
    out << tag.GetName();
    for (const BFXMLAttribute& attribute : tag.Attributes()) {
        out << '{' << attribute.mName << '=' << attribute.mValue << '}';
    }
    if (!tag.GetValue().IsEmpty()) {
        out << '"' << tag.GetValue() << '"';
    }
    for (const BFXMLTag& child : tag.Children()) {
        out << '(' << Show(child) << ')';
    }
    return out.str();
}

std::string Read(const std::string& text, const char* stopName = nullptr)
{
    std::istringstream in(text);
    BFXMLDocument document;
    if (!document.Parse(in, stopName)) {
        return document.GetErrorText().GetText();
    }
    // A null root here is a success: parsing stopped at the root itself.
    return document.GetRoot() ? Show(*document.GetRoot()) : "nothing";
}

constexpr const char* kSyntaxError = "XML Parse Error - syntax error";
constexpr const char* kUnexpectedEnd = "XML Parse Error - unexpected end of file";

TEST(BFXMLDocument, ReadsTheSubsetThatOurFilesUse)
{
    // Some results differ from full XML: names of end tags are not compared, input after the root
    // is ignored, the last run of text in an element replaces earlier ones, and a comment before
    // the root is an error. Entities are decoded once, so an escaped ampersand in front of lt;
    // stays as text.
    const struct {
        const char* file;
        const char* result;
    } kCases[] = {
        {"<a/>", "a"},
        {" \r\n<a b = \"x y\" c='\"' d=-1/>", kSyntaxError},
        {"<a b = \"x y\" c='\"' d=1.5-e:_ ></a>", "a{b=x y}{c=\"}{d=1.5-e:_}"},
        {"<a b=\"&lt;&amp;lt;&gt;&quot;&apos;&\"/>", "a{b=<&lt;>\"&apos;&}"},
        {"<a> salt  &amp; pepper </a>", "a\"salt  & pepper \""},
        {"<a>one<b/>two<c>3</c></a>", "a\"two\"(b)(c\"3\")"},
        {"<a>'x y' &amp; \"z\"</a>", "a\"x y & \"z\"\""},
        {"<a>/data/=</a>", "a\"/data/=\""},
        {"<a>\xff\xfe</a>", "a\"\xff\xfe\""},
        {"<a><b/><!-- - x > --><c/></a>", "a(b)(c)"},
        {"<100><b></c></a> <<<", "100(b)"},
        {"<!-- x --><a/>", kSyntaxError},
        {"<?xml version=\"1.0\"?><a/>", kSyntaxError},
        {"text<a/>", kSyntaxError},
        {"<a><!-- a -- b --></a>", kSyntaxError},
        {"<a><!-- <b/> --></a>", kSyntaxError},
        {"<a b/>", kSyntaxError},
        {"<a b=></a>", kSyntaxError},
        {"<a / b=\"1\">", kSyntaxError},
        {"", kSyntaxError},
        {"<a><b>text</b>", kUnexpectedEnd},
        {"<a>text", kUnexpectedEnd},
    };
    for (const auto& [file, result] : kCases) {
        EXPECT_EQ(Read(file), result) << file;
    }
}

TEST(BFXMLDocument, StopsAtTheFirstElementWithTheStopName)
{
    const char* const kFile = "<Mission><Name>m01</Name><Setup><Engine x=\"1\"/><a/></Setup><<<";
    // The tree holds what came before Engine, but not Engine itself, and the broken end of the
    // file is not reached.
    EXPECT_EQ(Read(kFile, "Engine"), "Mission(Name\"m01\")(Setup)");
    EXPECT_EQ(Read(kFile, "Mission"), "nothing");
    // Without a match the reader does reach it and fails.
    EXPECT_EQ(Read(kFile, "Absent"), kSyntaxError);
}

TEST(BFXMLDocument, RejectsOverlongTokens)
{
    // The longest token has 65535 characters; one more is an error.
    const std::string longest(65535, 'x');
    EXPECT_EQ(Read("<a b=\"" + longest + "\"/>"), "a{b=" + longest + "}");
    EXPECT_EQ(Read("<a b=\"" + longest + "x\"/>"), kSyntaxError);
    EXPECT_EQ(Read("<" + longest + "x/>"), kSyntaxError);
}

TEST(BFXMLDocument, FindsTagsAndAttributes)
{
    std::istringstream in("<File><Gun name=\"a\" name=\"b\"/><Gun/></File>");
    BFXMLDocument document;
    ASSERT_TRUE(document.Parse(in));
    EXPECT_EQ(document.GetRootTag("file"), nullptr);
    const BFXMLTag* root = document.GetRootTag("File");
    ASSERT_NE(root, nullptr);
    EXPECT_EQ(root->GetChildCount(), 2);
    BFString name;
    EXPECT_TRUE(root->GetFirstChild()->GetAttribute("name", name));
    // Of two attributes with the same name the first counts.
    EXPECT_EQ(name, "a");
    EXPECT_FALSE(root->GetFirstChild()->GetNextSibling()->GetAttribute("name", name));
}

TEST(BFXMLDocument, OpenDocumentsAreIndependent)
{
    std::istringstream outerFile("<Outer><x>1</x></Outer>");
    BFXMLDocument outer;
    ASSERT_TRUE(outer.Parse(outerFile));
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(Read("<Inner a=\"2\"><y/><y/></Inner>"), "Inner{a=2}(y)(y)");
    }
    EXPECT_EQ(Show(*outer.GetRoot()), "Outer(x\"1\")");
}

TEST(BFXMLDocument, NestsWithoutLimit)
{
    std::string file;
    // None of the tags is closed. Both the reading and the release of the tags must get by without
    // using up the call stack.
    for (int i = 0; i < 50000; ++i) {
        file += "<a>";
    }
    EXPECT_EQ(Read(file), kUnexpectedEnd);
}

TEST(BFXMLDocument, SurvivesDamagedFiles)
{
    const std::string kFile = "<F a=\"1\" b='&lt;'><!-- c --><x>t &amp; u</x><y z=_1/><x>'q' r</x></F>";
    // The fixed seed repeats the same damage in each run.
    std::mt19937 random(143);
    int failures = 0;
    for (int round = 0; round < 500; ++round) {
        std::string file = kFile;
        for (int i = 0; i < 3; ++i) {
            file[random() % file.size()] = "<>/='\"&!-a \n\xff"[random() % 13];
        }
        // The length runs up to almost twice the file's size, so about half of the rounds also cut
        // the file short.
        failures += Read(file.substr(0, random() % (2 * file.size()))).starts_with("XML Parse Error - ");
    }
    EXPECT_GT(failures, 250); // the other changes were harmless
}

} // namespace
