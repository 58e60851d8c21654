#include "media/av/Av.h"

#include <QCoreApplication>
#include <QLibrary>

av::Library &av::Library::get()
{
    static Library *const loaded = [] {
        QLibrary module(QCoreApplication::applicationDirPath() + "/qinfang-av");
        const auto entry = reinterpret_cast<Library *(*)()>(module.resolve("avLibrary"));
        if (!entry)
            throw std::runtime_error(module.errorString().toStdString());
        return entry();
    }();
    return *loaded;
}
