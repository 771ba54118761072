#pragma once

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

#include <cstdint>
#include <cstring>
#include <gtest/gtest.h>
#include <string>
#include <vector>

// Writes a movie for tests: ten pictures a second, each with one colour above a black lower half, and sound
// tracks that repeat one sample value each.
struct SampleMovie {
    static constexpr int kWidth = 16, kHeight = 8, kRate = 8000;
    static constexpr int kSamples = kRate / 10; // per picture

    std::vector<std::uint32_t> colors;
    std::vector<std::int16_t> tracks;

    void Write(const std::string& path) const
    {
        AVFormatContext* file = nullptr;
        ASSERT_GE(avformat_alloc_output_context2(&file, nullptr, "nut", path.c_str()), 0);
        AVCodecParameters& pictures = AddStream(*file, AVMEDIA_TYPE_VIDEO, AV_CODEC_ID_RAWVIDEO, 10);
        pictures.format = AV_PIX_FMT_YUV420P;
        pictures.codec_tag = avcodec_pix_fmt_to_codec_tag(AV_PIX_FMT_YUV420P);
        pictures.width = kWidth;
        pictures.height = kHeight;
        for (std::size_t i = 0; i < tracks.size(); ++i) {
            AVCodecParameters& sound = AddStream(*file, AVMEDIA_TYPE_AUDIO, AV_CODEC_ID_PCM_S16LE, kRate);
            sound.sample_rate = kRate;
            av_channel_layout_default(&sound.ch_layout, 1);
        }
        ASSERT_GE(avio_open(&file->pb, path.c_str(), AVIO_FLAG_WRITE), 0);
        ASSERT_GE(avformat_write_header(file, nullptr), 0);
        for (std::size_t i = 0; i < colors.size(); ++i) {
            for (std::size_t track = 0; track < tracks.size(); ++track) {
                AddPacket(*file, int(track) + 1, std::int64_t(i) * kSamples,
                          std::vector<std::int16_t>(kSamples, tracks[track]));
            }
            AddPacket(*file, 0, std::int64_t(i), MakePicture(colors[i]));
        }
        av_write_trailer(file);
        avio_closep(&file->pb);
        avformat_free_context(file);
    }

private:
    // YUV 4:2:0: a plane of brightness and two of colour at half the width and height.
    static std::vector<std::uint8_t> MakePicture(std::uint32_t argb)
    {
        constexpr int kPixels = kWidth * kHeight;
        const int r = int(argb >> 16 & 255), g = int(argb >> 8 & 255), b = int(argb & 255);
        const int planes[] = {16 + (66 * r + 129 * g + 25 * b) / 256,
                              128 + (-38 * r - 74 * g + 112 * b) / 256,
                              128 + (112 * r - 94 * g - 18 * b) / 256};
        std::vector<std::uint8_t> picture;
        for (const int plane : {0, 1, 2}) {
            const std::size_t half = (plane == 0 ? kPixels : kPixels / 4) / 2;
            picture.insert(picture.end(), half, std::uint8_t(planes[plane]));
            picture.insert(picture.end(), half, plane == 0 ? 16 : 128);
        }
        return picture;
    }
    static AVCodecParameters& AddStream(AVFormatContext& file, AVMediaType type, AVCodecID codec, int rate)
    {
        AVStream& stream = *avformat_new_stream(&file, nullptr);
        stream.time_base = {1, rate};
        stream.avg_frame_rate = {type == AVMEDIA_TYPE_VIDEO ? rate : 0, 1};
        stream.codecpar->codec_type = type;
        stream.codecpar->codec_id = codec;
        return *stream.codecpar;
    }
    template <class T>
    static void AddPacket(AVFormatContext& file, int stream, std::int64_t time, const std::vector<T>& data)
    {
        AVPacket* packet = av_packet_alloc();
        av_new_packet(packet, int(data.size() * sizeof(T)));
        std::memcpy(packet->data, data.data(), data.size() * sizeof(T));
        packet->stream_index = stream;
        packet->pts = packet->dts =
            av_rescale_q(time, {1, stream == 0 ? 10 : kRate}, file.streams[stream]->time_base);
        packet->flags = AV_PKT_FLAG_KEY;
        av_write_frame(&file, packet);
        av_packet_free(&packet);
    }
};
