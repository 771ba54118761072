#include "platform/movie/MovieFile.h"

#include "common/code/core/BFLog.h"
#include "platform/movie/MovieProbe.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>

namespace {

class Loudspeaker : public MovieSound {
public:
    void Play(std::span<const std::int16_t> stereo, int rate) override
    {
        EXPECT_EQ(rate, SampleMovie::kRate);
        samples.insert(samples.end(), stereo.begin(), stereo.end());
    }
    std::vector<std::int16_t> samples;
};

class MovieFileTest : public testing::Test {
protected:
    MovieFileTest() { BFLog::Create(BFLog::kMain); }
    ~MovieFileTest() override { std::filesystem::remove(mPath); }

    static void ExpectColor(const MovieFile& movie, std::uint32_t argb)
    {
        const std::uint8_t* lastPixel =
            movie.GetPixels() + (SampleMovie::kWidth * SampleMovie::kHeight - 1) * 4;
        for (int channel = 0; channel < 4; ++channel) {
            EXPECT_NEAR(movie.GetPixels()[channel], argb >> (8 * channel) & 255, 6) << channel;
            EXPECT_NEAR(lastPixel[channel], channel == 3 ? 255 : 0, 6) << channel;
        }
    }
    const std::string mName = "ovie" + std::to_string(getpid()) + ".bik";
    const std::string mPath = testing::TempDir() + 'M' + mName;
};

TEST_F(MovieFileTest, ShowsThePictureForTheGivenTime)
{
    SampleMovie{.colors = {0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0xFFFFFFFF}, .tracks = {100}}.Write(mPath);
    const auto movie = MovieFile::Open(testing::TempDir() + 'm' + mName, 0, nullptr); // in any letter case
    ASSERT_TRUE(movie);
    EXPECT_EQ(movie->GetWidth(), SampleMovie::kWidth);
    EXPECT_EQ(movie->GetHeight(), SampleMovie::kHeight);
    const struct {
        double time;
        bool changed;
        std::uint32_t color;
        bool ended;
    } kSteps[] = {
        {0, true, 0xFFFF0000, false},    {0.05, false, 0xFFFF0000, false}, {0.25, true, 0xFF0000FF, false},
        {0.35, true, 0xFFFFFFFF, false}, {0.39, false, 0xFFFFFFFF, false}, {0.41, false, 0xFFFFFFFF, true},
        {99, false, 0xFFFFFFFF, true},
    };
    for (const auto& step : kSteps) {
        SCOPED_TRACE(step.time);
        EXPECT_EQ(movie->Advance(step.time), step.changed);
        ExpectColor(*movie, step.color);
        EXPECT_EQ(movie->HasEnded(), step.ended);
    }
}

TEST_F(MovieFileTest, PlaysTheChosenSoundTrack)
{
    SampleMovie{.colors = {1, 2, 3}, .tracks = {100, 200}}.Write(mPath);
    for (const auto& [track, value] : {std::pair{0, 100}, {1, 200}, {7, 100}, {-1, 100}}) {
        Loudspeaker sound;
        const auto movie = MovieFile::Open(mPath, track, &sound);
        ASSERT_TRUE(movie);
        movie->Advance(0);
        EXPECT_GE(sound.samples.size(), 2u * SampleMovie::kSamples) << track;
        movie->Advance(1);
        EXPECT_EQ(sound.samples.size(), 3u * 2 * SampleMovie::kSamples) << track;
        EXPECT_EQ(sound.samples.front(), value) << track;
        EXPECT_EQ(sound.samples.back(), value) << track;
    }
}

TEST_F(MovieFileTest, DamagedFilesAreReported)
{
    testing::internal::CaptureStderr();
    EXPECT_FALSE(MovieFile::Open(mPath, 0, nullptr));
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("is no movie: No such file"));

    std::ofstream(mPath) << "BIKi but nothing behind";
    testing::internal::CaptureStderr();
    EXPECT_FALSE(MovieFile::Open(mPath, 0, nullptr));
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("[ERROR | MovieFile::Open"));

    SampleMovie{.colors = std::vector<std::uint32_t>(20, 0xFFFF0000), .tracks = {100}}.Write(mPath);
    std::filesystem::resize_file(mPath, std::filesystem::file_size(mPath) / 2 + 3);
    const auto torn = MovieFile::Open(mPath, 0, nullptr);
    ASSERT_TRUE(torn);
    EXPECT_TRUE(torn->Advance(0.3));
    ExpectColor(*torn, 0xFFFF0000);
    testing::internal::CaptureStderr();
    torn->Advance(3);
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("is damaged: "));
    EXPECT_TRUE(torn->HasEnded());
}

} // namespace
