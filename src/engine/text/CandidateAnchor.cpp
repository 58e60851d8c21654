/*
 * Filters the events of whichever object has the window's focus and answers its cursor rectangle
 * queries itself. The filter moves along with the focus, so only one object is watched at a time.
 */
#include "engine/text/CandidateAnchor.h"

#include "engine/Design.h"

#include <QInputMethodQueryEvent>
#include <QWindow>

CandidateAnchor::CandidateAnchor(QWindow *window) : QObject(window)
{
    connect(window, &QWindow::focusObjectChanged, this, [this](QObject *focused) {
        if (m_field)
            m_field->removeEventFilter(this);
        m_field = focused;
        if (m_field)
            m_field->installEventFilter(this);
    });
}

bool CandidateAnchor::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() != QEvent::InputMethodQuery)
        return false;
    auto *query = static_cast<QInputMethodQueryEvent *>(event);
    if (!query->queries().testFlag(Qt::ImCursorRectangle))
        return false;
    // Returning true keeps the query from the field, so the field has to fill in its answer here
    // first.
    watched->event(query);
    QRectF cursor = query->value(Qt::ImCursorRectangle).toRectF();
    if (cursor.height() > 0) {
        // At a pixel ratio of 1 and a zoom of 0.5 this is 2, so the cursor becomes at least 4
        // wide.
        const qreal windowPixel = static_cast<QWindow *>(parent())->devicePixelRatio() / Design::get().zoom();
        cursor.setWidth(std::max(cursor.width(), 2 * windowPixel));
        query->setValue(Qt::ImCursorRectangle, cursor);
    }
    return true;
}
