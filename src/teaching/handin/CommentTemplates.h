#pragma once
#include <QList>
#include <QString>

/// A teacher's comment templates on the device: a folder with a file NUMBER.txt for each, which holds the number, CR LF,
/// the text and CR LF. Blocking; one caller at a time.
class CommentTemplates {
public:
    struct Local {
        int ID = 0;
        QString Contents;
        bool operator==(const Local &) const = default;
    };
    static constexpr int MostTemplates = 20;

    explicit CommentTemplates(QString folder) : LocalPath(std::move(folder)) {}

    /// In the order of their numbers. Files that hold no template are passed over.
    QList<Local> LocalData() const;
    /// False when there is no room for another. A text that is there already isn't saved twice. Throws std::system_error.
    bool LocalDataWrite(const QString &text) const;

private:
    QString LocalPath;
};
