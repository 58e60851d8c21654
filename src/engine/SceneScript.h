#pragma once
#include "base/Cancel.h"
#include "base/Event.h"
#include "engine/Guarded.h"
#include "engine/Routine.h"

#include <QQmlParserStatus>
#include <QtQml/qqmlregistration.h>

#include <functional>
#include <memory>
#include <optional>

/// How a task ended. `value` is there when it was done in time and threw nothing. A task that gives a std::optional, as web
/// calls do, must also have given something to count as true; -> then leads into it: `if (reply) show(reply->Msg)`.
template <class T> struct TaskResult {
    std::optional<T> value;
    bool timedOut = false;
    explicit operator bool() const
    {
        if constexpr (isOptional)
            return value && *value;
        else
            return value.has_value();
    }
    auto operator->() const
    {
        if constexpr (isOptional)
            return value->operator->();
        else
            return &*value;
    }
    const T &operator*() const { return *value; }

private:
    static constexpr bool isOptional = requires(const T &t) { t.has_value(); };
};

/// The script of a screen: state as properties, operations as invokables. It decides everything and touches no
/// item. In QML it is declared inside the item that it belongs to (its scene object); it is updated while that
/// item is shown. All of its operations run on the main thread; an exception in one that QML called is logged and
/// ends that call only.
class SceneScript : public GuardedObject, public QQmlParserStatus {
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    QML_UNCREATABLE("base of the screens' scripts")
public:
    explicit SceneScript(QObject *parent = nullptr);
    ~SceneScript() override;

    // The life of a script, called by the engine in this order. An exception in one is logged and ends that call only.
    virtual void Awake() {}               ///< its scene is complete; once
    virtual void Start() {}               ///< before its first Update; once
    virtual void FixedUpdate() {}         ///< 50 times a second while shown
    virtual void Update(double /*dt*/) {} ///< every frame while shown
    virtual void onDestroy() {}           ///< last call; routines, tasks and subscriptions end right after it

    /// Also updated while its item is hidden or when it has none: for what must go on behind other scenes.
    void setAlwaysTicks(bool on) { m_always = on; }
    /// Its frames, waits and delayed calls take no notice of the clock's time scale.
    void setKeepsRealTime(bool on) { m_realTime = on; }
    bool isShown() const;

    /// Runs a routine of this script; it goes on while the scene is hidden and ends with the script.
    Routine::Handle startRoutine(Routine routine);
    void stopRoutine(Routine::Handle routine) { m_routines.stop(routine); }
    void stopRoutines() { m_routines.stopAll(); }

    /// Calls the function after so many seconds of frame time, also while hidden, unless the script is gone.
    void invokeLater(double seconds, std::function<void()> call);

    /// Runs `work` off the main thread; `done(TaskResult<T>)` comes with this script's next Update. `what` names
    /// the task and what it is for (a song, a user, a tab): starting another of that name, or cancelTask(what),
    /// makes the earlier one's result never arrive and raises its cancel token. After `seconds` of real time
    /// without a result, done gets a timed-out one and the token is raised. Work that returns nothing gives true.
    template <class Work, class Done> void runTask(const QString &what, double seconds, Work work, Done done)
    {
        launch(false, what, seconds, std::move(work), std::move(done));
    }
    /// A task that changes something: a save, an upload, a favourite. It goes on when its script ends (`done` is then
    /// dropped), and writes of one name are made one after the other, in order, whichever script asks. Its token is
    /// raised when its time is up while the script lives or the app ends, and when the user changes.
    template <class Work, class Done> void runWrite(const QString &what, double seconds, Work work, Done done)
    {
        launch(true, what, seconds, std::move(work), std::move(done));
    }
    void cancelTask(const QString &what);
    bool isTaskRunning(const QString &what) const;

    /// Subscribes to an event of another thread: the handler runs on the main thread, soon after, with copies of
    /// the arguments, and never after the script has ended.
    template <class... Args, class Handler> void on(base::Event<Args...> &event, Handler handler)
    {
        auto shared = std::make_shared<Handler>(std::move(handler));
        keep(event.subscribe([post = poster(), shared](Args... args) {
            post([shared, args = std::make_tuple(std::decay_t<Args>(args)...)] { std::apply(*shared, args); });
        }));
    }
    /// Holds a subscription for as long as the script lives.
    void keep(base::Subscription subscription);
    /// Ends all subscriptions made through on() and keep().
    void dropSubscriptions();

    void classBegin() override { m_building = true; }
    void componentComplete() override { m_building = false; }

private:
    friend class Scripts; // the engine's side of the life above
    struct Task;
    template <class Work, class Done> void launch(bool write, const QString &what, double seconds, Work work, Done done)
    {
        using Given = std::invoke_result_t<Work>;
        using T = std::conditional_t<std::is_void_v<Given>, bool, Given>;
        auto result = std::make_shared<TaskResult<T>>();
        auto call = [result, work = std::move(work)]() mutable {
            if constexpr (std::is_void_v<Given>)
                work(), result->value = true;
            else
                result->value.emplace(work());
        };
        launchTask(write, what, seconds, std::move(call), [result, done = std::move(done)](bool timedOut) mutable {
            if (!timedOut)
                return done(std::move(*result));
            TaskResult<T> none; // the late worker may still write into the shared one
            none.timedOut = true;
            done(std::move(none));
        });
    }
    void launchTask(bool write, const QString &what, double seconds, std::function<void()> work,
                    std::function<void(bool timedOut)> done);
    std::function<void(std::function<void()>)> poster();
    void endLateTasks();
    bool isWorking() const;
    void expireTasks();
    void takeResults();
    void end();

    RoutineClock m_routines, m_laterCalls;
    std::vector<std::shared_ptr<Task>> m_tasks;
    std::vector<base::Subscription> m_subscriptions;
    std::shared_ptr<int> m_living; // calls posted to the main thread are made while this lives
    bool m_always = false, m_realTime = false, m_building = false, m_awake = false, m_started = false, m_ended = false;
};
