#pragma once

#include <cstdint>

std::uint32_t GetTickMs();                     // since the machine started; wraps after 49 days
std::int64_t GetCounterNs();                   // high resolution, since an arbitrary moment
void SetTickSource(std::uint32_t (*source)()); // tests drive game time; null: the real clock
