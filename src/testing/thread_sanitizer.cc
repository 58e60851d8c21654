// What the thread sanitizer gets wrong about Qt.
#include <QObject>
#include <QThreadPool>
#include <sanitizer/tsan_interface.h>

#include <cstdarg>
#include <sched.h>

// What comes before a queued call happens before that call: Qt's event queue isn't built for the sanitizer.
namespace {
class OrderedCall : public QtPrivate::QSlotObjectBase {
public:
    explicit OrderedCall(QSlotObjectBase *call) : QSlotObjectBase(&run), m_call(call) { __tsan_release(this); }

private:
    static void run(int what, QSlotObjectBase *self, QObject *receiver, void **arguments, bool *)
    {
        auto *ordered = static_cast<OrderedCall *>(self);
        __tsan_acquire(ordered);
        if (what == Call) {
            ordered->m_call->call(receiver, arguments);
            __tsan_release(ordered); // it may be destroyed elsewhere
        } else if (what == Destroy) {
            ordered->m_call->destroyIfLastRef();
            delete ordered;
        }
    }
    QSlotObjectBase *m_call;
};
}

// CMakeLists.txt has the linker lead the app's calls of QMetaObject::invokeMethodImpl here.
#define INVOKE "_ZN11QMetaObject16invokeMethodImplEP7QObjectPN9QtPrivate15QSlotObjectBaseEN2Qt14ConnectionTypeEPv"
bool invokeInQt(QObject *, QtPrivate::QSlotObjectBase *, Qt::ConnectionType, void *) asm("__real_" INVOKE);
bool invokeInOrder(QObject *, QtPrivate::QSlotObjectBase *, Qt::ConnectionType, void *) asm("__wrap_" INVOKE);

bool invokeInOrder(QObject *object, QtPrivate::QSlotObjectBase *call, Qt::ConnectionType type, void *result)
{
    return invokeInQt(object, new OrderedCall(call), type, result);
}

// Nor is Qt's own pool of threads, on which it converts large pictures: here the caller does that work.
void QThreadPool::start(std::function<void()> work, int priority)
{
    if (this == globalInstance())
        work();
    else
        start(QRunnable::create(std::move(work)), priority);
}

// QProcess starts programs by a clone() that shares the memory. The sanitizer takes that for a fork: from then on it would
// ignore the locks of the thread that did it. So Qt gets the system's own function.
extern "C" int __clone(int (*work)(void *), void *stack, int flags, void *argument, ...);
extern "C" int clone(int (*work)(void *), void *stack, int flags, void *argument, ...) noexcept
{
    va_list more;
    va_start(more, argument);
    auto *parent = va_arg(more, pid_t *);
    auto *storage = va_arg(more, void *);
    auto *child = va_arg(more, pid_t *);
    va_end(more);
    return __clone(work, stack, flags, argument, parent, storage, child);
}
