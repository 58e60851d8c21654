#pragma once
#include "engine/SceneScript.h"

#include <map>

/// A script that listens to the older text link. It is updated only while it has work, so an idle one costs nothing.
class OlderHandler : public SceneScript {
    Q_OBJECT
public:
    using SceneScript::SceneScript;
    /// Text from the piano wakes it.
    void Awake() override;
    void Update(double dt) final { setAlwaysTicks(step(dt)); }

    /// Has it updated from the next frame on.
    void wake() { setAlwaysTicks(true); }

protected:
    /// One frame's work. False when nothing is left to do, and no task runs whose result must arrive.
    virtual bool step(double dt) = 0;
};

/// Registers one that lives as long as a sub-scene, which knows nothing of it, in its .cpp file (for the main scene, there is
/// HomeService):
///     static const SceneHandler<BLE_messge_Manger> staffHandler{"game4"};
/// Its Awake() comes when the scene's own scripts are awake. They are gone at its onDestroy().
template <class Handler> struct SceneHandler {
    explicit SceneHandler(const char *scene);
};

/// Makes and ends the handlers of the scenes.
class SceneHandlers : public SceneScript {
    Q_OBJECT
public:
    using Maker = OlderHandler *(*)();
    struct Entry {
        QString scene;
        Maker make;
    };
    static QList<Entry> &entries();

    void Awake() override;

private:
    void begin(const QString &scene);
    std::map<QString, std::unique_ptr<QObject>>
        m_handlers; // by scene, as children: of no item, since they always count as hidden
};

template <class Handler> SceneHandler<Handler>::SceneHandler(const char *scene)
{
    SceneHandlers::entries().append({QString::fromLatin1(scene), []() -> OlderHandler * { return new Handler; }});
}
