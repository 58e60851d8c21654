#include "engine/Scenes.h"

#include "engine/Design.h"
#include "engine/Guarded.h"
#include "engine/Scripts.h"
#include "engine/Statics.h"

#include <QBasicTimer>
#include <QQmlComponent>
#include <QQmlEngine>
#include <QQmlIncubator>
#include <QQuickWindow>

namespace {
// Makes items in small bites between the frames.
class Incubation : public QObject, public QQmlIncubationController {
public:
    using QObject::QObject;

private:
    void incubatingObjectCountChanged(int count) override
    {
        if (!count)
            timer.stop();
        else if (!timer.isActive())
            timer.start(0, this);
    }
    void timerEvent(QTimerEvent *) override { incubateFor(6); }
    QBasicTimer timer;
};

QMap<QString, QUrl> &sceneFiles()
{
    static QMap<QString, QUrl> files;
    return files;
}
}

// Columns find their height when they are polished.
static void polishAll(QQuickItem *item)
{
    for (auto *child : item->childItems())
        polishAll(child);
    item->ensurePolished();
}

// A list counts from one of its rows, since their sizes change with the screen, or from the start of its header.
static void notePlaces(QQuickItem *item, std::vector<std::function<void()>> &places)
{
    if (item->inherits("QQuickFlickable")) {
        auto rowStart = [view = QPointer(item)](int row) {
            QQuickItem *delegate = nullptr;
            if (row >= 0)
                QMetaObject::invokeMethod(view, "itemAtIndex", Q_RETURN_ARG(QQuickItem *, delegate), Q_ARG(int, row));
            return delegate ? delegate->position()
                            : QPointF(view->property("originX").toReal(), view->property("originY").toReal());
        };
        const QPointF at(item->property("contentX").toReal(), item->property("contentY").toReal());
        int row = -1;
        if (item->inherits("QQuickItemView"))
            QMetaObject::invokeMethod(item, "indexAt", Q_RETURN_ARG(int, row), Q_ARG(qreal, at.x()), Q_ARG(qreal, at.y()));
        places.push_back([view = QPointer(item), row, rowStart, offset = at - rowStart(row)] {
            if (!view)
                return;
            if (auto *header = view->property("headerItem").value<QQuickItem *>())
                polishAll(header);
            if (view->inherits("QQuickItemView"))
                QMetaObject::invokeMethod(view, "forceLayout");
            if (row >= 0)
                QMetaObject::invokeMethod(view, "positionViewAtIndex", Q_ARG(int, row), Q_ARG(int, 0)); // at the beginning
            const QPointF now = rowStart(row) + offset;
            view->setProperty("contentX", now.x());
            view->setProperty("contentY", now.y());
            QMetaObject::invokeMethod(view, "returnToBounds");
        });
    }
    for (auto *child : item->childItems())
        notePlaces(child, places);
}

class SceneLoad::Incubator : public QQmlIncubator {
public:
    explicit Incubator(SceneLoad *load) : QQmlIncubator(Asynchronous), load(load) {}

private:
    void setInitialState(QObject *root) override { load->made(root); }
    void statusChanged(Status status) override
    {
        if (status == Error)
            load->fail(errors().value(0).toString());
        else if (status == Ready) {
            load->part = 0.9;
            if (!load->held)
                load->allowActivation();
        }
    }
    SceneLoad *load;
};

SceneLoad::SceneLoad(const QString &name, bool alone, bool held) : sceneName(name), alone(alone), held(held)
{
    QMetaObject::invokeMethod(this, &SceneLoad::begin, Qt::QueuedConnection); // the caller connects first
}

SceneLoad::~SceneLoad() = default;

void SceneLoad::begin()
{
    auto &scenes = Scenes::get();
    if (over)
        return;
    if (scenes.isLoaded(sceneName) && !alone)
        return scenes.activate(this);
    if (!scenes.engine || !sceneFiles().contains(sceneName))
        return fail("no such scene");
    component = std::make_unique<QQmlComponent>(scenes.engine);
    connect(component.get(), &QQmlComponent::statusChanged, this, &SceneLoad::create);
    component->loadUrl(sceneFiles()[sceneName], QQmlComponent::Asynchronous);
    create();
}

void SceneLoad::create()
{
    if (over || incubator || component->isLoading())
        return;
    if (component->isError())
        return fail(component->errorString().trimmed());
    part = 0.3;
    incubator = std::make_unique<Incubator>(this);
    component->create(*incubator);
}

void SceneLoad::made(QObject *object)
{
    root = qobject_cast<QQuickItem *>(object);
    if (!root)
        return;
    root->setVisible(false);
    root->setParent(Scenes::get().stage);
    root->setParentItem(Scenes::get().stage);
    Scripts::get().hold(root);
    Scenes::get().adoptDesign();
}

void SceneLoad::allowActivation()
{
    held = false;
    if (part >= 0.9)
        QMetaObject::invokeMethod(
            this,
            [this] {
                if (!over)
                    Scenes::get().activate(this);
            },
            Qt::QueuedConnection);
}

void SceneLoad::fail(const QString &why)
{
    if (!over)
        Debugger::LogError(("scene " + sceneName + ": " + why).toStdString());
    giveUp(why);
}

