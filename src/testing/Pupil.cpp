#include "testing/Pupil.h"

#include "engine/Scripts.h"
#include "engine/Stacking.h"
#include "engine/widgets/Pictures.h"

#include <QDir>
#include <QInputMethodEvent>

// The items whose middle can be seen: shown, on the screen, and not cut off by a list or a clipping parent. A box that has
// been closed is none, though its shade still fades.
static void eachSeen(QQuickItem *item, QRectF view, const std::function<void(QQuickItem *)> &visit)
{
    if (!item->isVisible() || item->opacity() == 0)
        return;
    if (item->width() > 0 && item->property("isOpen") != QVariant(false) && view.contains(Pupil::middleOf(item)))
        visit(item);
    if (item->clip())
        view &= item->mapRectToScene(item->boundingRect());
    for (QQuickItem *child : item->childItems())
        eachSeen(child, view, visit);
}

static constexpr const char *Words[] = {"text", "title", "placeholder", "name", "hint", "objectName"};

QQuickItem *Pupil::find(const QString &words, bool first) const
{
    QQuickItem *found = nullptr;
    eachSeen(m_window->contentItem(), QRectF({}, m_window->size()), [&](QQuickItem *item) {
        if (!item->isEnabled() || (found && (first || !Stacking::liesAbove(item, found))))
            return;
        for (const char *property : Words)
            if (item->property(property).toString() == words)
                found = item;
    });
    return found;
}

QList<QQuickItem *> Pupil::things() const
{
    QList<QQuickItem *> all;
    eachSeen(m_window->contentItem(), QRectF({}, m_window->size()), [&](QQuickItem *item) {
        if (item->isEnabled()
            && std::ranges::any_of(Words, [&](const char *name) { return !item->property(name).toString().isEmpty(); }))
            all += item;
    });
    return all;
}

QStringList Pupil::texts() const
{
    QStringList all;
    eachSeen(m_window->contentItem(), QRectF({}, m_window->size()), [&](QQuickItem *item) {
        if (const QString text = item->property("text").toString(); !text.isEmpty() && !all.contains(text))
            all += text;
    });
    return all;
}

bool Pupil::waitFor(const QString &words)
{
    return waitFor([&] { return sees(words); });
}

bool Pupil::tap(const QString &words, bool first)
{
    do {
        if (!waitFor(words))
            return false;
        const double rested = FrameClock::get().realNow() + 0.35;
        waitFor([&] { return FrameClock::get().realNow() >= rested; });
    } while (!sees(words));
    tap(middleOf(find(words, first)));
    return true;
}

bool Pupil::scrollTo(const QString &words, const QString &grip)
{
    if (!waitFor(grip))
        return false;
    settle();
    if (!sees(words)) {
        const QPointF from = middleOf(find(grip));
        drag(from, {from.x(), 0});
        settle();
    }
    return sees(words);
}

bool Pupil::type(const QString &placeholder, const QString &text)
{
    if (!tap(placeholder) || !m_window->focusObject())
        return false;
    QInputMethodEvent event;
    event.setCommitString(text);
    QCoreApplication::sendEvent(m_window->focusObject(), &event);
    frame();
    return true;
}

void Pupil::settle()
{
    for (int calm = 0; calm < 25; ++calm) {
        waitFor([] { return !Scripts::get().isWorking() && Pictures::get().isIdle(); }, 0.001);
        frame();
    }
}

QObject *Pupil::object(const QMetaObject &type) const
{
    QObject *found = nullptr;
    for (auto *child : m_window->contentItem()->findChildren<QObject *>())
        if (type.cast(child))
            found = child;
    return found;
}

void Pupil::shot(const QString &name)
{
    const QString folder = qEnvironmentVariable("QF_SHOTS");
    if (!folder.isEmpty() && QDir().mkpath(folder))
        m_window->shot(folder + u'/' + name + ".png");
}
