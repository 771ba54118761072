#include "platform/peripherals/SpeechRecognizer.h"

#include "platform/peripherals/SpeechProbe.h"

namespace {

constexpr std::string_view kVocabulary =
    "3 breach and clear\n7 hold position\n12 weapons free\n20 follow me\n";

// Passes on blocks of the microphone's size and returns the flags of the last one.
unsigned Listen(SpeechRecognizer& recognizer, std::span<const std::int16_t> samples)
{
    unsigned flags = 0;
    for (; samples.size() >= 640 && (flags & SpeechRecognizer::kResultReady) == 0;
         samples = samples.subspan(640)) {
        flags = recognizer.Process(samples.first(640));
    }
    return flags;
}

TEST(SpeechRecognizer, RecognisesThePhrasesOfItsVocabulary)
{
    const std::unique_ptr<SpeechRecognizer> recognizer = SpeechRecognizer::Open("sphinx", "en-us\n");
    ASSERT_NE(recognizer, nullptr);
    EXPECT_EQ(recognizer->Process(Speak("follow me")), 0u); // no vocabulary yet
    ASSERT_TRUE(recognizer->SetVocabulary(kVocabulary));
    const struct {
        const char* text;
        int phrase; // -1: none
    } cases[] = {
        {"hold position", 7}, {"breach and clear", 3}, {"what time is it please", -1}, {"follow me", 20}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.text);
        EXPECT_EQ(Listen(*recognizer, Speak(c.text)), 7u);
        std::vector<SpeechRecognizer::Result> results;
        ASSERT_TRUE(recognizer->GetResults(results));
        EXPECT_EQ(results[0].score < -1 ? -1 : results[0].phrase, c.phrase) << results[0].score;
    }
}

TEST(SpeechRecognizer, SilenceEndsWithoutAResult)
{
    const std::unique_ptr<SpeechRecognizer> recognizer = SpeechRecognizer::Open("sphinx", "en-us");
    ASSERT_TRUE(recognizer->SetVocabulary(kVocabulary));
    const std::vector<std::int16_t> silence(9 * 16000, 0);
    EXPECT_EQ(Listen(*recognizer, std::span(silence).first(16000)), 0u);
    EXPECT_EQ(Listen(*recognizer, silence),
              SpeechRecognizer::kResultReady | SpeechRecognizer::kRecordingFinished);
    std::vector<SpeechRecognizer::Result> results;
    EXPECT_FALSE(recognizer->GetResults(results));
}

TEST(SpeechRecognizer, DamagedFilesAreRefused)
{
    for (const char* network : {"", "xx-xx", "../en-us/en-us", "\x7f\x45"}) {
        EXPECT_EQ(SpeechRecognizer::Open("sphinx", network), nullptr) << network;
    }
    const std::unique_ptr<SpeechRecognizer> recognizer = SpeechRecognizer::Open("sphinx", "en-us");
    for (const char* vocabulary : {"", "follow me", "1 follow me\n2", "1 follow xqzt", "1 follow | me",
                                   "1 read(2) me", "1 me;\n2 <x>"}) {
        EXPECT_FALSE(recognizer->SetVocabulary(vocabulary)) << vocabulary;
    }
    EXPECT_FALSE(recognizer->CheckUser(""));
}

} // namespace
