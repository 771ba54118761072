#include "code/online/LobbyErrorTexts.h"

#include "common/code/ui/BFStrMgr.h"

#include <algorithm>
#include <span>

namespace {

constexpr std::uint16_t kServiceError = 0; // marks the only text from another table
struct Row {
    int first, last; // codes with consecutive texts
    std::uint16_t text;
};
struct Table {
    std::span<const Row> rows;
    std::uint16_t otherwise;
};

constexpr Row kLogin[] = {{1, 1, 6},     {2, 2, kServiceError},   {3, 3, 7},    {4, 4, 17},
                          {5, 11, 8},    {15, 15, kServiceError}, {50, 50, 16}, {501, 502, 18},
                          {512, 512, 20}};
constexpr Row kAccount[] = {
    {1, 3, 1}, {5, 5, 4}, {11, 11, kServiceError}, {13, 13, kServiceError}, {100, 100, 103}};
constexpr Row kFriends[] = {{14, 20, 21}, {47, 48, 28}, {56, 57, 30}};
constexpr Row kLobby[] = {{1, 2, 61},   {4, 27, 63},  {30, 33, 87}, {34, 34, 33}, {35, 35, 33}, {36, 36, 33},
                          {37, 37, 33}, {38, 44, 91}, {65, 65, 33}, {66, 66, 33}, {67, 67, 33}, {68, 68, 33}};
constexpr Row kClient[] = {{1, 5, 98},       {2000, 2003, 35}, {2004, 2004, 7},  {2005, 2005, 40},
                           {2006, 2006, 15}, {2007, 2012, 41}, {2013, 2013, 15}, {2014, 2014, 47},
                           {2015, 2015, 15}, {2016, 2018, 48}, {2022, 2025, 51}};
constexpr Table kTables[] = {{kLogin, 15}, {kAccount, 5}, {kFriends, 32}, {kLobby, 34}, {kClient, 55}};

} // namespace

std::uint32_t GetLobbyErrorTextId(int category, int code)
{
    if (category < 0 || category >= int(std::size(kTables))) {
        return 0;
    }
    const Table& table = kTables[category];
    const auto row = std::ranges::find_if(
        table.rows, [code](const Row& entry) { return code >= entry.first && code <= entry.last; });
    if (row == table.rows.end()) {
        return TextId(113, table.otherwise);
    }
    return row->text == kServiceError ? TextId(104, 36)
                                      : TextId(113, std::uint32_t(row->text + code - row->first));
}

void GetLobbyErrorText(int category, int code, BFString& text)
{
    if (category == kUntoldError) {
        return;
    }
    const std::uint32_t id = GetLobbyErrorTextId(category, code);
    std::string found = id != 0 ? std::string(BFStrMgr::Get()->GetString(id).View())
                                : "Uknown error type, internal error: (%d)";
    // These texts contain no other format specifier.
    if (const std::size_t place = found.find("%d"); place != std::string::npos) {
        found.replace(place, 2, std::to_string(code));
    }
    text = BFString(std::string_view(found).substr(0, 254));
}
