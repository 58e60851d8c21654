#pragma once
#include <QStringList>

/// Earlier searches: one text file for each in a folder, named by the text and holding it. Its operations block and may
/// throw: they are for tasks.
class SearchHistory {
public:
    explicit SearchHistory(QString folder) : m_folder(std::move(folder)) {}

    /// A text with a path separator is not kept.
    static bool keeps(const QString &text) { return !text.isEmpty() && !text.contains(u'/') && !text.contains(u'\\'); }

    /// The latest first; sub-folders count too.
    QStringList entries() const;
    void record(const QString &text) const;
    void remove(const QString &text) const;

private:
    QString m_folder;
};
