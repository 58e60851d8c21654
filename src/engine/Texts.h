#pragma once
#include <QObject>
#include <QtQml/qqmlregistration.h>

/// The messages that many screens share: `Texts::LoadFailed` in C++, `Texts.loadFailed` in QML. A text that only one
/// screen shows stays with that screen.
class Texts : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString loading MEMBER Loading CONSTANT)
    Q_PROPERTY(QString loadFailed MEMBER LoadFailed CONSTANT)
    Q_PROPERTY(QString noNetwork MEMBER NoNetwork CONSTANT)
    Q_PROPERTY(QString updated MEMBER Updated CONSTANT)
    Q_PROPERTY(QString noMoreData MEMBER NoMoreData CONSTANT)
    Q_PROPERTY(QString notOpenYet MEMBER NotOpenYet CONSTANT)
    Q_PROPERTY(QString noPiano MEMBER NoPiano CONSTANT)
public:
    static inline const QString Loading = "加载中...";
    static inline const QString LoadFailed = "加载失败,请重试";        ///< in a page or a list's tip
    static inline const QString LoadFailedPrompt = "加载失败，请重试"; ///< in a prompt
    static inline const QString NoNetwork = "请检查您的网络是否连接";
    static inline const QString NoNetworkShort = "请检查网络是否连接";
    static inline const QString Updated = "更新成功";
    static inline const QString NoMoreData = "没有更多数据了～";
    static inline const QString NotOpenYet = "该功能还未开放";
    static inline const QString NoPiano = "钢琴未连接，请先连接钢琴";
    static inline const QString PianoConnected = "钢琴已连接";
    static inline const QString PianoDisconnected = "钢琴已断开";
};
