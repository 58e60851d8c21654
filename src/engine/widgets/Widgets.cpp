#include "engine/widgets/Widgets.h"
#include "base/Debugger.h"

#include <QFile>
#include <QFontDatabase>
#include <QJsonDocument>
#include <QJsonObject>

Widgets::Widgets()
{
    const int font = QFontDatabase::addApplicationFont(":/assets/lucide.ttf");
    m_iconFont = QFontDatabase::applicationFontFamilies(font).value(0);
    QFile names(":/assets/lucide.json");
    if (names.open(QIODevice::ReadOnly)) {
        const auto table = QJsonDocument::fromJson(names.readAll()).object();
        for (auto i = table.begin(); i != table.end(); ++i)
            m_codes.insert(i.key(), char16_t(i.value().toInt()));
    }
}

QString Widgets::glyph(const QString &name) const
{
    if (name.isEmpty())
        return {};
    const auto code = m_codes.constFind(name);
    if (code == m_codes.end()) {
        Debugger::LogWarning("no icon named " + name.toStdString());
        return {};
    }
    return QString(QChar(*code));
}

void Widgets::assign(QObject *owner, const QString &property, const QVariant &value) const
{
    if (owner)
        owner->setProperty(property.toUtf8(), value);
}
