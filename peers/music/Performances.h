#pragma once
// The works that a new server's square has: some of our songs, as played by its sample accounts. Their videos and covers
// are in assets/works, made by peers/demovideo.
#include "peers/music/Piece.h"

namespace music {

struct Performance {
    const char *name; ///< of its files
    const char *song;
    int tempoPercent;
    int account; ///< counted from 1, as the telephones are
    const char *title, *topic, *city;
    int offsetMs; ///< how far the video runs ahead of the keys

    Piece piece() const;
    std::vector<Stroke> strokes() const { return play(piece()); }
    /// Where the last key ends, in the keys' time.
    int lengthMs() const;
    int videoLengthMs() const { return offsetMs + lengthMs() + 2000; }
};

/// The oldest first.
inline constexpr Performance performances[] = {
    {"twinkle", "小星星", 110, 6, "我的第一首《小星星》", "piano-test", "南京市", 800},
    {"minuet", "G大调小步舞曲", 85, 1, "《G大调小步舞曲》慢速示范：先听左手", "teaching", "上海市", 1500},
    {"jasmine", "茉莉花", 110, 5, "弹给妈妈听的《茉莉花》", "pop-hits", "成都市", 2300},
    {"bamboo", "竹林听雨", 100, 2, "雨天即兴：竹林听雨", "improvisation", "", 1200},
    {"turkish", "土耳其进行曲", 100, 2, "莫扎特《土耳其进行曲》", "classical-music", "广州市", 1800},
    {"elise", "致爱丽丝", 100, 4, "练了一个月的《致爱丽丝》", "classical-music", "北京市", 2000},
};

}
