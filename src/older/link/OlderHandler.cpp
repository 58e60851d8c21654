#include "older/link/OlderHandler.h"

#include "engine/Scenes.h"
#include "older/link/OlderPianoLink.h"
#include "shell/HomeServices.h"

void OlderHandler::Awake()
{
    on(OlderPianoLink::loaclGame().received, [this] { wake(); });
}

QList<SceneHandlers::Entry> &SceneHandlers::entries()
{
    static QList<Entry> all;
    return all;
}

void SceneHandlers::Awake()
{
    setAlwaysTicks(false);
    connect(&Scenes::get(), &Scenes::activated, this, &SceneHandlers::begin);
    connect(&Scenes::get(), &Scenes::unloaded, this, [this](const QString &scene) { m_handlers.erase(scene); });
}

void SceneHandlers::begin(const QString &scene)
{
    auto handlers = std::make_unique<QObject>();
    for (auto &entry : entries())
        if (entry.scene == scene)
            entry.make()->setParent(handlers.get());
    if (!handlers->children().isEmpty())
        m_handlers[scene] = std::move(handlers);
}

static const HomeService<SceneHandlers> sceneHandlers;
