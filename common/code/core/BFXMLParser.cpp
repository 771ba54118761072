/*
 * Turns a character stream into a tree of BFXMLTag objects in one pass. Parse reads the root's
 * start tag and leaves the rest to ParseContent, which keeps a stack of the open elements. Both
 * draw on NextToken, which leaves a token's text in mText until the next call, while Peek and Take
 * fetch single characters from a buffer that refills itself. Errors aren't thrown: Fail records a
 * message, the loops stop on it, and the tree built so far, if there is one, is still returned.
 */
#include "common/code/core/BFXMLParser.h"

#include <algorithm>
#include <cctype>
#include <string_view>
#include <utility>
#include <vector>

namespace {

constexpr const char* kSyntaxError = "XML Parse Error - syntax error";
constexpr const char* kUnexpectedEnd = "XML Parse Error - unexpected end of file";
constexpr std::size_t kLongestToken = 65535;

bool IsBlank(int character)
{
    return character == ' ' || character == '\t' || character == '\n' || character == '\r';
}

// Digits can start a name too, so the unquoted value in volume=7 is a Name token, whereas -7 needs
// quotes. The test for > 0 keeps kEnd away from isalnum.
bool StartsName(int character)
{
    return character > 0 && (std::isalnum(character) || character == ':' || character == '_');
}

// Writes the result over the same string, which works because each entity is longer than its
// replacement, so "to" never passes "from". Decoded characters aren't looked at again: "&amp;lt;"
// becomes "&lt;", not '<'. An unknown entity stays as it is.
void DecodeEntities(std::string& text)
{
    static constexpr std::pair<std::string_view, char> kEntities[] = {
        {"&amp;", '&'}, {"&lt;", '<'}, {"&gt;", '>'}, {"&quot;", '"'}};
    std::size_t from = text.find('&');
    if (from == std::string::npos) {
        return;
    }
    std::size_t to = from;
    while (from < text.size()) {
        const std::string_view rest = std::string_view(text).substr(from);
        const auto entity =
            std::ranges::find_if(kEntities, [rest](const auto& e) { return rest.starts_with(e.first); });
        const bool found = entity != std::end(kEntities);
        text[to++] = found ? entity->second : text[from];
        from += found ? entity->first.size() : 1;
    }
    text.resize(to);
}

} // namespace

BFXMLTagPtr BFXMLParser::Parse()
{
    if (NextToken() != Token::TagStart) {
        Fail(kSyntaxError);
        return nullptr;
    }
    BFXMLTagPtr root = BFXMLTag::Create();
    // False can mean an empty element, an error or the stop name. Only the stop name gives null
    // here; after an error the caller still gets the root.
    if (ParseStartTag(*root)) {
        ParseContent(*root);
    } else if (mStopped) {
        return nullptr;
    }
    return root;
}

bool BFXMLParser::ParseStartTag(BFXMLTag& tag)
{
    if (NextToken() != Token::Name) {
        Fail(kSyntaxError);
        return false;
    }
    if (mText == mStopName) {
        mStopped = true;
        return false;
    }
    tag.SetName(mText);
    while (!HasFailed()) {
        const Token token = NextToken();
        if (token == Token::TagEnd || token == Token::EmptyTagEnd) {
            return token == Token::TagEnd;
        }
        ParseAttribute(tag, token);
    }
    return false;
}

void BFXMLParser::ParseAttribute(BFXMLTag& tag, Token name)
{
    // Copied, because the next call of NextToken clears mText.
    BFString nameText = mText;
    if (name == Token::Bad || NextToken() != Token::Equals) {
        Fail(kSyntaxError);
        return;
    }
    const Token value = NextToken();
    if (value != Token::Quoted && value != Token::Name) {
        Fail(kSyntaxError);
        return;
    }
    tag.AddAttribute(std::move(nameText), mText);
}

