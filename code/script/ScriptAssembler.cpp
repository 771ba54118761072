#include "code/script/ScriptAssembler.h"

#include "code/script/ScriptTable.h"

#include <charconv>
#include <iomanip>
#include <sstream>

namespace {

struct Word {
    std::string text;
    bool isQuoted;
};

std::vector<Word> SplitLine(const std::string& line)
{
    std::vector<Word> words;
    std::istringstream in(line);
    while ((in >> std::ws).good() && in.peek() != ';') {
        const bool isQuoted = in.peek() == '"';
        std::string text;
        isQuoted ? in >> std::quoted(text) : in >> text;
        words.push_back({std::move(text), isQuoted});
    }
    return words;
}

template <class T> bool ParseNumber(const std::string& text, T& number)
{
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number);
    return stop == end && error == std::errc();
}

// Accepts whole numbers where a float is expected.
ScriptOp MakePush(const Word& word, char type)
{
    std::int32_t whole = 0;
    float number = 0;
    if (!word.isQuoted && (word.text == "true" || word.text == "false")) {
        return {ScriptOp::kPushBool, 0, word.text == "true"};
    }
    if (!word.isQuoted && type != 'f' && ParseNumber(word.text, whole)) {
        return {ScriptOp::kPushInt, 0, whole};
    }
    if (!word.isQuoted && ParseNumber(word.text, number)) {
        return {ScriptOp::kPushFloat, 0, number};
    }
    return {ScriptOp::kPushString, 0, word.text};
}

std::unique_ptr<ScriptBlock> MakeBlock(const std::vector<Word>& words)
{
    auto block = std::make_unique<ScriptBlock>();
    const ScriptWord* const trigger =
        words.size() > 2 ? FindScriptWord(kScriptTriggers, std::string_view(words[2].text)) : nullptr;
    if (!trigger || !ParseNumber(words[1].text, block->group)) {
        return nullptr;
    }
    block->trigger = trigger->number;
    for (std::size_t i = 3; i < words.size(); ++i) {
        if (words[i].text == "once") {
            block->flags |= ScriptBlock::kOnce;
        } else if (words[i].text == "off") {
            block->flags |= ScriptBlock::kStartsDisabled;
        } else if (!ParseNumber(words[i].text, block->key)) {
            return nullptr;
        }
    }
    return block;
}

bool AddCall(ScriptBlock& block, const std::vector<Word>& words)
{
    const bool isQuery = words[0].text == "query";
    if (words.size() < 2 || (!isQuery && words[0].text != "call")) {
        return false;
    }
    const std::string_view name = words[1].text;
    const ScriptWord* const word =
        isQuery ? FindScriptWord(kScriptQueries, name) : FindScriptWord(kScriptResponses, name);
    const std::size_t count = words.size() - 2; // the other arguments are already on the stack
    if (!word || count > word->arguments.size()) {
        return false;
    }
    const std::string_view types = word->arguments.substr(word->arguments.size() - count);
    for (std::size_t i = 0; i < count; ++i) {
        block.ops.push_back(MakePush(words[i + 2], types[i]));
    }
    block.ops.push_back({isQuery ? ScriptOp::kCallQuery : ScriptOp::kCallResponse, word->number});
    return true;
}

} // namespace

bool AssembleScript(std::istream& source, ScriptFile& script, std::string& error)
{
    ScriptFile written;
    std::unique_ptr<ScriptBlock> block; // null between blocks
    std::string line;
    for (int number = 1; std::getline(source, line); ++number) {
        const std::vector<Word> words = SplitLine(line);
        if (words.empty()) {
            continue;
        }
        bool isGood = false;
        if (!block) {
            block = words[0].text == "block" ? MakeBlock(words) : nullptr;
            isGood = block != nullptr;
        } else if (words[0].text == "end") {
            written.mBlocks.push_back(std::move(block));
            isGood = true;
        } else {
            isGood = AddCall(*block, words);
        }
        if (!isGood) {
            error = "line " + std::to_string(number) + ": " + line;
            return false;
        }
    }
    std::stringstream bytes;
    written.WriteBin(bytes);
    if (block || !script.ReadBin(bytes)) {
        error =
            block ? "the last block has no end" : "an argument is missing, left over or of the wrong type";
        return false;
    }
    return true;
}
