#include "testing/Seat.h"

#include <QJsonDocument>
#include <gtest/gtest.h>

Seat::Seat(School &school, const QString &telephone) : m_school(school)
{
    auto environment = QProcessEnvironment::systemEnvironment();
    for (auto &name : environment.keys().filter("GTEST_")) // a filter or a repeat is not meant for the seat
        environment.remove(name);
    environment.insert("QF_SEAT_TELEPHONE", telephone);
    environment.insert("QF_SEAT_SETTINGS", school.path("settings.ini"));
    m_process.setProcessEnvironment(environment);
    m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    m_process.start(QCoreApplication::applicationDirPath() + "/qinfang-seat", {"--gtest_brief=1"});
    ask({"texts"}); // answered at the home screen
}

Seat::~Seat()
{
    if (m_killed)
        return;
    m_process.closeWriteChannel();
    if (!m_process.waitForFinished(60000))
        m_process.kill();
    EXPECT_TRUE(m_process.exitStatus() == QProcess::NormalExit && m_process.exitCode() == 0)
        << m_process.readAllStandardOutput().toStdString();
}

QJsonValue Seat::ask(const QJsonArray &call)
{
    m_process.write(QJsonDocument(call).toJson(QJsonDocument::Compact) + '\n');
    // Longer than the seat itself waits for anything
    m_school.waitInRealTime([this] { return m_process.canReadLine() || m_process.state() == QProcess::NotRunning; }, 300000);
    const QByteArray line = m_process.readLine();
    const auto answer = QJsonDocument::fromJson(line).array();
    EXPECT_FALSE(answer.isEmpty()) << "The seat did not answer: " << line.toStdString();
    return answer.isEmpty() ? QJsonValue() : answer.first();
}

void Seat::kill()
{
    m_killed = true;
    m_process.kill();
    m_process.waitForFinished(60000);
}

QList<int> Seat::askNumbers(const QString &call)
{
    QList<int> numbers;
    for (const auto &number : ask({call}).toArray())
        numbers += number.toInt();
    return numbers;
}
