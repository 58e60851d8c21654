#pragma once
#include "peers/piano/PianoPeer.h"

#include <QBasicTimer>
#include <QRasterWindow>

#include <map>

namespace peers {

/// The piano to look at and to touch.
class Window : public QRasterWindow {
public:
    Window(PianoPeer &piano, const QString &address);
    QImage picture() const;

protected:
    void paintEvent(QPaintEvent *) override;
    void resizeEvent(QResizeEvent *) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void touchEvent(QTouchEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void keyReleaseEvent(QKeyEvent *event) override;
    void focusOutEvent(QFocusEvent *) override;
    void timerEvent(QTimerEvent *event) override;

private:
    static constexpr int Pedal = 89, Mouse = -1; // Mouse: a finger's number beside those of the touch screen
    struct Light {
        bool down = false;
        double glow = 0; // 0 to 1, fades once the key is up
    };
    void paint(QPainter &painter) const;
    void layOut();
    int keyAt(QPointF point) const; // 0: none
    int forceAt(int key, QPointF point) const;
    void touch(int finger, QPointF point);
    void lift(int finger);
    void moved(uint8_t key, uint16_t force);
    int typedKey(int qtKey) const;
    QString letterOn(int key) const;

    void paintCase(QPainter &painter) const;
    void paintWhite(QPainter &painter, int key) const;
    void paintBlack(QPainter &painter, int key) const;
    void paintPedal(QPainter &painter) const;

    PianoPeer &piano;
    const QString address;
    std::array<QRectF, 90> places;
    QRectF keyboard;
    std::array<Light, 90> lights;
    std::map<int, int> fingers;   // finger → the key under it
    std::map<quint32, int> typed; // computer key, whatever Shift makes of it → the piano key it holds, or 0
    int octave = 0;               // of the computer keyboard, from middle C
    QBasicTimer fading;
    base::Subscription moves, modes, changes; // last: end first
};

}
