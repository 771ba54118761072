#include "common/code/animation/MotionLoader.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFMemoryLog.h"
#include "common/code/scene/loaders/BFChunkHeader.h"

#include <sstream>

namespace {

constexpr float kFirstWithKinds = 1, kFirstWithEvents = 1.1f, kFirstWithMasks = 2;

void Log(const std::string& event)
{
    BFMemoryLog::Write("MotionLoader::LoadMotionSet", event);
}

std::vector<std::unique_ptr<MotionEvent>> ReadEvents(std::istream& in, const MotionEventMaker* maker)
{
    std::vector<std::unique_ptr<MotionEvent>> events;
    for (auto left = ReadBytes<std::uint16_t>(in); left > 0 && in; --left) {
        const auto frame = ReadBytes<std::uint16_t>(in);
        BFString entry;
        entry.ReadBin(in);
        if (std::unique_ptr<MotionEvent> event = maker ? maker->Create(frame, entry) : nullptr) {
            event->mFrame = frame;
            events.push_back(std::move(event));
        }
    }
    return events;
}

} // namespace

bool MotionLoader::LoadMotionSet(const BFString& folder, const BFString& name, MotionTable& table,
                                 const MotionEventMaker* events)
{
    Log("Loading motionset");
    std::istringstream in;
    BFString path;
    const bool isRead = BFFileSystem::Get().FindFileInDirectory(name + ".mrf", folder.View(), path, true) &&
                        OpenModelFile(path, in) && ReadMotionSet(in, table, events);
    Log(std::string("Done Loading motionset") + name.GetText());
    return isRead;
}

bool MotionLoader::ReadMotionSet(std::istream& in, MotionTable& table, const MotionEventMaker* events)
{
    const auto version = ReadBytes<float>(in);
    if (!in || version > Motion::kFileVersion) {
        return false;
    }
    for (auto left = ReadBytes<std::uint32_t>(in); left > 0; --left) {
        const std::uint32_t kind =
            version > kFirstWithKinds ? ReadBytes<std::uint32_t>(in) : std::uint32_t(Motion::kDisplacement);
        std::unique_ptr<Motion> motion = Motion::Create(kind);
        if (motion && version > kFirstWithEvents) {
            motion->mEvents = ReadEvents(in, events);
        }
        if (motion && version > kFirstWithMasks) {
            ReadBytes(in, motion->mEventMask);
        }
        if (!motion || !motion->ReadBin(in, version)) { // the next motion can't be located
            BFErrorRecord("MotionLoader::ReadMotionSet") << "Bad motion, " << left << " before the end\n";
            return true;
        }
        if (motion->mId >= table.size()) {
            BFErrorRecord("MotionLoader::ReadMotionSet") << "No place for motion " << motion->mId << '\n';
            continue;
        }
        if (table[motion->mId]) {
            return true;
        }
        table[motion->mId] = std::move(motion);
    }
    return true;
}
