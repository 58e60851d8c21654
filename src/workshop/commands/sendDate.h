#pragma once
#include "engine/SceneScript.h"

/// The test page "sendDate": composes commands of the older text protocol from rows of three numbers.
class sendDate : public SceneScript {
    Q_OBJECT
    QML_NAMED_ELEMENT(SendDate)
    Q_PROPERTY(int rowCount MEMBER RowCount CONSTANT)
    Q_PROPERTY(QString sent MEMBER m_sent NOTIFY sentChanged)
public:
    static constexpr int RowCount = 5;

    /// Changes a field, of which a row has three.
    Q_INVOKABLE void setField(int row, int field, const QString &text) { m_list[row][field] = text; }
    /// Both send a command for each row whose fields are all filled.
    Q_INVOKABLE void onClick();
    Q_INVOKABLE void upClick();

signals:
    void sentChanged();

private:
    using Row = std::array<QString, 3>;
    void send(const std::function<QString(const Row &)> &compose);

    std::array<Row, RowCount> m_list;
    QString m_sent; // the last commands, a line each
};