void SceneLoad::giveUp(const QString &why)
{
    if (std::exchange(over, true))
        return;
    Scenes::get().loads.removeOne(this);
    if (root) {
        Scripts::get().end(root);
        if (!incubator->isLoading())
            root->deleteLater();
    }
    if (incubator && incubator->isLoading())
        incubator->clear(); // takes the half-made root with it
    deleteLater();
    guarded("scene load", [&] { emit failed(why); });
}

Scenes &Scenes::get()
{
    static Scenes *scenes = new Scenes;
    return *scenes;
}

void Scenes::setStage(QQmlEngine *newEngine, QQuickItem *newStage)
{
    while (!loads.isEmpty())
        loads.last()->giveUp("the stage has gone");
    while (!scenes.isEmpty())
        end(scenes.size() - 1);
    engine = newEngine;
    stage = newStage;
    if (engine && !engine->incubationController())
        engine->setIncubationController(new Incubation(engine));
}

void Scenes::define(const QString &name, const QUrl &file) { sceneFiles()[name] = file; }
QMap<QString, QUrl> Scenes::defined() { return sceneFiles(); }
QUrl Scenes::fileOf(const QString &type) { return QUrl(type.contains(u':') ? type : "qrc:/qml/" + type + ".qml"); }

SceneLoad *Scenes::start(const QString &name, bool alone, bool held)
{
    for (auto *load : loads)
        if (load->sceneName == name && load->alone == alone) {
            if (!held)
                load->allowActivation();
            return load;
        }
    loads.append(new SceneLoad(name, alone, held));
    return loads.last();
}

SceneLoad *Scenes::load(const QString &name, bool holdActivation)
{
    for (auto *load : QList(loads))
        if (load->alone && load->sceneName != name)
            load->giveUp("another scene is wanted");
    return start(name, true, holdActivation);
}

SceneLoad *Scenes::loadOnTop(const QString &name, bool holdActivation) { return start(name, false, holdActivation); }

void Scenes::activate(SceneLoad *load)
{
    load->over = true;
    load->part = 1;
    load->deleteLater();
    loads.removeOne(load);
    const QString name = load->sceneName;
    if (load->root) {
        if (load->alone) {
            while (!scenes.isEmpty())
                end(scenes.size() - 1);
            while (!loads.isEmpty())
                loads.last()->giveUp("another scene has taken the stage");
            guarded("scenes", [this] { emit emptied(); });
        }
        QPointer<QQuickItem> root = load->root;
        scenes.append({name, root});
        connect(root, &QQuickItem::visibleChanged, this, &Scenes::adoptDesign);
        if (root->metaObject()->indexOfSignal("designSizeChanged()") >= 0) // a scene may have one for each way the screen lies
            connect(root, SIGNAL(designSizeChanged()), this, SLOT(adoptDesign()));
        Scripts::get().wake(root);
        if (root)
            root->setVisible(true);
        guarded("scenes", [&] { emit activated(name); });
    }
    guarded("scene load", [&] { emit load->activated(); });
}

void Scenes::end(int index)
{
    auto [name, root, places] = scenes.takeAt(index);
    if (root) {
        root->setVisible(false);
        Scripts::get().end(root);
    }
    StaticField::sceneEnded(name);
    adoptDesign();
    guarded("scenes", [&] { emit unloaded(name); });
    if (root)
        root->deleteLater();
}

QQuickItem *Scenes::find(const QString &name) const
{
    for (auto &scene : scenes)
        if (scene.name == name)
            return scene.root;
    return nullptr;
}

void Scenes::setShown(const QString &name, bool shown)
{
    auto *root = find(name);
    if (!root || root->isVisible() == shown)
        return;
    auto &places = std::find_if(scenes.begin(), scenes.end(), [&](auto &scene) { return scene.root == root; })->places;
    const auto before = std::exchange(places, {});
    if (!shown)
        notePlaces(root, places);
    root->setVisible(shown);
    for (auto &putBack : before)
        putBack();
}

void Scenes::unload(const QString &name)
{
    for (auto *load : QList(loads))
        if (load->sceneName == name)
            load->giveUp("not wanted any more");
    for (int i = scenes.size() - 1; i >= 0; --i)
        if (scenes[i].name == name)
            return end(i);
}

QStringList Scenes::loaded() const
{
    QStringList names;
    for (auto &scene : scenes)
        names += scene.name;
    return names;
}

void Scenes::freeUnused()
{
    if (engine)
        engine->collectGarbage();
    if (stage && stage->window())
        stage->window()->releaseResources();
}

// The topmost shown scene that names a size decides. When there is none, one that is being made does, so that it needn't
// be laid out again when it is shown.
void Scenes::adoptDesign()
{
    auto adopt = [](QQuickItem *root) {
        const auto size = root ? root->property("designSize").toSizeF() : QSizeF();
        if (!size.isEmpty())
            Design::get().setSize(size, root->property("handSized").toBool());
        return !size.isEmpty();
    };
    for (int i = scenes.size() - 1; i >= 0; --i)
        if (scenes[i].root && scenes[i].root->isVisible() && adopt(scenes[i].root))
            return;
    for (auto *load : loads)
        if (adopt(load->root))
            return;
}
