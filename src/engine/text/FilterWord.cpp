#include "engine/text/FilterWord.h"

#include "engine/Guarded.h"

#include <QFile>

static QString shippedWordList()
{
    QFile file(":/assets/dirtywords.txt");
    if (!file.open(QIODevice::ReadOnly))
        throw std::runtime_error("the list of filtered words is missing");
    return QString::fromUtf8(file.readAll());
}

FilterWord::FilterWord() : FilterWord(shippedWordList()) {}

FilterWord::FilterWord(const QString &list) : m_AllFilterWord(list)
{
    QStringList words = ToDBC(list).remove('\r').split('\n', Qt::SkipEmptyParts);
    words.sort(); // a word comes before those that begin with it
    words.removeDuplicates();
    for (const auto &word : std::as_const(words))
        m_lexicon[word.front()].Add(word.mid(1));
}

QString FilterWord::ToDBC(QString input)
{
    for (QChar &c : input) {
        if (c.unicode() == 0x3000)
            c = u' ';
        else if (c.unicode() >= 0xFF01 && c.unicode() <= 0xFF5E)
            c = QChar(c.unicode() - 0xFF01 + u'!');
    }
    return input;
}

/// The length of the shortest listed word with which the text begins, or 0.
qsizetype FilterWord::matchLength(QStringView folded) const
{
    const auto group = m_lexicon.constFind(folded.front());
    for (qsizetype i = 0; group != m_lexicon.end() && i < group->Count(); ++i) {
        const QString &rest = group->GetWord(i);
        if (!folded.sliced(1).startsWith(rest))
            continue;
        const qsizetype length = rest.size() + 1;
        const bool runsOn = !rest.isEmpty() && isAlphabet(rest.back()) && length < folded.size() && isAlphabet(folded[length]);
        if (!runsOn)
            return length;
    }
    return 0;
}

QString FilterWord::Filter(QChar replaceChar)
{
    const QString folded = ToDBC(SourceText);
    QString result = SourceText;
    for (qsizetype cursor = 0; cursor < folded.size();) {
        const qsizetype length = matchLength(QStringView(folded).sliced(cursor));
        if (length > 0) {
            m_illegalWords += SourceText.mid(cursor, length);
            std::fill_n(result.begin() + cursor, length, replaceChar);
        }
        cursor += std::max<qsizetype>(length, 1);
    }
    return result;
}

QString SystemUtil::Filter(const QString &str)
{
    static FilterWord filter;
    filter.SourceText = str;
    return filter.Filter(u'*');
}

QString SystemUtil::IsInvaild(const QString &str)
{
    QString result = str;
    guarded("word filter", [&] { result = Filter(str); });
    return result;
}
