#include "testing/WidgetStage.h"

static bool isNear(QColor a, QColor b)
{
    return std::abs(a.red() - b.red()) + std::abs(a.green() - b.green()) + std::abs(a.blue() - b.blue()) < 30;
}

TEST(TextColorExt, ColoursTheShapeOfAnyItem)
{
    WidgetStage stage;
    stage.show(R"(color: "white"
        Rectangle { id: disc; width: 200; height: 200; radius: 100; color: "red"; TextColorExt { id: effect; color: "blue" } })");
    const auto expectAfter = [&](const char *change, const QList<std::pair<QPoint, QColor>> &pixels) {
        stage.eval(change);
        stage.run(0.1);
        const QImage screen = stage.window.grabWindow();
        for (const auto &[at, colour] : pixels)
            EXPECT_TRUE(isNear(screen.pixelColor(at), colour)) << change << ": " << screen.pixelColor(at).name().toStdString();
    };
    expectAfter("0", {{{100, 2}, Qt::red}, {{100, 100}, Qt::blue}, {{100, 197}, Qt::red}, {{10, 30}, Qt::white}});
    expectAfter("effect.isMid = false", {{{100, 2}, Qt::blue}, {{100, 197}, Qt::red}});
    expectAfter("effect.mDirection = TextColorExt.Horizontal", {{{2, 100}, Qt::red}, {{197, 100}, Qt::blue}});
    expectAfter("disc.radius = 0", {{{197, 2}, Qt::blue}});
    expectAfter("disc.radius = 100", {{{197, 2}, Qt::white}});
}
