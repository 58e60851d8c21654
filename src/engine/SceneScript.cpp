#include "engine/SceneScript.h"

#include "engine/FrameClock.h"
#include "engine/Scripts.h"

#include <QQuickItem>

struct SceneScript::Task {
    QString what;
    double deadline;
    std::function<void(bool timedOut)> done; // stays on the main thread, the end of its captures too
    base::CancelToken token;
    std::shared_ptr<std::atomic<bool>> finished = std::make_shared<std::atomic<bool>>(false);
    bool timedOut = false, write = false;
    void expire()
    {
        timedOut = true;
        token.cancel();
    }
};

SceneScript::SceneScript(QObject *parent) : GuardedObject(parent), m_living(std::make_shared<int>()) { Scripts::get().add(this); }

SceneScript::~SceneScript()
{
    m_awake = false; // the derived part is gone: too late for onDestroy
    end();
    Scripts::get().remove(this);
}

void SceneScript::end()
{
    if (std::exchange(m_ended, true))
        return;
    if (m_awake)
        guarded(metaObject()->className(), [this] { onDestroy(); });
    m_routines.stopAll();
    m_laterCalls.stopAll();
    for (auto &task : std::exchange(m_tasks, {}))
        if (!task->write)
            task->token.cancel();
    dropSubscriptions();
    m_living.reset();
}

bool SceneScript::isShown() const
{
    for (QObject *o = parent(); o; o = o->parent())
        if (auto *item = qobject_cast<QQuickItem *>(o))
            return item->isVisible();
    return false;
}

Routine::Handle SceneScript::startRoutine(Routine routine)
{
    return m_ended ? Routine::Handle() : m_routines.start(std::move(routine));
}

static Routine callLater(double wait, std::function<void()> call)
{
    co_await seconds(wait);
    call();
}

void SceneScript::invokeLater(double seconds, std::function<void()> call)
{
    if (!m_ended)
        m_laterCalls.start(callLater(seconds, std::move(call)));
}

void SceneScript::launchTask(bool write, const QString &what, double seconds, std::function<void()> work,
                             std::function<void(bool)> done)
{
    if (m_ended && !write) // onDestroy may still save
        return;
    if (!write)
        cancelTask(what);
    auto task = std::make_shared<Task>(Task{what, FrameClock::get().realNow() + seconds, std::move(done)});
    task->write = write;
    if (!m_ended)
        m_tasks.push_back(task);
    auto job = [work = std::move(work), token = task->token, finished = task->finished, name = what.toStdString(),
                write]() mutable {
        base::CancelScope scope(token);
        if (write || !token.cancelled())
            guarded(name.c_str(), work);
        work = nullptr;
        *finished = true;
    };
    if (write)
        Scripts::get().write(what, task->deadline, task->token, task->finished, std::move(job));
    else
        Scripts::get().run(std::move(job));
}

void SceneScript::cancelTask(const QString &what)
{
    std::erase_if(m_tasks, [&](auto &task) {
        if (task->what != what || task->write)
            return false;
        task->token.cancel();
        return true;
    });
}

bool SceneScript::isTaskRunning(const QString &what) const
{
    return std::any_of(m_tasks.begin(), m_tasks.end(), [&](auto &task) { return task->what == what; });
}

void SceneScript::endLateTasks()
{
    for (auto &task : m_tasks)
        if (FrameClock::get().realNow() > task->deadline && !*task->finished)
            task->expire();
}

bool SceneScript::isWorking() const
{
    return std::any_of(m_tasks.begin(), m_tasks.end(), [](auto &task) { return !task->timedOut && !*task->finished; });
}

void SceneScript::expireTasks()
{
    for (auto &task : m_tasks)
        task->expire();
}

void SceneScript::takeResults()
{
    // One by one: a result may cancel the next, start others, or end the script.
    for (size_t left = m_tasks.size(); left; --left) {
        auto it = std::find_if(m_tasks.begin(), m_tasks.end(), [](auto &task) { return task->timedOut || *task->finished; });
        if (it == m_tasks.end())
            return;
        auto task = *it;
        m_tasks.erase(it);
        guarded(metaObject()->className(), [&] { task->done(task->timedOut); });
    }
}

std::function<void(std::function<void()>)> SceneScript::poster()
{
    return [alive = std::weak_ptr<int>(m_living), main = &FrameClock::get()](std::function<void()> call) {
        QMetaObject::invokeMethod(
            main,
            [alive, call = std::move(call)] {
                if (!alive.expired())
                    guarded("event", call);
            },
            Qt::QueuedConnection);
    };
}

void SceneScript::keep(base::Subscription subscription)
{
    if (!m_ended)
        m_subscriptions.push_back(std::move(subscription));
}

void SceneScript::dropSubscriptions()
{
    m_subscriptions.clear();
    m_living = std::make_shared<int>(); // calls on their way are dropped too
}
