// A chat in which every row is of another kind than the last, which is the worst for recycled rows; and a voice's delay.
#include "social/chat/ChatRoom.h"
#include "social/game6manger.h"
#include "social/voice/ChatAudio.h"
#include "social/voice/VoiceTake.h"
#include "testing/FrameTimes.h"
#include "testing/Peer.h"
#include "testing/TestGallery.h"

static void FlickThroughAllKinds(benchmark::State &state)
{
    School school({.messaging = true});
    TestGallery files;
    game6manger::statrChat(im::Conv::user("100000001"));
    school.settle();
    QList<im::Element> kinds{ToolBox::customMessage{ToolBox::customMessageType::Messge, "慢慢练"}.toElement(),
                             ToolBox::customMessage{ToolBox::customMessageType::Work, ToolBox::Work().toJson()}.toElement()};
    for (auto type : {im::ElemType::Image, im::ElemType::Sound, im::ElemType::Video, im::ElemType::File}) {
        im::Element &element = kinds.emplace_back();
        element.type = type;
        element.localPath = element.localThumbPath = files.addPicture("a.png");
    }
    for (int id = -1; id >= -5000; --id) {
        im::Message message = IMSDK::get().newMessage(game6manger::openChat(), kinds[-id % kinds.size()]);
        message.id = id;
        school.script<ChatRoom>()->history()->put({message});
    }
    school.settle();
    QQuickItem *list = school.find("chatList");
    FrameTimes times;
    for (auto _ : state)
        times.flick(school, list);
    times.report(state);
}
BENCHMARK(FlickThroughAllKinds)->Iterations(40)->Unit(benchmark::kMillisecond);

// Of a voice that is on the device. The first includes loading the player's library.
static void TapToVoice(benchmark::State &state)
{
    School school;
    TestGallery files;
    ChatAudio audio;
    im::Element voice;
    voice.localPath = files.addFile("a.wav", VoiceTake().wave(10));
    for (auto _ : state) {
        QElapsedTimer clock;
        clock.start();
        audio.AudioPlay("voice", voice);
        school.waitInRealTime([&] { return audio.state() != ChatAudio::Loading; });
        state.counters.try_emplace("first_ms", clock.elapsed());
        state.counters["last_ms"] = clock.elapsed();
        ChatAudio::stopAny();
    }
}
BENCHMARK(TapToVoice)->Iterations(10)->UseRealTime()->Unit(benchmark::kMillisecond);
