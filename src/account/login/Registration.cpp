#include "account/login/Registration.h"

#include "webapi/HttpApi.h"

using QK::WebAPI::Client::BaseUser;
using QK::WebAPI::Client::HttpApi;
using QK::WebAPI::Client::SmsCodeTypeEnum;

void Registration::OnNextRegisterClick()
{
    if (m_telephone.isEmpty())
        return say("手机号码或者密码不能为空");
    auto call = [telephone = m_telephone] { return HttpApi::GetSMSCode(int(SmsCodeTypeEnum::注册), telephone); };
    ask(AskingCode, call, [this] { startPause(); });
}

void Registration::OnFinishRegisterClick()
{
    bool isNumber;
    const int code = m_code.toInt(&isNumber);
    if (m_telephone.isEmpty())
        return say("请填写手机号码");
    if (!isNumber)
        return say("请填写验证码");
    if (m_password.isEmpty())
        return say("请设置密码");
    if (hasRefusedCharacter(m_password))
        return say("密码中含有非法字符");
    if (m_password.size() < 8 || m_password.size() > 16)
        return say("密码长度位8-16位字符");
    if (!m_agreed)
        return say("请先同意服务条款");
    BaseUser user;
    user.Telephone = user.NickName = m_telephone;
    user.Password = m_password;
    auto call = [code, user] { return HttpApi::Reg(code, user); };
    ask(Submitting, call, [this, password = m_password] {
        emit registered(password);
        say("注册成功");
    });
}
