#include "common/code/scene/nodes/BFCounter.h"

#include "common/code/core/BFConsole.h"

#include <algorithm>

namespace BFE::Counter {
namespace {

constexpr std::size_t kMostCounters = 80;

struct Registry {
    std::array<CounterData, kMostCounters> records;
    std::size_t count = 0;
    std::vector<CounterData*> byName;
    Display display;
};

Registry& GetRegistry()
{
    static Registry registry;
    return registry;
}

std::string GetKey(std::string_view name) // "Draw_Range_7" belongs to "Draw"
{
    const std::string key(name.substr(0, name.find("_Range_")));
    return key.find('_') != key.npos ? key : "AAAAA_" + key;
}

void AddSection(std::string_view name)
{
    const std::size_t end = name.find('_');
    if (end == name.npos) {
        return;
    }
    BFString section(name.substr(0, end));
    section.MakeLower();
    std::vector<Section>& sections = GetRegistry().display.sections;
    if (std::ranges::find(sections, section, &Section::name) == sections.end()) {
        sections.push_back({section});
    }
}

void FoldAll(bool on)
{
    for (Section& section : GetRegistry().display.sections) {
        section.folded = on;
    }
}

void PrintLines(std::initializer_list<const char*> lines)
{
    for (const char* line : lines) {
        BFConsole::Get().Printf("%s", line);
    }
}

void FoldSection(const char* name)
{
    std::vector<Section>& sections = GetRegistry().display.sections;
    const auto section = std::ranges::find(sections, BFString(name), &Section::name);
    if (section == sections.end()) {
        BFConsole::Get().Printf("%s : Not Found!", name);
        return;
    }
    section->folded = !section->folded;
    BFConsole::Get().Printf("%s %s", name, section->folded ? "On" : "Off");
}

void HandleCounters(const BFConsoleVariable*, int argc, const char* const* argv)
{
    Display& display = GetRegistry().display;
    const std::string_view word = argc > 1 ? argv[1] : "";
    if (word.empty()) {
        display.counters = !display.counters;
        PrintLines({"for help: counters help"});
    } else if (word == "all" || word == "none") {
        FoldAll(word == "all");
    } else if (word == "max") {
        display.maximum = !display.maximum;
    } else if (word == "avg") {
        display.average = !display.average;
    } else {
        ResetCounterMaxima(); // also when a section is folded or unfolded
        if (word == "help") {
            PrintLines({"to fold sections : counters sectionName", "to toggle On/Off : counters ",
                        "to fold all sections : counters all", "to unfold all sections : counters none",
                        "to reset max values : counters reset"});
        } else if (word != "reset") {
            FoldSection(argv[1]);
        }
    }
}

// There are no timers, so there are no sections to fold.
void HandleTimers(const BFConsoleVariable*, int argc, const char* const* argv)
{
    const std::string_view word = argc > 1 ? argv[1] : "";
    if (word.empty()) {
        Display& display = GetRegistry().display;
        display.timers = !display.timers;
        PrintLines({"for help: timers help"});
    } else if (word == "help") {
        PrintLines({"to fold sections : timers sectionName", "to toggle On/Off : timers ",
                    "to fold all sections : timers all", "to unfold all sections : timers none"});
    } else if (word != "all" && word != "none") {
        BFConsole::Get().Printf("%s : Not Found!", argv[1]);
    }
}

const BFConsoleCommand kCounters("counters", HandleCounters);
const BFConsoleCommand kTimers("timers", HandleTimers);

} // namespace

CounterData& Create(const char* name)
{
    Registry& registry = GetRegistry();
    const auto known = std::ranges::find(registry.byName, std::string_view(name), &CounterData::mName);
    if (known != registry.byName.end()) {
        return **known;
    }
    if (registry.count < kMostCounters) {
        registry.byName.push_back(&registry.records[registry.count++]);
    }
    CounterData& record = registry.records[registry.count - 1]; // reuses the last one if all are taken
    record = {.mName = name};
    AddSection(name);
    std::ranges::stable_sort(registry.byName, {}, [](const CounterData* c) { return GetKey(c->mName); });
    return record;
}

const std::vector<CounterData*>& GetCounters()
{
    return GetRegistry().byName;
}

void ResetCounterMaxima()
{
    for (CounterData* counter : GetCounters()) {
        counter->mMax = 0;
        counter->mMin = 0x7FFFFFFF;
    }
}

void EndFrame()
{
    for (CounterData* counter : GetCounters()) {
        counter->mLast = counter->mCurrent;
        counter->mMin = std::min(counter->mMin, counter->mCurrent);
        counter->mMax = std::max(counter->mMax, counter->mCurrent);
        counter->mSum += counter->mCurrent;
        ++counter->mFrames;
        counter->mCurrent = 0;
        counter->mPasses.fill(0);
    }
}

const Display& GetDisplay()
{
    return GetRegistry().display;
}

} // namespace BFE::Counter
