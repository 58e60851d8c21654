#pragma once
#include "device/QKPianoList.h"
#include "device/ble_Manger.h"
#include "device/communicationManger.h"
#include "device/soketeClick.h"
#include "engine/Device.h"
#include "engine/Scenes.h"
#include "peers/piano/PianoPeer.h"
#include "piano/PianoGateway.h"
#include "piano/ScanPiano.h"
#include "shell/EditorPages.h"
#include "testing/ReservedPort.h"
#include "testing/TestStage.h"

#include <QFile>
#include <QTemporaryDir>

using peers::PianoPeer;
using QK::Piano::Communication::Manager::PianoGateway;
using QK::Piano::Communication::Manager::ScanPiano;
using QK::Piano::Communication::Models::QKPiano;

/// A scene with the connection panel, on a discovery port of its own, and the pianos that tests put there.
struct PianoStage {
    TestStage stage;
    EditorPages pages;
    QTemporaryDir folder;
    QKPianoList &list = QKPianoList::get();
    const ReservedPort pianoPort;

    PianoStage()
    {
        Device::get().setDataFolder(folder.path());
        FrameClock::get().setTimeScale(1);
        ScanPiano::Port = 0;
        QFile file(folder.filePath("Main.qml"));
        file.open(QIODevice::WriteOnly);
        file.write(R"(import QtQuick
import Engine
import Shell
Scene { HomeServices {} })");
        file.close();
        Scenes::get().define("Main", QUrl::fromLocalFile(file.fileName()));
        Scenes::get().load("Main");
        stage.waitFor([] { return Scenes::get().isLoaded("Main") && communicationManger::instance; });
    }
    ~PianoStage()
    {
        Scenes::get().unload("Main");
        PianoGateway::Shutdown();
    }

    /// One that announces itself to the open panel. All of a test listen on the same port, on addresses of their own.
    std::unique_ptr<PianoPeer> piano(const std::string &ip = "127.0.0.1")
    {
        ScanPiano::PianoPort = pianoPort;
        PianoPeer::Options options{.ip = ip, .port = pianoPort, .announceTo = "127.0.0.1:" + std::to_string(ScanPiano::Port)};
        options.mac[5] = uint8_t(ip.back());
        return std::make_unique<PianoPeer>(options);
    }

    QVariant at(int row, int role) { return list.data(list.index(row), role); }
    int state(int row = 0) { return at(row, QKPianoList::StateRole).toInt(); }
    QKPiano descriptor(int row = 0) { return at(row, QKPianoList::PianoRole).value<QKPiano>(); }
    void click(int row = 0)
    {
        soketeClick click;
        click.setPiano(descriptor(row));
        click.click();
    }
    bool comes(const std::function<bool()> &isSo) { return stage.waitFor(isSo, 0.001); }
    bool becomes(int state, int row = 0)
    {
        return comes([=, this] { return row < list.rowCount() && this->state(row) == state; });
    }
    /// The prompt that the user reads, which is then closed; empty when there is none.
    QString prompt()
    {
        const QString text = pages.shown().contains("ProtmptPage") ? pages.prompt() : QString();
        pages.HintHide2();
        return text;
    }
};
