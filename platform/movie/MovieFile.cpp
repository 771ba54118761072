#include "platform/movie/MovieFile.h"

#include "common/code/core/BFErrorRecord.h"
#include "platform/os/Files.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <vector>

namespace {

// FFmpeg frees objects through a pointer to the pointer.
template <auto Free> struct Freed {
    template <class T> void operator()(T* object) const { Free(&object); }
};
struct ScalerFreed {
    void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
};
using FormatRef = std::unique_ptr<AVFormatContext, Freed<avformat_close_input>>;
using CodecRef = std::unique_ptr<AVCodecContext, Freed<avcodec_free_context>>;
using FrameRef = std::unique_ptr<AVFrame, Freed<av_frame_free>>;
using PacketRef = std::unique_ptr<AVPacket, Freed<av_packet_free>>;
using ResamplerRef = std::unique_ptr<SwrContext, Freed<swr_free>>;
using ScalerRef = std::unique_ptr<SwsContext, ScalerFreed>;

constexpr std::size_t kPadding = 64; // the scaler writes whole vectors, even at the end of the last row
constexpr double kDefaultFrame = 1 / 30.0;

std::string GetErrorText(int error)
{
    char text[AV_ERROR_MAX_STRING_SIZE] = "";
    av_strerror(error, text, sizeof text);
    return text;
}

class FFmpegMovie final : public MovieFile {
public:
    FFmpegMovie(const std::string& path, MovieSound* sound) : mPath(path), mSound(sound) {}
    int Open(int soundTrack); // 0 or an FFmpeg error

    int GetWidth() const override { return mPictures->width; }
    int GetHeight() const override { return mPictures->height; }
    bool Advance(double seconds) override;
    const std::uint8_t* GetPixels() const override { return mPixels.data(); }
    bool HasEnded() const override { return mDrained && !mHasNext && mClock >= mEnd; }

private:
    int OpenStreams(int soundTrack);
    int OpenDecoder(int stream, CodecRef& decoder) const;
    int FindSoundTrack(int wanted) const; // returns the track's stream; negative without sound
    bool DecodePicture();
    void ReadPacket();
    void PlaySound();
    void TimePicture();
    void ConvertPicture();
    void ReportDamage(int error);

