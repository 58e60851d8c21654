#pragma once

/// One shared instance of a plain class, created on first use by whichever thread comes first, kept to
/// the end of the app.
template <class T> class Singleton {
public:
    static T &Instance()
    {
        static T *instance = new T;
        return *instance;
    }

protected:
    Singleton() = default;
    ~Singleton() = default;
};
