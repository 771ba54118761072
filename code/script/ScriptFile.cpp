#include "code/script/ScriptFile.h"

#include "code/script/ScriptTable.h"
#include "common/code/core/BFBinaryStream.h"
#include "platform/os/Latin1.h"

#include <cmath>

namespace {

constexpr std::uint32_t kMark = 0x52435352; // "RSCR"
constexpr std::uint16_t kVersion = 1;
constexpr std::string_view kTypes = "bifs"; // one letter for each of ScriptValue's types, in order

ScriptOp ReadOp(std::istream& in)
{
    ScriptOp op;
    op.code = ScriptOp::Code(ReadBytes<std::uint8_t>(in));
    switch (op.code) {
    case ScriptOp::kNoOp:
        break;
    case ScriptOp::kPushBool:
        op.value = ReadBytes<std::uint8_t>(in) != 0;
        break;
    case ScriptOp::kPushInt:
        op.value = ReadBytes<std::int32_t>(in);
        break;
    case ScriptOp::kPushFloat:
        op.value = ReadBytes<float>(in);
        break;
    case ScriptOp::kPushString: {
        std::string text(std::min<std::size_t>(ReadBytes<std::uint16_t>(in), ScriptFile::kMostCharacters + 1),
                         0);
        in.read(text.data(), std::streamsize(text.size()));
        op.value = FromEditor(std::move(text));
        break;
    }
    case ScriptOp::kCallResponse:
    case ScriptOp::kCallQuery:
        ReadBytes(in, op.number);
        break;
    default:
        in.setstate(std::ios::failbit);
    }
    return op;
}

void WriteOp(std::ostream& out, const ScriptOp& op)
{
    WriteBytes(out, op.code);
    switch (op.code) {
    case ScriptOp::kNoOp:
        break;
    case ScriptOp::kPushString: {
        const std::string& text = std::get<std::string>(op.value);
        WriteBytes(out, std::uint16_t(text.size()));
        out << text;
        break;
    }
    case ScriptOp::kCallResponse:
    case ScriptOp::kCallQuery:
        WriteBytes(out, op.number);
        break;
    case ScriptOp::kPushBool:
        WriteBytes(out, std::get<bool>(op.value));
        break;
    case ScriptOp::kPushInt:
        WriteBytes(out, std::get<std::int32_t>(op.value));
        break;
    case ScriptOp::kPushFloat:
        WriteBytes(out, std::get<float>(op.value));
        break;
    }
}

bool IsSound(const ScriptValue& value)
{
    if (const float* const number = std::get_if<float>(&value)) {
        return std::isfinite(*number);
    }
    const std::string* const text = std::get_if<std::string>(&value);
    return !text || (text->size() <= ScriptFile::kMostCharacters && text->find('\0') == std::string::npos);
}

// Pops the arguments' types off the stack and pushes the result's type.
bool Call(const ScriptWord* word, std::string& stack)
{
    if (!word || !stack.ends_with(word->arguments)) {
        return false;
    }
    stack.resize(stack.size() - word->arguments.size());
    if (word->result) {
        stack += word->result;
    }
    return true;
}

bool IsSound(const ScriptBlock& block)
{
    std::string stack; // types of the values on the stack
    for (const ScriptOp& op : block.ops) {
        bool isSound = true;
        if (op.code == ScriptOp::kCallResponse) {
            isSound = Call(FindScriptWord(kScriptResponses, op.number), stack);
        } else if (op.code == ScriptOp::kCallQuery) {
            isSound = Call(FindScriptWord(kScriptQueries, op.number), stack);
        } else if (op.code != ScriptOp::kNoOp) {
            isSound = IsSound(op.value);
            stack += kTypes[op.value.index()];
        }
        if (!isSound || stack.size() > ScriptFile::kStackSize) {
            return false;
        }
    }
    return stack.empty() && FindScriptWord(kScriptTriggers, block.trigger);
}

std::unique_ptr<ScriptBlock> ReadBlock(std::istream& in)
{
    auto block = std::make_unique<ScriptBlock>();
    ReadBytes(in, block->trigger);
    ReadBytes(in, block->key);
    ReadBytes(in, block->group);
    ReadBytes(in, block->flags);
    const auto count = ReadBytes<std::uint16_t>(in);
    for (std::size_t i = 0; in && i < count && count <= ScriptFile::kMostOps; ++i) {
        block->ops.push_back(ReadOp(in));
    }
    const bool isSound = in && count <= ScriptFile::kMostOps && IsSound(*block);
    return isSound ? std::move(block) : nullptr;
}

} // namespace

bool ScriptFile::ReadBin(std::istream& in)
{
    mBlocks.clear();
    const bool isKnown = CountBytesLeft(in) <= kMostBytes && ReadBytes<std::uint32_t>(in) == kMark &&
                         ReadBytes<std::uint16_t>(in) == kVersion;
    const auto count = ReadBytes<std::uint16_t>(in);
    bool isSound = isKnown && in && count <= kMostBlocks;
    for (std::size_t i = 0; isSound && i < count; ++i) {
        mBlocks.push_back(ReadBlock(in));
        isSound = mBlocks.back() != nullptr;
    }
    if (!isSound || CountBytesLeft(in) > 0) {
        mBlocks.clear();
        return false;
    }
    return true;
}

void ScriptFile::WriteBin(std::ostream& out) const
{
    WriteBytes(out, kMark);
    WriteBytes(out, kVersion);
    WriteBytes(out, std::uint16_t(mBlocks.size()));
    for (const auto& block : mBlocks) {
        WriteBytes(out, block->trigger);
        WriteBytes(out, block->key);
        WriteBytes(out, block->group);
        WriteBytes(out, block->flags);
        WriteBytes(out, std::uint16_t(block->ops.size()));
        for (const ScriptOp& op : block->ops) {
            WriteOp(out, op);
        }
    }
}
