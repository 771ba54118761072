#pragma once

#include "common/code/core/BFXMLTag.h"

#include <array>
#include <istream>
#include <string>

// Reads the XML in our files: nested elements with attributes and texts, comments inside elements and the
// entities &amp; &lt; &gt; &quot;. Declarations, DOCTYPE and CDATA aren't supported, and the names of end
// tags aren't checked.
class BFXMLParser {
public:
    BFXMLParser(std::istream& in, const char* stopName) : mInput(in), mStopName(stopName ? stopName : "") {}
    BFXMLTagPtr Parse(); // after an error, the part of the tree read so far
    const char* GetErrorText() const { return mErrorText; }

private:
    enum class Token {
        Name,
        Quoted,
        TagStart,    // <
        EndTagStart, // </
        TagEnd,      // >
        EmptyTagEnd, // />
        Equals,
        Comment,
        Declaration, // <! that doesn't start a comment
        Bad,
        Other, // end of input, or a character that starts no token; it isn't consumed
    };

    bool ParseStartTag(BFXMLTag& tag); // true when content follows
    void ParseAttribute(BFXMLTag& tag, Token name);
    void ParseContent(BFXMLTag& root);
    void ParseEndTag();

    Token NextToken();
    void ReadName();
    void ReadQuoted();
    void ReadText(BFXMLTag& tag);
    bool ReadComment();
    void SkipBlanks();
    void Fail(const char* text);
    bool HasFailed() const { return *mErrorText != '\0'; }

    static constexpr int kEnd = -1;
    int Peek() { return mNext < mFilled || FillBuffer() ? std::uint8_t(mBuffer[mNext]) : kEnd; }
    int Take();
    bool Accept(char character);
    bool FillBuffer();

    std::istream& mInput;
    std::string mStopName;
    bool mStopped = false;
    const char* mErrorText = "";
    std::string mText; // the current token
    std::array<char, 16384> mBuffer;
    std::size_t mNext = 0;
    std::size_t mFilled = 0;
};
