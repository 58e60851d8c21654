#include "teaching/subscriptions/MysubMessage.h"

#include "account/SeverLoad.h"
#include "base/Debugger.h"
#include "engine/Device.h"
#include "shell/EditorPages.h"
#include "webapi/SubscribeApi.h"

using QK::WebAPI::Client::SubscribeApi;
using QK::WebAPI::Client::SubscribeStatusEnum;

/// The reason for a refusal, which may be empty; nothing when the request was granted.
template <class T> static std::optional<QString> refusalIn(const QK::WebAPI::Client::Reply<T> &reply)
{
    if (reply && reply->Code == 0)
        return std::nullopt;
    return reply ? reply->Msg : QString();
}

void MysubMessage::open(const MySubsure &row)
{
    m_row = row;
    emit rowChanged();
    setOpen(true);
}

QString MysubMessage::text() const
{
    switch (SubscribeStatusEnum(m_row.audit)) {
    case SubscribeStatusEnum::待审核: return "确定取消这个申请吗？";
    case SubscribeStatusEnum::接受订阅: return "订阅期间不能退订，到期后会自动结束。";
    case SubscribeStatusEnum::拒绝订阅: return "您的申请已被拒绝，确定是否删除？";
    case SubscribeStatusEnum::取消订阅: return "您的申请已取消，确定是否删除？";
    default: return "您的订阅已过期，确定是否删除？";
    }
}

void MysubMessage::OnSureClick()
{
    if (!asks())
        return setOpen(false);
    if (Device::get().reach() == Device::None) {
        setOpen(false);
        return EditorPages::showNoNetwork();
    }
    const bool cancels = m_row.audit == int(SubscribeStatusEnum::待审核);
    auto send = [cancels, id = m_row.ApplyID] {
        return cancels ? refusalIn(SubscribeApi::CancelApplication(id)) : refusalIn(SubscribeApi::DelApplication(id));
    };
    setSending(true);
    runWrite("subscription", SeverLoad::Patience, send, [this, cancels](auto result) {
        setSending(false);
        setOpen(false);
        const std::optional<QString> refusal = result.value.value_or(QString());
        const QString outcome = QString(cancels ? "取消" : "删除") + (refusal ? "失败" : "成功");
        Debugger::Log(outcome.toStdString());
        if (refusal)
            EditorPages::OnProtmptPageShow(refusal->isEmpty() ? outcome : outcome + "：" + *refusal);
        emit sent();
    });
}

void MysubMessage::setOpen(bool open)
{
    m_open = open;
    emit isOpenChanged();
}

void MysubMessage::setSending(bool sending)
{
    m_sending = sending;
    emit sendingChanged();
}
