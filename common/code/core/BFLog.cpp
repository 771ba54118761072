#include "common/code/core/BFLog.h"

#include <array>
#include <cstdarg>
#include <cstdio>
#include <memory>

namespace {

std::array<std::unique_ptr<BFLog>, 10> gChannels;

} // namespace

BFLog* BFLog::Create(std::uint16_t number)
{
    std::unique_ptr<BFLog>& slot = gChannels.at(number);
    slot = std::make_unique<BFLog>();
    return slot.get();
}

BFLog* BFLog::Get(std::uint16_t number)
{
    return number < gChannels.size() ? gChannels[number].get() : nullptr;
}

void BFLog::Lock(std::uint16_t number)
{
    if (BFLog* channel = Get(number)) {
        channel->mLock.Enter();
    }
}

void BFLog::Unlock(std::uint16_t number)
{
    if (BFLog* channel = Get(number)) {
        channel->mLock.Leave();
    }
}

void BFLog::Printf(const char* format, ...)
{
    BFLog* channel = Get(kMain);
    if (!channel) {
        return;
    }
    std::array<char, 1024> text;
    std::va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text.data(), text.size(), format, arguments);
    va_end(arguments);
    const std::scoped_lock lock(channel->mLock);
    channel->mText << text.data();
    channel->Flush();
}

int BFLog::OpenFile(const std::string& path)
{
    mFile.close();
    mFile.clear();
    mFile.open(path, std::ios::trunc);
    mFileEnabled = mFile.is_open();
    if (mFileEnabled) {
        return 0;
    }
    mText << "Unable to open the file [" << path << "]\n";
    Flush();
    return -1;
}

void BFLog::SetFileEnabled(bool enabled)
{
    mFileEnabled = enabled && mFile.is_open() && mFile.good();
}

void BFLog::Flush()
{
    const std::string text = mText.str();
    mText.str({});
    if (mFileEnabled) {
        mFile << text << std::flush; // complete even when the next line crashes
    }
    if (mEcho && !text.empty()) {
        std::fputs(text.c_str(), stderr);
    }
    if (mCallback) {
        mCallback(text);
    }
}
