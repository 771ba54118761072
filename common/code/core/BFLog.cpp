/*
 * Keeps a table of log channels by number and passes their buffered text on to a file, standard
 * error and a callback. Printf formats a message for the main channel, then appends and flushes it
 * under that channel's lock. A channel must be created first: until then Printf, Lock and Unlock
 * do nothing.
 */
#include "common/code/core/BFLog.h"

#include <array>
#include <cstdarg>
#include <cstdio>

namespace {

std::array<BFLog*, 10> gChannels = {}; // never destroyed: static objects may log at exit

} // namespace

BFLog* BFLog::Create(std::uint16_t number)
{
    // Throws std::out_of_range for a number beyond the table. Pointers to a replaced channel
    // dangle afterwards.
    BFLog*& slot = gChannels.at(number);
    delete slot;
    slot = new BFLog;
    return slot;
}

BFLog* BFLog::Get(std::uint16_t number)
{
    return number < gChannels.size() ? gChannels[number] : nullptr;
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
    // Longer text is cut to 1023 characters and the terminator.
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
    std::ofstream(path, std::ios::trunc).close();
    mFile.open(path, std::ios::app); // another copy of the game may write to it, too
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
    mFileEnabled = enabled && mFile.is_open();
}

void BFLog::Flush()
{
    // The buffer is emptied whether or not the file takes the text, so nothing is written later.
    // The callback, unlike the echo, also gets empty text, and from Printf it runs with the lock
    // held.
    const std::string text = mText.str();
    mText.str({});
    if (mFileEnabled) {
        // An error state left by a failed write would make the stream ignore the later ones.
        mFile.clear();               // the disk may have been full
        mFile << text << std::flush; // flushed, so that a crash loses no text
    }
    if (mEcho && !text.empty()) {
        std::fputs(text.c_str(), stderr);
    }
    if (mCallback) {
        mCallback(text);
    }
}
