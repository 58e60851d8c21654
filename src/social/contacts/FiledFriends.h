#pragma once
#include "engine/RecordList.h"
#include "social/contacts/ServiceScript.h"

struct FriendRow {
    QString userId, name, face;
    QString letter;
    bool opensLetter = false, closesLetter = false; ///< the first and the last row of its letter
    QK_FIELDS(userId, name, face, letter, opensLetter, closesLetter)
};

/// The user's friends under the letters A to Z and "#", for LetteredList.qml.
class FiledFriends : public ServiceScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)
    /// Those that have a row.
    Q_PROPERTY(QStringList letters READ letters NOTIFY filed)
    /// As a Load's.
    Q_PROPERTY(QString state READ state NOTIFY filed)
public:
    static constexpr const char *PageName = "MailListUI";

    /// Slow at its first call: see Pinyin.
    static QList<FriendRow> file(const QList<im::FriendProfile> &friends);

    void Awake() override;

    Q_INVOKABLE virtual void reload();
    Q_INVOKABLE static void openCard(const QString &userId);
    /// The first row of that letter, or -1.
    Q_INVOKABLE int rowOfLetter(const QString &letter) const;

    RecordList<FriendRow> *rows() { return &m_rows; }
    QStringList letters() const;
    virtual QString state() const;

signals:
    void filed();

protected:
    virtual bool isListed(const QString & /*userId*/) const { return true; }
    void refile();

    RecordList<FriendRow> m_rows;

private:
    bool m_filing = false;
};
