#pragma once
// What the app itself writes into a conversation: the envelope of a custom element, and the homework card.
#include "messaging/Records.h"

namespace ToolBox {

enum class customMessageType {
    Messge = 0, ///< typed text
    Work = 1,   ///< a homework card
    Piano = 2,  ///< unused
    Danmu = 3,  ///< a comment in a live room
    Token = 4,  ///< controls a live class or a call
    Text = 5,   ///< a clock value, for timing tests
};

struct customMessage {
    customMessageType type = customMessageType::Messge;
    QString data;

    /// {"type":0,"data":"abc"}
    QString toJson() const;
    im::Element toElement() const;
    /// Nothing for another kind of element, or for one that holds no envelope.
    static std::optional<customMessage> of(const im::Element &element);

    /// Whether it has a bubble in a chat, and makes its row new.
    bool isShownInChat() const;
    /// In the bubble. Empty for a homework card, which has one of its own.
    QString words() const;
    /// In the chat's row.
    QString preview() const;
};

/// Another form of a live comment's text. Nobody sends it.
struct DangMu {
    QString messge;
    QK_FIELDS(messge)
};

/// The homework card. The names and the order of its fields are the contract between apps.
struct Work {
    enum Model { FreePractice, Beginner, Professional };

    QString OwnerID, OwnerHeadimageURL, OwnerNickName; ///< as the sender states them: trust the message's sender
    int prtime = 0;                                    ///< practice time in seconds
    int PricticeSum = 0;                               ///< free practice: how many times
    QString workName;
    qint64 workID = 0; ///< the song
    int model = FreePractice;
    int model_child = 0; ///< a PracticeMode::Number; -1 none chosen
    int BPM = 0;
    QString Endtime; ///< "2022/5/3"
    int rhythm = 0, timevalue = 0, power = 0;
    QString intoduse; ///< the postscript
    QK_FIELDS(OwnerID, OwnerHeadimageURL, OwnerNickName, prtime, PricticeSum, workName, workID, model, model_child, BPM, Endtime,
              rhythm, timevalue, power, intoduse)

    QString toJson() const;
    static std::optional<Work> fromJson(const QString &text);
    /// Without a song: a card that asks for any practice.
    bool isFree() const { return model == FreePractice && workName.isEmpty(); }
    /// "自由练习" or "曲谱练习".
    QString kind() const;
    /// The song, or the kind of a card without one.
    QString title() const;
    /// "跟弹"; empty when none was chosen.
    QString modeName() const;
    /// What it asks of the pupil, one by one: "跟弹模式", "BPM 80".
    QStringList facts() const;
    /// What a hand-in keeps of it: a line by which the teacher knows it again, "曲谱练习 · 小星星", and one that says what
    /// was asked, "曲谱练习 · 跟弹模式 · BPM 80".
    QString summary() const;
    /// The two lines of a summary. Another text may have only one, which stands for both.
    struct Summary {
        QString name, asked;
    };
    static Summary readSummary(const QString &text);
};

}
