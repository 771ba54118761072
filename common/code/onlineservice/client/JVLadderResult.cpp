#include "common/code/onlineservice/client/JVLadderResult.h"

#include <charconv>
#include <set>

namespace {
constexpr std::size_t kKeyCapacity = 34, kValueCapacity = 130; // including the final zero
}

JVLadderResult::Code JVLadderResult::Parse(const JVMessageTree& reply,
                                           std::unique_ptr<JVLadderResult>& result)
{
    std::int8_t version = 0;
    const JVMessageTree *body = nullptr, *columns = nullptr, *rows = nullptr;
    auto table = std::make_unique<JVLadderResult>();
    if (!reply.GetChar(version, 0) || !reply.GetList(body, 1)) {
        return kMalformed;
    }
    if (version != 1) {
        return kWrongVersion;
    }
    if (!body->GetNumber(table->mId, 0) || !body->GetNumber(table->mHeader2, 1) ||
        !body->GetList(columns, 2) || !body->GetList(rows, 3)) {
        return kMalformed;
    }
    Code code = table->ReadColumns(*columns);
    if (code == kOk) {
        code = table->ReadRows(*rows);
    }
    if (code == kOk) {
        table->mCurrent = table->mRows.size();
        result = std::move(table);
    }
    return code;
}

JVLadderResult::Code JVLadderResult::ReadColumns(const JVMessageTree& columns)
{
    std::set<std::pair<std::string, std::string>> known;
    const JVMessageTree* column = nullptr;
    for (std::uint32_t i = 0; columns.GetList(column, i); ++i) {
        std::string name, text;
        if (!column->GetTextBounded(name, 0, kKeyCapacity) ||
            !column->GetTextBounded(text, 1, kKeyCapacity)) {
            return kMalformed;
        }
        if (!known.emplace(name, text).second) {
            return kDuplicate;
        }
        mColumns.push_back(name);
    }
    return kOk;
}

JVLadderResult::Code JVLadderResult::ReadRows(const JVMessageTree& rows)
{
    const JVMessageTree* values = nullptr;
    for (std::uint32_t i = 0; rows.GetList(values, i); ++i) {
        if (values->Count() != mColumns.size()) {
            return kWrongRowLength;
        }
        Row& row = mRows.emplace_back();
        for (std::uint32_t j = 0; j < values->Count(); ++j) {
            std::string value;
            if (!values->GetTextBounded(value, j, kValueCapacity)) {
                return kWrongRowLength;
            }
            if (!row.emplace(mColumns[j], value).second) {
                return kDuplicate;
            }
        }
    }
    return kOk;
}

JVLadderResult::Code JVLadderResult::SelectRow(std::uint32_t index)
{
    if (index >= mRows.size()) {
        return kNoRow;
    }
    mCurrent = index;
    return kOk;
}

JVLadderResult::Code JVLadderResult::NextRow()
{
    if (AtEnd()) {
        return kNoRow;
    }
    ++mCurrent;
    return kOk;
}

JVLadderResult::Code JVLadderResult::GetText(std::string_view column, std::string& text) const
{
    if (AtEnd()) {
        return kNoRow;
    }
    const auto found = mRows[mCurrent].find(column);
    if (found == mRows[mCurrent].end()) {
        return kNoColumn;
    }
    text = found->second;
    return kOk;
}

JVLadderResult::Code JVLadderResult::GetInt(std::string_view column, std::int32_t& value) const
{
    std::string text;
    if (const Code code = GetText(column, text); code != kOk) {
        return code;
    }
    const char* start = text.c_str() + std::min(text.find_first_not_of(" \t"), text.size());
    start += *start == '+';
    const char* const end = text.c_str() + text.size();
    std::int32_t number = 0;
    if (std::from_chars(start, end, number) != std::from_chars_result{end, std::errc()}) {
        return kNoNumber;
    }
    value = number;
    return kOk;
}