void BFXMLParser::ParseContent(BFXMLTag& root)
{
    std::vector<BFXMLTag*> open = {&root}; // instead of recursion: files can nest to any depth
    while (!open.empty() && !HasFailed()) {
        SkipBlanks();
        if (Peek() == kEnd) {
            Fail(kUnexpectedEnd);
        } else if (Peek() != '<') {
            // Leading blanks are already skipped. A later text in the same element replaces an
            // earlier one, as SetValue doesn't append.
            ReadText(*open.back());
        } else if (const Token token = NextToken(); token == Token::TagStart) {
            BFXMLTagPtr child = BFXMLTag::Create();
            const bool hasContent = ParseStartTag(*child);
            if (mStopped) {
                return;
            }
            // A child whose start tag failed is added as well. The pointers in "open" stay valid,
            // because a tag keeps its address when its parent takes it over.
            BFXMLTag& added = open.back()->AddChild(std::move(child));
            if (hasContent) {
                open.push_back(&added);
            }
        } else if (token == Token::EndTagStart) {
            ParseEndTag();
            // Popping the root ends the loop, so nothing after its end tag is parsed.
            open.pop_back();
        } else if (token == Token::Declaration) {
            ReadText(*open.back());
        } else if (token != Token::Comment) {
            Fail(kSyntaxError);
        }
    }
}

void BFXMLParser::ParseEndTag()
{
    if (NextToken() != Token::Name || NextToken() != Token::TagEnd) {
        Fail(kSyntaxError);
    }
}

BFXMLParser::Token BFXMLParser::NextToken()
{
    mText.clear();
    SkipBlanks();
    const int next = Peek();
    if (StartsName(next)) {
        ReadName();
        return Token::Name;
    }
    switch (next) {
    case '"':
    case '\'':
        ReadQuoted();
        return Token::Quoted;
    case '=':
        Take();
        return Token::Equals;
    case '>':
        Take();
        return Token::TagEnd;
    case '/':
        Take();
        return Accept('>') ? Token::EmptyTagEnd : Token::Bad;
    case '<':
        Take();
        if (Accept('/')) {
            return Token::EndTagStart;
        }
        if (!Accept('!')) {
            return Token::TagStart;
        }
        if (Take() != '-' || !Accept('-')) {
            return Token::Declaration;
        }
        return ReadComment() ? Token::Comment : Token::Bad;
    default:
        return Token::Other;
    }
}

void BFXMLParser::ReadName()
{
    while (StartsName(Peek()) || Peek() == '-' || Peek() == '.') {
        mText += char(Take());
    }
    if (mText.size() > kLongestToken) {
        Fail(kSyntaxError);
    }
}

void BFXMLParser::ReadQuoted()
{
    const int quote = Take();
    for (int next = Take(); next != quote && next != kEnd; next = Take()) {
        mText += char(next);
    }
    // The limit counts the characters before decoding. A missing closing quote isn't reported
    // here: the caller runs into the end of the input next and fails there.
    if (mText.size() > kLongestToken) {
        Fail(kSyntaxError);
    }
    DecodeEntities(mText);
}

void BFXMLParser::ReadText(BFXMLTag& tag)
{
    // A quoted start and the rest up to '<' are joined: "a" b gives a b without the quotes. If
    // both parts are empty, the tag keeps its old value.
    BFString quoted;
    if (Peek() == '"' || Peek() == '\'') { // the quotes aren't part of the text
        NextToken();
        quoted = mText;
    }
    mText.clear();
    while (Peek() != '<' && Peek() != kEnd) {
        mText += char(Take());
    }
    DecodeEntities(mText);
    if (!quoted.IsEmpty() || !mText.empty()) {
        tag.SetValue(quoted + mText);
    }
}

bool BFXMLParser::ReadComment() // its start has already been read
{
    // A comment can't contain '<', nor "--" other than in its closing "-->". Either makes this
    // return false, which ends up as a syntax error.
    for (int next = Take(); next != '<' && next != kEnd; next = Take()) {
        if (next == '-' && Accept('-')) {
            return Accept('>');
        }
    }
    return false;
}

void BFXMLParser::SkipBlanks()
{
    while (IsBlank(Peek())) {
        ++mNext;
    }
}

void BFXMLParser::Fail(const char* text)
{
    // The first error is kept, since later ones may only follow from it.
    if (!HasFailed()) {
        mErrorText = text;
    }
}

int BFXMLParser::Take()
{
    const int next = Peek();
    // Doesn't move at the end of the input, so further calls keep returning kEnd.
    mNext += next != kEnd;
    return next;
}

bool BFXMLParser::Accept(char character)
{
    const bool accepted = Peek() == std::uint8_t(character);
    mNext += accepted;
    return accepted;
}

bool BFXMLParser::FillBuffer()
{
    // The last block is usually shorter than the buffer, which sets the stream's failbit. The
    // count decides, not the stream's state.
    mInput.read(mBuffer.data(), std::streamsize(mBuffer.size()));
    mFilled = std::size_t(mInput.gcount());
    mNext = 0;
    return mFilled > 0;
}
