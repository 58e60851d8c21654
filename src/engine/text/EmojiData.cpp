/*
 * Turns emoji codes within texts into characters, using one table that is read from the resources
 * on first use and then kept. Both parsing methods look codes up in a hash that spritesBy builds
 * from this table, and both rebuild the text through replaceMatches.
 */
#include "engine/text/EmojiData.h"

#include "base/Debugger.h"

#include <QFile>
#include <QHash>
#include <QRegularExpression>
#include <QTextBoundaryFinder>

namespace {

// Where keyOf gives two entries the same key, the later one wins.
template <class KeyOf> QHash<QString, QString> spritesBy(KeyOf keyOf)
{
    QHash<QString, QString> sprites;
    for (const auto &entry : EmojiData::datas())
        sprites.insert(keyOf(entry), entry.sprite);
    return sprites;
}

const QHash<QString, QString> &spritesByCode()
{
    static const auto sprites = spritesBy([](const EmojiSprites &entry) { return entry.key; });
    return sprites;
}

template <class Replacement>
QString replaceMatches(const QString &text, const QRegularExpression &pattern, Replacement replacement)
{
    QString result;
    qsizetype done = 0;
    // Copies the text between matches unchanged and puts the replacement in place of each match.
    // `done` marks the end of what has been handled, and the rest follows after the loop.
    for (const auto &match : pattern.globalMatch(text)) {
        result += QStringView(text).sliced(done, match.capturedStart() - done);
        result += replacement(match.captured());
        done = match.capturedEnd();
    }
    return result += QStringView(text).sliced(done);
}

} // namespace

const QList<EmojiSprites> &EmojiData::datas()
{
    static const auto entries = [] {
        QFile file(":/assets/emoji.txt");
        // After a failure readAll() returns nothing, so the list stays empty and codes are left
        // without pictures.
        if (!file.open(QIODevice::ReadOnly))
            Debugger::LogError("_asset is null");
        return read(QString::fromUtf8(file.readAll()));
    }();
    return entries;
}

QList<EmojiSprites> EmojiData::read(const QString &table)
{
    QList<EmojiSprites> entries;
    for (const auto &line : table.split('\n', Qt::SkipEmptyParts)) {
        const QString key = line.section('\t', 0, 0);
        if (std::ranges::find(entries, key, &EmojiSprites::key) != entries.end())
            Debugger::LogError("emoji repeat,key:" + key.toStdString());
        else
            entries.append({key, line.section('\t', 1, 1).trimmed()});
    }
    return entries;
}

QStringList EmojiData::names()
{
    QStringList names;
    // "[#微笑]" loses two characters in front and one at the end, which leaves "微笑".
    for (const auto &entry : datas())
        names += entry.key.mid(2).chopped(1);
    return names;
}

QString EmojiData::ParserText(const QString &content)
{
    static const QRegularExpression code(R"(\[#[^\[\]]+\])");
    // The key is also the default value, so an unknown code comes back as it was.
    return replaceMatches(content, code, [](const QString &key) { return spritesByCode().value(key, key); });
}

QString EmojiData::withoutLast(const QString &text)
{
    // The rest from the last bracket must be a known code as a whole. "[#微笑]a" is not, so only the
    // "a" goes.
    const qsizetype code = text.lastIndexOf('[');
    if (code >= 0 && spritesByCode().contains(text.mid(code)))
        return text.left(code);
    QTextBoundaryFinder characters(QTextBoundaryFinder::Grapheme, text);
    characters.toEnd();
    // Goes by grapheme, so a character made of several code units is not cut apart. For an empty
    // text the boundary is -1, hence the lower limit.
    return text.left(std::max<qsizetype>(0, characters.toPreviousBoundary()));
}

QString EmojiData::parseNumbered(const QString &content, bool pictures)
{
    static const QRegularExpression code(R"(\[[A-Z0-9]+\])");
    // The key comes from the first code point only: U+1F3B9 gives "[1F3B9]".
    static const auto sprites =
        spritesBy([](const EmojiSprites &entry) { return QString("[%1]").arg(entry.sprite.toUcs4().value(0), 0, 16).toUpper(); });
    return replaceMatches(content, code, [&](const QString &key) { return pictures ? sprites.value(key, "XX") : "XX"; });
}
