#pragma once
#include "engine/PaintedItem.h"

#include <QImage>

/// A text as a QR code, black on white with the margin that readers need. Give it a square size.
class QrPicture : public PaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString text READ text WRITE setText NOTIFY textChanged)
public:
    using PaintedItem::PaintedItem;

    /// The code with one pixel for each module. Null for an empty text, and for one that no code can hold.
    static QImage modulesOf(const QString &text);

    QString text() const { return m_text; }
    void setText(const QString &text);
    void paint(QPainter *painter) override;

signals:
    void textChanged();

private:
    QString m_text;
    QImage m_modules;
};
