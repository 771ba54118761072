#pragma once

#include "common/code/onlineservice/link/JVMessageTree.h"

#include <map>
#include <memory>

// The result of a ladder query: a table that is read row by row.
class JVLadderResult {
public:
    enum Code { kOk, kMalformed, kDuplicate, kWrongRowLength, kNoNumber, kNoRow, kNoColumn, kWrongVersion };

    static Code Parse(const JVMessageTree& reply, std::unique_ptr<JVLadderResult>& result);

    std::uint32_t RowCount() const { return std::uint32_t(mRows.size()); }
    Code SelectRow(std::uint32_t index);
    Code NextRow(); // fails at the end, and before the first SelectRow
    bool AtEnd() const { return mCurrent >= mRows.size(); }
    Code GetInt(std::string_view column, std::int32_t& value) const;
    Code GetText(std::string_view column, std::string& text) const;
    std::int32_t GetId() const { return mId; }

private:
    using Row = std::map<std::string, std::string, std::less<>>;
    Code ReadColumns(const JVMessageTree& columns);
    Code ReadRows(const JVMessageTree& rows);

    std::int32_t mId = 0, mHeader2 = 0;
    std::vector<std::string> mColumns;
    std::vector<Row> mRows;
    std::size_t mCurrent = 0;
};
