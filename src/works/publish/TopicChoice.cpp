#include "works/publish/TopicChoice.h"

const QList<std::pair<QString, QString>> TopicChoice::TagDict{
    {"classical-music", "古典乐曲演奏"}, {"pop-hits", "流行音乐演奏"}, {"improvisation", "即兴演奏"},
    {"music-theory", "乐理知识"},        {"teaching", "教学辅导"},     {"piano-test", "钢琴考级"}};

QStringList TopicChoice::labels()
{
    QStringList all;
    for (const auto &topic : TagDict)
        all.append("# " + topic.second);
    return all;
}

void TopicChoice::OnTopicSelection(int num)
{
    m_chosen = num == m_chosen ? -1 : num;
    emit chosenChanged();
}

void TopicChoice::chooseByKey(const QString &key)
{
    const auto topic = std::ranges::find(TagDict, key, [](const auto &entry) { return entry.first; });
    m_chosen = topic == TagDict.end() ? -1 : int(topic - TagDict.begin());
    emit chosenChanged();
}
