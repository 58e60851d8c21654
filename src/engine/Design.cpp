#include "engine/Design.h"

#include "engine/Device.h"

#include <QJSEngine>

Design::Design() { connect(&Device::get(), &Device::screenChanged, this, &Design::changed); }

Design &Design::get()
{
    static Design *design = new Design;
    return *design;
}

Design *Design::create(QQmlEngine *, QJSEngine *)
{
    QJSEngine::setObjectOwnership(&get(), QJSEngine::CppOwnership);
    return &get();
}

void Design::setSize(QSizeF size)
{
    if (size == design || size.isEmpty())
        return;
    design = size;
    emit changed();
}

void Design::setZoom(qreal zoom)
{
    if (std::exchange(m_zoom, zoom) != zoom)
        emit zoomChanged();
}

qreal Design::width() const { return Device::get().screen().width(); }
qreal Design::height() const { return Device::get().screen().height(); }
