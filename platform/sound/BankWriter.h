/*
 * Builds a bank in memory in two steps. MakeWav puts a 44-byte header before raw 16-bit samples,
 * and MakeArchive packs such files into a ustar archive, where a file's index becomes its name.
 * Numbers go into the WAV in the machine's own byte order, so this needs a little-endian machine.
 */
#pragma once

#include <cstdint>
#include <cstdio>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Writes sound banks for BankFile. The same sounds always give the same bytes.
namespace snd {

inline std::string MakeWav(std::span<const std::int16_t> samples, int channels, int rate)
{
    std::string wav;
    const auto add = [&wav](auto value) { wav.append(reinterpret_cast<const char*>(&value), sizeof(value)); };
    const auto bytes = std::uint32_t(samples.size_bytes());
    // The RIFF size leaves out its own first 8 bytes, so 44 bytes of header count as 36.
    wav += "RIFF", add(bytes + 36), wav += "WAVEfmt ", add(16u);
    add(std::uint16_t(1)), add(std::uint16_t(channels)), add(std::uint32_t(rate));
    add(std::uint32_t(rate * 2 * channels)), add(std::uint16_t(2 * channels)), add(std::uint16_t(16));
    wav += "data", add(bytes), wav.append(reinterpret_cast<const char*>(samples.data()), bytes);
    return wav;
}

inline std::string MakeArchive(const std::vector<std::string>& files) // "00.wav", "01.wav" ...
{
    std::string archive;
    for (std::size_t i = 0; i < files.size(); ++i) {
        std::string header(512, '\0');
        std::snprintf(header.data(), 100, "%02zu.wav", i);
        std::snprintf(&header[124], 12, "%011zo", files[i].size());
        header[156] = '0';
        header.replace(257, 8, std::string_view("ustar\00000", 8));
        unsigned sum = 8 * ' '; // header checksum, whose own field counts as spaces
        for (const char c : header) {
            sum += std::uint8_t(c);
        }
        std::snprintf(&header[148], 8, "%06o", sum);
        // Pads each file to whole 512-byte blocks: 700 bytes get 324 zeros, and the outer modulo
        // gives 512 bytes none.
        archive += header + files[i] + std::string((512 - files[i].size() % 512) % 512, '\0');
    }
    return archive + std::string(1024, '\0');
}

} // namespace snd
