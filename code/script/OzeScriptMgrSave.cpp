// Saves and loads a running script: the script itself and its progress.
#include "code/script/OzeScriptMgr.h"

#include "code/script/ScriptFile.h"
#include "common/code/core/BFBinaryStream.h"

#include <sstream>

namespace {

std::uint16_t ReadCount16(std::istream& in, std::size_t smallestItem)
{
    const auto count = ReadBytes<std::uint16_t>(in);
    if (count * smallestItem > CountBytesLeft(in)) {
        in.setstate(std::ios::failbit);
    }
    return in ? count : std::uint16_t(0);
}

} // namespace

void OzeScriptMgr::WriteBin(std::ostream& out) const
{
    std::ostringstream image;
    if (mScript) {
        mScript->WriteBin(image);
    }
    WriteBytes(out, std::uint32_t(image.view().size()));
    out << image.view();
    WriteBytes(out, mOutcome);
    WriteBytes(out, mHasStarted);
    WriteBytes(out, mIsEnding);
    WriteBytes(out, mEndWait);
    WriteBytes(out, std::uint16_t(mIsEnabled.size()));
    for (const std::uint8_t isEnabled : mIsEnabled) {
        WriteBytes(out, isEnabled);
    }
    WriteBytes(out, std::uint16_t(mTimers.size()));
    for (const Timer& timer : mTimers) {
        WriteBytes(out, timer);
    }
    WriteBytes(out, std::uint16_t(mPending.size()));
    for (const std::size_t block : mPending) {
        WriteBytes(out, std::uint16_t(block));
    }
}

void OzeScriptMgr::ReadBin(std::istream& in)
{
    Reset();
    std::string image(ReadCount(in, 1), '\0');
    in.read(image.data(), std::streamsize(image.size()));
    std::istringstream script(std::move(image));
    if (!script.view().empty() && !ReadScript(script)) {
        in.setstate(std::ios::failbit);
    }
    ReadBytes(in, mOutcome);
    mHasStarted = ReadBytes<std::uint8_t>(in) != 0;
    mIsEnding = ReadBytes<std::uint8_t>(in) != 0;
    ReadBytes(in, mEndWait);
    const std::size_t blocks = mIsEnabled.size();
    if (ReadCount16(in, 1) != blocks) {
        in.setstate(std::ios::failbit);
    }
    for (std::uint8_t& isEnabled : mIsEnabled) {
        isEnabled = ReadBytes<std::uint8_t>(in) != 0;
    }
    mTimers.resize(ReadCount16(in, sizeof(Timer)));
    for (Timer& timer : mTimers) {
        ReadBytes(in, timer);
    }
    mPending.resize(ReadCount16(in, sizeof(std::uint16_t)));
    for (std::size_t& block : mPending) {
        block = ReadBytes<std::uint16_t>(in);
        if (block >= blocks) {
            in.setstate(std::ios::failbit);
        }
    }
    if (!in) {
        Reset();
        ClearRunFlags();
    }
}
