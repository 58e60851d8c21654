#pragma once
#include <QHash>
#include <QObject>
#include <QStringList>
#include <QtQml/qqmlregistration.h>

/// The listed words that begin with one character, each without that character; shorter ones come first.
class WordGroup {
public:
    void Add(const QString &word) { groupList += word; }
    qsizetype Count() const { return groupList.size(); }
    const QString &GetWord(qsizetype index) const { return groupList[index]; }

private:
    QStringList groupList;
};

/// Masks listed words in what people write. Full-width forms match their half-width forms; case matters. A word that
/// ends in a Latin letter isn't masked where further letters follow it.
class FilterWord {
public:
    /// With the app's list, assets/embedded/dirtywords.txt. Throws when that is missing.
    FilterWord();
    /// With a list of one word on each line.
    explicit FilterWord(const QString &list);

    QString SourceText;
    /// `SourceText` with one `replaceChar` for each character of a listed word.
    QString Filter(QChar replaceChar);

    const QString &AllFilterWord() const { return m_AllFilterWord; }
    /// Every piece that was masked so far, as it was written.
    const QStringList &IllegalWords() const { return m_illegalWords; }

    /// Folds full-width forms to half-width ones.
    static QString ToDBC(QString input);
    static bool isCHS(QChar c) { return c.unicode() >= 0x4E00 && c.unicode() <= 0x9FA5; }
    static bool isNum(QChar c) { return c >= u'0' && c <= u'9'; }
    static bool isAlphabet(QChar c) { return (c >= u'a' && c <= u'z') || (c >= u'A' && c <= u'Z'); }

private:
    qsizetype matchLength(QStringView folded) const;

    QString m_AllFilterWord;
    QHash<QChar, WordGroup> m_lexicon;
    QStringList m_illegalWords;
};

/// The app's one word filter: `EmojiText { text: SystemUtil.IsInvaild(comment) }`. Main thread.
class SystemUtil : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
public:
    /// The text with listed words masked by '*'.
    Q_INVOKABLE static QString Filter(const QString &str);
    /// The same, despite its name; without a word list the text comes back as it is.
    Q_INVOKABLE static QString IsInvaild(const QString &str);
};
