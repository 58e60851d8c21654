#pragma once
#include <QAbstractListModel>

#include <algorithm>

/// The rows of a list, each a record that names its fields with eachField() (QK_FIELDS does that). QML reads them by
/// these names: `model.Title`. A script owns the list and hands it out:
///     Q_PROPERTY(QAbstractItemModel *songs READ songs CONSTANT)
///     QAbstractItemModel *songs() { return &rows; }
///     RecordList<Music> rows;
/// What a screen shows beside a record's own fields are fields of a record on top of it. Main thread.
template <class Record> class RecordList : public QAbstractListModel {
public:
    using QAbstractListModel::QAbstractListModel;

    const QList<Record> &all() const { return m_records; }
    bool isEmpty() const { return m_records.isEmpty(); }

    /// Other records: a view keeps its place and the rows that are in both.
    void set(const QList<Record> &now)
    {
        const int before = int(m_records.size()), after = int(now.size()), both = std::min(before, after);
        if (before > both) {
            beginRemoveRows({}, both, before - 1);
            m_records.resize(both);
            endRemoveRows();
        }
        for (int row = 0; row < both; ++row)
            m_records[row] = now[row];
        if (both)
            emit dataChanged(index(0), index(both - 1));
        append(now.mid(both));
    }
    void append(const QList<Record> &more)
    {
        if (more.isEmpty())
            return;
        beginInsertRows({}, int(m_records.size()), int(m_records.size() + more.size()) - 1);
        m_records += more;
        endInsertRows();
    }
    void change(int row, const Record &record)
    {
        m_records[row] = record;
        emit dataChanged(index(row), index(row));
    }
    void remove(int row)
    {
        beginRemoveRows({}, row, row);
        m_records.removeAt(row);
        endRemoveRows();
    }

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : int(m_records.size()); }
    QVariant data(const QModelIndex &index, int role) const override
    {
        QVariant value;
        int number = Qt::UserRole;
        if (index.isValid() && index.row() < m_records.size())
            Record::eachField(m_records[index.row()], [&](const char *, auto &field) {
                if (number++ == role)
                    value = QVariant::fromValue(field);
            });
        return value;
    }
    QHash<int, QByteArray> roleNames() const override
    {
        QHash<int, QByteArray> names;
        int number = Qt::UserRole;
        const Record record{};
        Record::eachField(record, [&](const char *name, auto &) { names.insert(number++, name); });
        return names;
    }

private:
    QList<Record> m_records;
};
