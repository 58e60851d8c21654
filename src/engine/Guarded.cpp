#include "engine/Guarded.h"

// The classes below this one ask it first: it makes the call for them and answers "done" (-1).
int GuardedObject::qt_metacall(QMetaObject::Call call, int id, void **args)
{
    const QMetaObject *owner = metaObject();
    while (owner && id < owner->methodOffset())
        owner = owner->superClass();
    if (call != QMetaObject::InvokeMetaMethod || !owner || owner == &QObject::staticMetaObject || !owner->d.static_metacall)
        return QObject::qt_metacall(call, id, args);
    guarded(owner->className(), [&] { owner->d.static_metacall(this, call, id - owner->methodOffset(), args); });
    return -1;
}
