#pragma once
#include <QDir>
#include <QFile>
#include <QTemporaryDir>

/// A shell script that the app finds in place of a program of the system, for as long as this lives.
class StandInProgram {
public:
    StandInProgram(const QString &name, const QByteArray &script) : m_path(m_folder.filePath(name))
    {
        replace(script);
        qputenv("PATH", m_folder.path().toUtf8() + ':' + m_before);
    }
    ~StandInProgram() { qputenv("PATH", m_before); }
    StandInProgram(const StandInProgram &) = delete;

    void replace(const QByteArray &script)
    {
        QFile::remove(m_path); // one that runs reads its own file to the end
        QFile file(m_path);
        file.open(QIODevice::WriteOnly);
        file.write("#!/bin/sh\n" + script + '\n');
        file.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }

private:
    const QByteArray m_before = qgetenv("PATH");
    QTemporaryDir m_folder;
    QString m_path;
};
