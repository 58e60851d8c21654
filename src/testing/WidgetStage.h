#pragma once
#include "engine/Device.h"
#include "testing/Log.h"
#include "testing/Pupil.h"

#include <QQmlComponent>
#include <QQmlContext>
#include <QQmlExpression>
#include <gtest/gtest.h>

/// For tests of single widgets: a piece of QML in a bare window, used as a pupil would.
class WidgetStage : public Pupil {
public:
    AppWindow window;

    WidgetStage()
    {
        Device::get().setScreen({1242, 2688});
        use(&window);
    }
    ~WidgetStage() { m_root.reset(); }

    /// Shows these items in a scene, in place of the last ones.
    void show(const QByteArray &items)
    {
        QQmlComponent component(&window.engine());
        component.setData("import QtQuick\nimport Engine\nScene {\n" + items + "\n}", {});
        m_root.reset(qobject_cast<QQuickItem *>(component.create()));
        ASSERT_TRUE(m_root) << component.errorString().toStdString();
        m_root->setParentItem(window.stage());
        frame();
    }
    /// Runs JavaScript that sees the ids of what is shown.
    QVariant eval(const QString &code)
    {
        QQmlExpression expression(qmlContext(m_root.get()), m_root.get(), code);
        const QVariant result = expression.evaluate();
        EXPECT_FALSE(expression.hasError()) << expression.error().toString().toStdString();
        return result;
    }
    double number(const QString &code) { return eval(code).toDouble(); }
    std::string text(const QString &code) { return eval(code).toString().toStdString(); }
    /// Writes into the field that has the keyboard.
    void write(const QString &words)
    {
        QInputMethodEvent typed;
        typed.setCommitString(words);
        QCoreApplication::sendEvent(window.focusObject(), &typed);
        frame();
    }

private:
    std::unique_ptr<QQuickItem> m_root;
};
