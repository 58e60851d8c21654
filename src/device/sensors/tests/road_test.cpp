#include "base/Files.h"
#include "device/ble_Manger.h"
#include "device/bluetooth/BleDevices.h"
#include "device/sensors/YJTS2.h"
#include "device/sensors/manger.h"
#include "device/sensors/tiaoshiManger.h"
#include "engine/Device.h"
#include "engine/Scenes.h"
#include "peers/piano/SensorBoard.h"
#include "piano/PianoGateway.h"
#include "practice/settings/KeyCalibration.h"
#include "shell/SceneSwitch.h"
#include "testing/School.h"

#include <gmock/gmock.h>

using peers::PianoPeer;
using peers::SensorBoard;
using QK::Piano::Communication::Manager::PianoGateway;
using QK::WebAPI::Client::HttpApi;
using sensors::SensorCalibrationText;
using testing::ElementsAre;

namespace {

/// A technician with the app, a piano and its sensor board.
struct Technician : School {
    SensorBoard board{{.readingGap = std::chrono::milliseconds(1)}};

    explicit Technician(QSize screen = {720, 1280}) : School({.screen = screen})
    {
        base::Settings settings;
        settings.set("bluetooth/port", std::to_string(board.port()));
        BleCentral::configure(settings, true);
    }
    bool choose(const QString &tool)
    {
        ble_Manger::open();
        if (!tap("Wifi") || !waitFor("刷新"))
            return false;
        shot("panel");
        const QString name = QString::fromStdString(board.name()); // the panel shows it too, once it has been chosen
        return tap("刷新") && comes([&] { return BleDevices::instance && sees(name); }) && tap(name)
               && (run(0.3), shot("devices"), tap(tool));
    }
    bool open(const QString &tool)
    {
        return choose(tool) && waitFor([&] { return sees("蓝牙已连接") && !SceneSwitch::isBusy(); }, 0.05) && (settle(), true);
    }
    /// With a slow clock, so that no time-out strikes because the machine is busy.
    bool comes(const std::function<bool()> &isSo) { return waitFor(isSo, 0.004); }
    bool leave()
    {
        back();
        return comes([&] { return Scenes::get().loaded().size() == 1 && !board.isLinked(); }) && (settle(), true);
    }
    /// Holds each key that pass B asks for, until it is so.
    bool holdKeys(const std::function<bool()> &isSo)
    {
        return comes([&] {
            if (isSo())
                return true;
            board.move(uint8_t(calibration().nowKey()), 200);
            return false;
        });
    }
    YJTS2 &calibration() { return *script<YJTS2>(); }
    static QString slot() { return CalibrationSlot::ofConnected().value().key(); }
    std::string storedText() { return HttpApi::GetDriveConfig(slot()).value().toStdString(); }
    SensorCalibrationText stored()
    {
        SensorCalibrationText values;
        EXPECT_TRUE(values.read(storedText()));
        return values;
    }
    void store(const SensorCalibrationText &values) { HttpApi::setMac(slot(), QString::fromStdString(values.write())); }
    /// What the staff screen plays with.
    KeyCalibration::MinPowers leastForces()
    {
        KeyCalibration forces;
        bool fetched = false;
        QObject::connect(&forces, &KeyCalibration::changed, [&] { fetched = true; });
        frame();
        settle();
        EXPECT_EQ(fetched, !storedText().empty());
        return forces.forceInputs().minPower;
    }
};

TEST(SensorRoad, FourPassesLeaveTheSameValuesInBoardAndServerAndTheForcesAsTheyWere)
{
    Technician school;
    school.connectPiano();
    const auto forces = school.leastForces();
    ASSERT_TRUE(school.open("传感器校准") && school.tap("开始测试"));
    auto &screen = school.calibration();
    ASSERT_TRUE(school.comes([&] { return !school.board.commands().empty(); }));
    for (uint8_t key = 1; key <= 88; ++key) {
        school.board.move(key, 100);
        school.board.move(key, 0);
    }
    ASSERT_TRUE(school.comes([&] { return screen.nowPattern() == 1; }) && school.tap("灵敏度") && school.tap("保存"));
    ASSERT_TRUE(school.tap("知道了") && school.tap("A端校准") && school.tap("开始校准"));
    ASSERT_TRUE(school.comes([&] { return screen.nowPattern() == 2; }) && school.tap("开始校准"));
    ASSERT_TRUE(school.holdKeys([&] { return screen.nowPattern() == 3; }));
    ASSERT_TRUE(school.tap("A端2") && school.tap("B端7"));
    school.shot("sensitivity");
    ASSERT_TRUE(school.tap("保存") && school.comes([&] { return screen.donePasses() == 15; }));
    ASSERT_TRUE(school.tap("校准数据"));
    school.run(0.4);
    school.shot("data");
    school.back();
    school.run(0.4);
    ASSERT_TRUE(school.leave());

    const auto stored = school.stored();
    for (int key = 1; key <= 88; ++key) {
        const auto kept = school.board.calibration(key);
        for (const float a : {stored.ADataArray[key - 1], float(kept.a)})
            ASSERT_NEAR(a, SensorBoard::reading(key, false), SensorBoard::Noise) << key;
        for (const float b : {stored.BDataArray[key - 1], float(kept.b)})
            ASSERT_NEAR(b, SensorBoard::reading(key, true), SensorBoard::Noise) << key;
        ASSERT_EQ(kept.sensitivityA, stored.sensitivity(key, 2));
        ASSERT_EQ(kept.sensitivityB, stored.sensitivity(key, 7));
    }
    EXPECT_THAT(school.storedText(), testing::EndsWith(";AL|2;BL|7;data|3|1;"));
    EXPECT_EQ(school.leastForces(), forces);
}

TEST(SensorRoad, ALostLinkAndALaterVisitGoOnAtTheSameKey)
{
    Technician school({1242, 2688});
    school.connectPiano();
    ASSERT_TRUE(school.open("传感器校准") && school.tap("B端校准") && school.tap("开始校准"));
    ASSERT_TRUE(school.holdKeys([&] { return school.calibration().nowKey() == 4; }));
    ASSERT_TRUE(school.comes([&] { return school.board.selectedKey() == 4; }));
    school.shot("pass-b");
    school.board.cutOff();
    ASSERT_TRUE(school.waitFor([&] { return school.board.selectedKey() != 0; }, 0.05));
    ASSERT_TRUE(school.comes([&] { return school.board.selectedKey() == 4; }));
    ASSERT_TRUE(school.holdKeys([&] { return school.calibration().nowKey() == 6; }) && school.leave());
    EXPECT_EQ(std::ranges::count(school.board.commands(), "JZ+SET+OK"), 1);
    EXPECT_FALSE(Device::get().landscape());
    const auto before = school.stored();
    EXPECT_TRUE(before.nowPattern == 2 && before.nowKey == 6 && before.BDataArray[4] > 0);

    ASSERT_TRUE(school.open("传感器校准") && school.waitFor("从B端校准的第 6 键继续吗？"));
    school.shot("resume");
    ASSERT_TRUE(school.leave()); // without an answer
    ASSERT_TRUE(school.open("传感器校准") && school.tap("继续"));
    ASSERT_TRUE(school.comes([&] { return school.board.selectedKey() != 0; }));
    EXPECT_EQ(school.board.selectedKey(), 6);
    EXPECT_EQ(school.calibration().keyOkNum(), 5);
    ASSERT_TRUE(school.leave());
    EXPECT_EQ(school.storedText(), before.write());

    ASSERT_TRUE(school.open("传感器校准") && school.tap("继续"));
    ASSERT_TRUE(school.holdKeys([&] { return school.calibration().nowKey() == 7; }));
    const QString slot = school.slot();
    school.restartApp();
    EXPECT_THAT(HttpApi::GetDriveConfig(slot).value().toStdString(), testing::EndsWith("data|2|7;"));
    EXPECT_EQ(school.board.commands().back(), "JZ+SET+OK");
}

TEST(SensorRoad, AFailedFetchKeepsWhatIsStoredAndAFailedSaveIsTold)
{
    using Trouble = server::WebServer::Trouble;
    Technician school;
    ASSERT_TRUE(school.choose("传感器校准") && school.waitFor(Texts::NoPiano) && school.tap("知道了"));
    school.run(0.4);
    school.back();
    school.connectPiano();
    SensorCalibrationText values;
    values.ADataArray.fill(31234);
    school.store(values);

    school.server().misbehave(Trouble::Garbage, 0, "DC/config");
    ASSERT_TRUE(school.open("传感器校准") && school.waitFor("重试"));
    school.shot("failed");
    ASSERT_TRUE(school.tap("继续校准，但不保存") && school.tap("A端校准") && school.tap("开始校准"));
    ASSERT_TRUE(school.comes([&] { return school.calibration().nowKey() > 1; }) && school.leave());
    school.server().misbehave(Trouble::Garbage, 0, "DC/save");
    EXPECT_EQ(school.storedText(), values.write());

    ASSERT_TRUE(school.open("传感器校准") && school.leave());
    EXPECT_TRUE(school.waitFor("校准数据保存失败，请检查网络"));
}

TEST(SensorRoad, ACalibrationOfSomePianoOfTheBatchIsOfferedAndLeftAsItIs)
{
    Technician school;
    school.connectPiano();
    SensorCalibrationText values;
    values.ADataArray.fill(31234);
    values.nowPattern = sensors::Sensitivity;
    const auto shared = QString::fromStdString(PianoGateway::CPiano().value().MacStr());
    HttpApi::setMac(shared, QString::fromStdString(values.write()));

    ASSERT_TRUE(school.open("传感器校准") && school.waitFor("找到以前的校准数据"));
    school.shot("shared");
    ASSERT_TRUE(school.leave()); // without an answer
    EXPECT_EQ(school.storedText(), "");
    ASSERT_TRUE(school.open("传感器校准") && school.tap("不是，重新校准"));
    EXPECT_EQ(school.calibration().nowPattern(), sensors::KeyTest);
    ASSERT_TRUE(school.leave());
    EXPECT_EQ(school.storedText(), "");

    ASSERT_TRUE(school.open("传感器校准") && school.tap("是这台") && school.tap("修改灵敏度") && school.tap("A端2"));
    ASSERT_TRUE(school.leave());
    EXPECT_EQ(HttpApi::GetDriveConfig(shared).value().toStdString(), values.write());
    values.Al = 2;
    EXPECT_EQ(school.storedText(), values.write());

    const PianoPeer sibling({.mac = {0x02, 0x51, 0x46, 0x00, 0x01, 0x02}});
    PianoGateway::ConnectPiano({{1, 1}, {}, {0x02, 0x51, 0x46, 0x00, 0x01, 0x02}, {127, 0, 0, 1}, sibling.port()});
    ASSERT_TRUE(school.comes([&] { return PianoGateway::IsConnected() && school.slot().endsWith("02"); }));
    EXPECT_TRUE(CalibrationSlot::ofConnected()->read()->isShared);
    PianoGateway::DisConnectPiano();
}

TEST(SensorRoad, TheConsoleShowsRepliesOnTheirKeyAndClosesTheModeBeforeTheLink)
{
    Technician school({1600, 2560});
    ASSERT_TRUE(school.open("校准控制台") && school.tap("进入校准") && school.waitFor("消息提示：开始校准"));
    ASSERT_TRUE(school.tap("琴键2") && school.tap("选中此键") && school.tap("校准A端")
                && school.waitFor("消息提示：A端校准完成"));
    ASSERT_TRUE(school.tap("此键完成") && school.type("敏感值", "5") && school.tap("写入敏感值")
                && school.waitFor("A的敏感值:5"));
    auto &console = *school.script<manger>();
    console.keyClick(3);
    console.readJZ();
    console.keyClick(4);
    const auto told = [&](int key, const char *role) {
        return console.keys()->data(console.keys()->index(key - 1, 0), console.keys()->roleNames().key(role)).toString();
    };
    ASSERT_TRUE(school.comes([&] { return told(3, "sensitivityA") == "A的敏感值:0"; }));
    EXPECT_EQ(told(4, "sensitivityA"), "");
    EXPECT_EQ(told(2, "valueA"), "A的校准值:" + QString::number(school.board.calibration(2).a));
    school.shot("console");
    ASSERT_TRUE(school.tap("返回") && school.comes([&] { return !school.board.isLinked(); }));
    EXPECT_THAT(school.board.commands(),
                ElementsAre("JZ+SET", "JZ+B2", "JZ+A", "JZ+OK", "JZ+M2+A5", "JZ+R2", "JZ+R3", "JZ+OK", "JZ+SET+OK"));

    // The echo of "JZ+SET+OK" makes the console ask for its key: no answer may replace the message.
    ASSERT_TRUE(school.open("校准控制台") && school.tap("进入校准") && school.waitFor("消息提示：开始校准"));
    ASSERT_TRUE(school.tap("退出校准") && school.comes([&] { return school.board.commands().back() == "JZ+R1"; }));
    school.board.sendRaw("4711\r\n");
    EXPECT_TRUE(school.waitFor("4711") && school.sees("消息提示：已经退出校准"));
    school.restartApp();
    EXPECT_THAT(school.board.commands(), testing::SizeIs(15));
}

TEST(SensorRoad, TheDebugScreenShowsForcesAndSavesItsTable)
{
    Technician school;
    const auto file = school.path("app/pianoDate.txt").toStdString();
    base::writeFile(file, "5 120\r\n");
    const QQuickItem *home = Scenes::get().find(SceneSwitch::MainScene);
    ASSERT_TRUE(school.open("力度调试"));
    ASSERT_TRUE(
        school.comes([&] { return school.board.sendRaw("\xFB\x06QJ"), school.board.move(6, 240), school.sees("12000"); }));
    EXPECT_TRUE(school.sees("50") && school.script<tiaoshiManger>()->lights()->isPressed(6));
    school.shot("debug");
    school.board.move(7, 99);
    ASSERT_TRUE(school.waitFor("99") && school.sees("—"));

    school.script<tiaoshiManger>()->replace("89", "1");
    ASSERT_TRUE(school.tap("确定") && school.type("键号 1–88", "1") && school.type("新的配置值", "2.5") && school.tap("修改"));
    ASSERT_TRUE(school.tap("保存到文件") && school.tap("确定") && school.tap("返回"));
    EXPECT_THAT(*base::readFile(file), testing::StartsWith("0 2.5\r\n1 0\r\n2 0\r\n3 0\r\n4 0\r\n5 120\r\n"));
    EXPECT_TRUE(school.comes([&] { return !school.board.isLinked(); }) && school.board.commands().empty());
    EXPECT_TRUE(Scenes::get().find(SceneSwitch::MainScene) == home && home->isVisible());
}

TEST(SensorRoad, EveryToolBearsBeingOpenedAloneWithoutADevice)
{
    Technician school;
    ble_Manger::choose({}, {});
    for (const char *scene : {"ble", YJTS2::SceneName, manger::SceneName, tiaoshiManger::SceneName}) {
        Scenes::get().load(scene);
        ASSERT_TRUE(school.waitFor([&] { return Scenes::get().isLoaded(scene); }));
        school.settle();
        school.shot(QString("alone-") + scene);
        ASSERT_TRUE(school.tap("返回") && school.waitFor([&] { return !Scenes::get().isLoaded(scene); })) << scene;
        school.settle();
    }
}

}