    const std::string mPath;
    MovieSound* mSound;
    FormatRef mFile;
    CodecRef mPictures, mSamples;
    int mPictureStream = -1, mSampleStream = -1;
    PacketRef mPacket{av_packet_alloc()};
    FrameRef mNext{av_frame_alloc()}, mShown{av_frame_alloc()}, mHeard{av_frame_alloc()};
    ScalerRef mScaler;
    ResamplerRef mResampler{swr_alloc()};
    std::vector<std::uint8_t> mPixels;
    double mClock = 0, mNextTime = 0, mEnd = 0; // seconds
    bool mHasNext = false, mDrained = false, mDamaged = false;
};

int FFmpegMovie::Open(int soundTrack)
{
    // The name comes from data files: it is a local file even if it looks like a URL, and its content may not
    // open URLs either.
    AVDictionary* options = nullptr;
    av_dict_set(&options, "protocol_whitelist", "file", 0);
    AVFormatContext* file = nullptr;
    int error = avformat_open_input(&file, ("file:" + FindRealPath(mPath)).c_str(), nullptr, &options);
    av_dict_free(&options);
    if (error < 0) {
        return error;
    }
    mFile.reset(file);
    error = avformat_find_stream_info(file, nullptr);
    return error < 0 ? error : OpenStreams(soundTrack);
}

int FFmpegMovie::OpenStreams(int soundTrack)
{
    mPictureStream = av_find_best_stream(mFile.get(), AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0);
    if (mPictureStream < 0) {
        return mPictureStream;
    }
    if (const int error = OpenDecoder(mPictureStream, mPictures); error < 0) {
        return error;
    }
    if (GetWidth() <= 0 || GetHeight() <= 0) {
        return AVERROR_INVALIDDATA;
    }
    mPixels.resize(std::size_t(GetWidth()) * std::size_t(GetHeight()) * 4 + kPadding);
    mSampleStream = mSound ? FindSoundTrack(soundTrack) : -1;
    if (mSampleStream >= 0 && OpenDecoder(mSampleStream, mSamples) < 0) {
        mSampleStream = -1; // play the movie without sound
    }
    return 0;
}

int FFmpegMovie::OpenDecoder(int stream, CodecRef& decoder) const
{
    const AVCodecParameters* parameters = mFile->streams[stream]->codecpar;
    const AVCodec* codec = avcodec_find_decoder(parameters->codec_id);
    if (!codec) {
        return AVERROR_DECODER_NOT_FOUND;
    }
    decoder.reset(avcodec_alloc_context3(codec));
    const int error = avcodec_parameters_to_context(decoder.get(), parameters);
    return error < 0 ? error : avcodec_open2(decoder.get(), codec, nullptr);
}

int FFmpegMovie::FindSoundTrack(int wanted) const
{
    int first = -1;
    for (unsigned i = 0; i < mFile->nb_streams; ++i) {
        if (mFile->streams[i]->codecpar->codec_type == AVMEDIA_TYPE_AUDIO) {
            first = first < 0 ? int(i) : first;
            if (wanted-- == 0) {
                return int(i);
            }
        }
    }
    return first;
}

bool FFmpegMovie::Advance(double seconds)
{
    mClock = seconds;
    bool changed = false;
    while ((mHasNext || DecodePicture()) && mNextTime <= seconds) {
        std::swap(mShown, mNext);
        mHasNext = false;
        changed = true;
    }
    if (changed) {
        ConvertPicture();
    }
    return changed;
}

bool FFmpegMovie::DecodePicture()
{
    for (;;) {
        const int result = avcodec_receive_frame(mPictures.get(), mNext.get());
        if (result == 0) {
            TimePicture();
            mHasNext = true;
            return true;
        }
        if (result == AVERROR_EOF || mDrained) {
            return false;
        }
        ReadPacket();
    }
}

// Decodes the next packet. Sound is played immediately, because files store it just ahead of its pictures.
void FFmpegMovie::ReadPacket()
{
    if (const int error = av_read_frame(mFile.get(), mPacket.get()); error < 0) {
        if (error != AVERROR_EOF) {
            ReportDamage(error);
        }
        mDrained = true;
        avcodec_send_packet(mPictures.get(), nullptr); // flushes the pictures that the decoder still holds
        return;
    }
    int error = 0;
    if (mPacket->stream_index == mPictureStream) {
        error = avcodec_send_packet(mPictures.get(), mPacket.get());
    } else if (mPacket->stream_index == mSampleStream) {
        error = avcodec_send_packet(mSamples.get(), mPacket.get());
        while (avcodec_receive_frame(mSamples.get(), mHeard.get()) == 0) {
            PlaySound();
        }
    }
    av_packet_unref(mPacket.get());
    if (error < 0) {
        ReportDamage(error); // continue with the next packet
    }
}

void FFmpegMovie::PlaySound()
{
    if (mHeard->ch_layout.order == AV_CHANNEL_ORDER_UNSPEC) {
        av_channel_layout_default(&mHeard->ch_layout, mHeard->ch_layout.nb_channels);
    }
    const FrameRef plain(av_frame_alloc());
    const bool mono = mHeard->ch_layout.nb_channels == 1;
    av_channel_layout_default(&plain->ch_layout, mono ? 1 : 2);
    plain->format = AV_SAMPLE_FMT_S16;
    plain->sample_rate = mHeard->sample_rate;
    if (const int error = swr_convert_frame(mResampler.get(), plain.get(), mHeard.get()); error < 0) {
        ReportDamage(error);
        swr_close(mResampler.get()); // the next samples configure it again
        return;
    }
    const std::span samples(reinterpret_cast<const std::int16_t*>(plain->data[0]),
                            std::size_t(plain->nb_samples) * (mono ? 1 : 2));
    if (!mono) {
        mSound->Play(samples, plain->sample_rate);
        return;
    }
    std::vector<std::int16_t> stereo; // doubled here, because the resampler would make it quieter
    for (const std::int16_t sample : samples) {
        stereo.insert(stereo.end(), 2, sample);
    }
    mSound->Play(stereo, plain->sample_rate);
}

void FFmpegMovie::TimePicture()
{
    const AVStream* stream = mFile->streams[mPictureStream];
    const double unit = av_q2d(stream->time_base);
    const double rate = av_q2d(stream->avg_frame_rate);
    const std::int64_t start = stream->start_time == AV_NOPTS_VALUE ? 0 : stream->start_time;
    mNextTime = mNext->best_effort_timestamp == AV_NOPTS_VALUE
                    ? mEnd
                    : double(mNext->best_effort_timestamp - start) * unit;
    mEnd = mNextTime + (rate > 0 ? 1 / rate : kDefaultFrame);
}

void FFmpegMovie::ConvertPicture()
{
    const auto format = AVPixelFormat(mShown->format);
    mScaler.reset(sws_getCachedContext(mScaler.release(), mShown->width, mShown->height, format, GetWidth(),
                                       GetHeight(), AV_PIX_FMT_BGRA, SWS_BILINEAR, nullptr, nullptr,
                                       nullptr));
    if (!mScaler) {
        ReportDamage(AVERROR_INVALIDDATA);
        return;
    }
    constexpr int kOne = 1 << 16;
    const int* colors = sws_getCoefficients(mShown->colorspace);
    sws_setColorspaceDetails(mScaler.get(), colors, mShown->color_range == AVCOL_RANGE_JPEG, colors, 1, 0,
                             kOne, kOne);
    std::uint8_t* const target[] = {mPixels.data()};
    const int pitch[] = {GetWidth() * 4};
    sws_scale(mScaler.get(), mShown->data, mShown->linesize, 0, mShown->height, target, pitch);
}

void FFmpegMovie::ReportDamage(int error)
{
    if (!mDamaged) { // once, not for each packet
        mDamaged = true;
        BFErrorRecord("MovieFile::Advance") << mPath << " is damaged: " << GetErrorText(error) << '\n';
    }
}

} // namespace

std::unique_ptr<MovieFile> MovieFile::Open(const std::string& path, int soundTrack, MovieSound* sound)
{
    av_log_set_level(AV_LOG_QUIET); // errors go to our own log
    auto movie = std::make_unique<FFmpegMovie>(path, sound);
    if (const int error = movie->Open(soundTrack); error < 0) {
        BFErrorRecord("MovieFile::Open") << path << " is no movie: " << GetErrorText(error) << '\n';
        return nullptr;
    }
    return movie;
}
