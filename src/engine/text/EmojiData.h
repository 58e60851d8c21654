#pragma once
#include <QObject>
#include <QStringList>
#include <QtQml/qqmlregistration.h>

/// One emoji: its code, such as "[#微笑]", and the character of the colour font that shows it.
struct EmojiSprites {
    QString key;
    QString sprite;
};

/// The emoji of chats and comments (assets/embedded/emoji.txt). Texts are stored and sent with the codes; only what is
/// shown has the pictures.
class EmojiData : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QStringList names READ names CONSTANT)
public:
    /// In the order of the emoji panel.
    static const QList<EmojiSprites> &datas();
    /// The entries of a table with a code, a tab and a character on each line. Of two equal codes the first counts.
    static QList<EmojiSprites> read(const QString &table);
    /// The codes without "[#" and "]".
    static QStringList names();

    /// The text with every known code replaced by its emoji. Other brackets stay as typed.
    Q_INVOKABLE static QString ParserText(const QString &content);
    Q_INVOKABLE static bool IsSpace(const QString &text) { return text.trimmed().isEmpty(); }
    /// The text without its last code or, where it ends in none, its last character.
    Q_INVOKABLE static QString withoutLast(const QString &text);

    /// For EmojiTextNew, whose codes are an emoji's number in capitals, "[1F3B9]": each becomes its emoji, or "XX" when it
    /// is unknown or no `pictures` are wanted.
    Q_INVOKABLE static QString parseNumbered(const QString &content, bool pictures);
};
