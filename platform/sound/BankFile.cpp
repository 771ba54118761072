#include "platform/sound/BankFile.h"

#include "platform/os/Files.h"

#include <sndfile.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstring>
#include <fstream>
#include <string_view>

namespace snd {

namespace {

constexpr std::int64_t kTarBlock = 512;

struct TarHeader {
    std::array<char, 100> name;
    std::array<char, 24> owner;
    std::array<char, 12> size; // octal
    std::array<char, 20> time;
    char kind; // '0' or zero is a file
    std::array<char, 100> link;
    std::array<char, 5> magic;
    std::array<char, 250> rest;
};
static_assert(sizeof(TarHeader) == kTarBlock);

bool ReadSize(const TarHeader& header, std::int64_t& size)
{
    const char* first = header.size.data();
    const char* last = first + header.size.size();
    first = std::find_if(first, last, [](char c) { return c != ' '; });
    return std::from_chars(first, last, size, 8).ec == std::errc();
}

class FileDecoder final : public SampleDecoder {
public:
    FileDecoder(const std::string& path, const BankFile::Member& member)
        : mFile(path, std::ios::binary), mMember(member)
    {
        static SF_VIRTUAL_IO io = {CountBytes, SeekByte, ReadBytes, nullptr, TellByte};
        if (mFile) {
            mSound.reset(sf_open_virtual(&io, SFM_READ, &mInfo, this));
        }
    }

    bool IsPlayable() const
    {
        return mSound && mInfo.channels >= 1 && mInfo.channels <= 2 && mInfo.samplerate >= 1000 &&
               mInfo.samplerate <= 192000;
    }

    int GetRate() const override { return mInfo.samplerate; }
    int GetChannels() const override { return mInfo.channels; }

    std::int64_t CountFrames() const override { return mInfo.frames; }

    bool Seek(std::int64_t frame) override
    {
        return frame < mInfo.frames && sf_seek(mSound.get(), frame, SEEK_SET) == frame;
    }

    int Read(int frames, bool mono, std::vector<std::int16_t>& to) override
    {
        // Reads as float, because libsndfile then scales every format to the same range.
        mBlock.resize(std::size_t(frames) * std::size_t(mInfo.channels));
        const auto count =
            std::size_t(std::max<sf_count_t>(sf_readf_float(mSound.get(), mBlock.data(), frames), 0));
        if (mono && mInfo.channels == 2) {
            for (std::size_t i = 0; i < count; ++i) {
                mBlock[i] = (mBlock[2 * i] + mBlock[2 * i + 1]) / 2;
            }
            mBlock.resize(count);
        } else {
            mBlock.resize(count * std::size_t(mInfo.channels));
        }
        const std::size_t start = to.size();
        to.resize(start + mBlock.size());
        std::transform(mBlock.data(), mBlock.data() + mBlock.size(), to.data() + start, [](float value) {
            return std::int16_t(std::lrint(std::clamp(value * 32768, -32768.0f, 32767.0f)));
        });
        return int(count);
    }

private:
    struct Closer {
        void operator()(SNDFILE* sound) const { sf_close(sound); }
    };

    static FileDecoder& Self(void* user) { return *static_cast<FileDecoder*>(user); }
    static sf_count_t CountBytes(void* user) { return Self(user).mMember.size; }
    static sf_count_t TellByte(void* user) { return Self(user).mPosition; }
    static sf_count_t SeekByte(sf_count_t offset, int from, void* user)
    {
        FileDecoder& self = Self(user);
        const sf_count_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? self.mPosition : self.mMember.size;
        self.mPosition = std::clamp<sf_count_t>(start + offset, 0, self.mMember.size);
        return self.mPosition;
    }
    static sf_count_t ReadBytes(void* to, sf_count_t count, void* user)
    {
        FileDecoder& self = Self(user);
        self.mFile.clear();
        self.mFile.seekg(self.mMember.offset + self.mPosition);
        self.mFile.read(static_cast<char*>(to), std::min(count, self.mMember.size - self.mPosition));
        self.mPosition += self.mFile.gcount();
        return self.mFile.gcount();
    }

    std::ifstream mFile;
    BankFile::Member mMember;
    std::int64_t mPosition = 0; // offset within the member
    SF_INFO mInfo = {};
    std::unique_ptr<SNDFILE, Closer> mSound;
    std::vector<float> mBlock;
};

} // namespace

std::shared_ptr<const BankFile> BankFile::Open(const std::string& path)
{
    auto bank = std::make_shared<BankFile>();
    bank->path = FindRealPath(path);
    std::ifstream file(bank->path, std::ios::binary | std::ios::ate);
    const std::int64_t end = file ? std::int64_t(file.tellg()) : 0;
    for (std::int64_t at = 0; at < end;) {
        TarHeader header;
        file.seekg(at);
        if (!file.read(reinterpret_cast<char*>(&header), kTarBlock)) {
            return nullptr;
        }
        if (header.name[0] == 0) {
            break; // the archive ends with empty blocks
        }
        at += kTarBlock;
        std::int64_t size = 0;
        const std::string_view magic(header.magic.data(), header.magic.size());
        if (magic != "ustar" || !ReadSize(header, size) || size < 0 || size > end - at) {
            return nullptr;
        }
        if (header.kind == '0' || header.kind == 0) {
            const char* name = header.name.data();
            bank->members.push_back({std::string(name, strnlen(name, header.name.size())), at, size});
        }
        at += (size + kTarBlock - 1) / kTarBlock * kTarBlock;
    }
    return bank->members.empty() ? nullptr : bank;
}

std::unique_ptr<SampleDecoder> SampleDecoder::Open(const BankFile& bank, int member)
{
    if (member < 0 || std::size_t(member) >= bank.members.size()) {
        return nullptr;
    }
    auto decoder = std::make_unique<FileDecoder>(bank.path, bank.members[std::size_t(member)]);
    return decoder->IsPlayable() ? std::move(decoder) : nullptr;
}

std::vector<std::int16_t> ReadWholeSample(SampleDecoder& decoder, bool mono)
{
    // Reads in pieces, because a damaged file may claim any length.
    std::vector<std::int16_t> samples;
    while (decoder.Read(16384, mono, samples) > 0) {
    }
    return samples;
}

} // namespace snd
