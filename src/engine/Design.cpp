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

void Design::setSize(QSizeF size, bool handSized)
{
    if ((size == m_design && handSized == m_isHandSized) || size.isEmpty())
        return;
    m_design = size;
    m_isHandSized = handSized;
    emit changed();
}

void Design::setZoom(qreal zoom)
{
    if (std::exchange(m_zoom, zoom) != zoom)
        emit zoomChanged();
}

qreal Design::width() const { return Device::get().screen().width(); }
qreal Design::height() const { return Device::get().screen().height(); }

qreal Design::handUnit() const
{
    constexpr double PhoneWidth = 1242, PhoneDp = 3; // of the phone that the upright scenes are drawn for
    return std::max(h(), std::min(std::min(width(), height()) / PhoneWidth, Device::get().dp() / PhoneDp));
}
