#pragma once
// Static fields through which one class speaks to another, typed by how long they hold. They reset themselves, so no
// class resets another's fields by hand. Main thread.
#include <QString>

#include <utility>

/// What the fields below have in common: all of them are known, and reset at their time.
class StaticField {
public:
    static constexpr const char *MainScene = "Z-SampleScene";

    /// Another user, or none, has taken the place of the last one.
    static void userChanged();
    static void sceneEnded(const QString &name);

protected:
    /// Without a scene the field belongs to the user.
    explicit StaticField(const char *scene);
    StaticField(const StaticField &) = delete;
    virtual ~StaticField();
    virtual void reset() = 0;

private:
    const char *m_scene;
};

/// Used like a plain T: assigned, compared, and reached through * and ->.
template <class T> class ResettingField : public StaticField {
public:
    T &operator=(T value) { return m_value = std::move(value); }
    operator T &() { return m_value; }
    T &operator*() { return m_value; }
    T *operator->() { return &m_value; }
    /// The value, which nobody gets after this.
    T take() { return std::exchange(m_value, m_initial); }

protected:
    ResettingField(T initial, const char *scene) : StaticField(scene), m_initial(initial), m_value(std::move(initial)) {}

private:
    void reset() override { m_value = m_initial; }
    const T m_initial;
    T m_value;
};

/// Belongs to the signed-in user: `static inline UserStatic<QList<Music>> favourites;`
template <class T> class UserStatic : public ResettingField<T> {
public:
    UserStatic(T initial = {}) : ResettingField<T>(std::move(initial), nullptr) {}
    using ResettingField<T>::operator=;
};

/// Holds until its scene ends, by default the main scene: `static inline SceneStatic<int> mode{0, "game4"};`
template <class T> class SceneStatic : public ResettingField<T> {
public:
    SceneStatic(T initial = {}, const char *scene = StaticField::MainScene) : ResettingField<T>(std::move(initial), scene) {}
    using ResettingField<T>::operator=;
};

/// One screen raises it (`Savadate = true`), another takes it once (`if (Savadate.take())`).
using Flag = SceneStatic<bool>;
