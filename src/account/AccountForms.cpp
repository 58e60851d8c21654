// Registration and password reset of the login scene.
#include "account/FogetCode.h"
#include "account/SeverLoad.h"
#include "engine/Device.h"
#include "webapi/HttpApi.h"

#include <QRandomGenerator>

using QK::WebAPI::Client::BaseUser;
using QK::WebAPI::Client::HttpApi;
using QK::WebAPI::Client::LoginUser;
using QK::WebAPI::Client::SmsCodeTypeEnum;

static constexpr double CodePause = 60; // seconds between two codes

const QString FogetCode::constant = "0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";

QString FogetCode::SetDeleKey(int length)
{
    QString code;
    while (code.size() < length)
        code += constant[QRandomGenerator::global()->bounded(int(constant.size()))];
    return code;
}

bool SeverLoad::hasRefusedCharacter(const QString &password)
{
    static const QString marks = "！·￥…—（）、；：。，》《";
    return std::any_of(password.begin(), password.end(), [](QChar c) {
        const bool asciiMark = c > u' ' && c < u'\x7f' && !c.isLetterOrNumber() && c != u'\\' && c != u'_';
        const bool chinese = c >= u'\u4e00' && c <= u'\u9fa5';
        return asciiMark || chinese || c.isSpace() || marks.contains(c);
    });
}

// One web call of the forms at a time. No reply and refusals end in a prompt.
template <class Call, class Done> void SeverLoad::ask(Work what, Call call, Done done)
{
    if (work != Nothing)
        return;
    if (Device::get().reach() == Device::None)
        return HintShow(NoNetworkText);
    work = what;
    emit changed();
    runTask("form", Patience, std::move(call), [this, done = std::move(done)](auto result) {
        work = Nothing;
        if (!result || !*result)
            HintShow(NoReplyText);
        else if ((*result)->Code != 0)
            HintShow((*result)->Msg.isEmpty() ? NoReplyText : (*result)->Msg);
        else
            done();
        emit changed();
    });
}

// Whoever leaves a form gives up its web call, but not one that changes an account: its outcome must be seen.
bool SeverLoad::leaveWork()
{
    if (work != Nothing && work != AskingCode && work != AskingResetCode) {
        emit changed(); // the tab that was touched goes back
        return false;
    }
    cancelTask("form");
    work = Nothing;
    return true;
}

void SeverLoad::OnLoadClick()
{
    if (!leaveWork())
        return;
    tab = LoginTab;
    emit changed();
}

void SeverLoad::OnRegisterClick()
{
    if (!leaveWork())
        return;
    tab = RegisterTab;
    codeWait = 0;
    emit changed();
}

void SeverLoad::OnNextRegisterClick()
{
    if (registerTelephone.isEmpty())
        return HintShow("手机号码或者密码不能为空");
    auto call = [telephone = registerTelephone] { return HttpApi::GetSMSCode(int(SmsCodeTypeEnum::注册), telephone); };
    ask(AskingCode, call, [this] { codeWait = CodePause; });
}

void SeverLoad::OnFinishRegisterClick()
{
    bool isNumber;
    const int code = registerCode.toInt(&isNumber);
    if (registerTelephone.isEmpty())
        return HintShow("请填写手机号码");
    if (!isNumber)
        return HintShow("请填写验证码");
    if (registerPassword.isEmpty())
        return HintShow("请设置密码");
    if (hasRefusedCharacter(registerPassword))
        return HintShow("密码中含有非法字符");
    if (registerPassword.size() < 8 || registerPassword.size() > 16)
        return HintShow("密码长度位8-16位字符");
    if (!registerAgreed)
        return HintShow("请先同意服务条款");
    BaseUser user;
    user.Telephone = user.NickName = registerTelephone;
    user.Password = registerPassword;
    ask(
        Registering, [code, user] { return HttpApi::Reg(code, user); },
        [this] {
            isGuid = true;
            OnLoadClick();
            HintShow("注册成功");
        });
}

void SeverLoad::OnForGetClick()
{
    if (!leaveWork())
        return;
    resetStep = TelephoneStep;
    pictureCode = FogetCode::SetDeleKey(4);
    emit changed();
}

void SeverLoad::submitResetTelephone() { ForGetTTime() > 0 ? OnForGetNextClick() : OnForGetCodeClick(); }

void SeverLoad::OnForGetCodeClick()
{
    if (resetTelephone.isEmpty())
        return HintShow("手机号码不能为空");
    if (Device::get().reach() == Device::None)
        return HintShow(NoNetworkText);
    pictureCode = FogetCode::SetDeleKey(4);
    pictureCodeShown = true;
    emit changed();
}

bool SeverLoad::isPictureCodeTyped() const { return typedPictureCode.toUpper() == pictureCode.toUpper(); }

void SeverLoad::OnRanderCodeClick()
{
    if (!isPictureCodeTyped())
        return HintShow("请按照图上的字符正确填写");
    pictureCodeShown = false;
    resetWait = CodePause;
    typedPictureCode.clear(); // both empty: the next step is free
    pictureCode.clear();
    emit changed();
}

void SeverLoad::OncolesReturns()
{
    pictureCodeShown = false;
    typedPictureCode.clear();
    emit changed();
}

void SeverLoad::OnForGetNextClick()
{
    if (!isPictureCodeTyped())
        return HintShow("请按照图上的字符正确填写");
    if (resetTelephone.isEmpty())
        return HintShow("请填写手机号码");
    resetWait = 0;
    auto call = [telephone = resetTelephone] { return HttpApi::GetSMSCode(int(SmsCodeTypeEnum::找回密码), telephone); };
    ask(AskingResetCode, call, [this, telephone = resetTelephone] {
        codeTelephone = telephone;
        resetCode.clear();
        OncolesReturns();
        resetStep = PasswordStep;
    });
}

void SeverLoad::OnForGetReturn()
{
    if (!leaveWork())
        return;
    resetWait = 0;
    resetStep = NoReset;
    for (auto *text : {&resetTelephone, &resetCode, &newPassword, &repeatedPassword})
        text->clear();
    OncolesReturns();
}

void SeverLoad::OnForGetReturns()
{
    if (!leaveWork())
        return;
    pictureCode = FogetCode::SetDeleKey(4);
    resetStep = TelephoneStep;
    emit changed();
}

void SeverLoad::OnForGetFinishClick()
{
    bool isNumber;
    const int code = resetCode.toInt(&isNumber);
    if (hasRefusedCharacter(newPassword) || hasRefusedCharacter(repeatedPassword))
        return HintShow("密码中含有非法字符");
    if (newPassword.isEmpty() || repeatedPassword.isEmpty())
        return HintShow("请填写密码");
    if (!isNumber)
        return HintShow("请填写验证码");
    if (newPassword != repeatedPassword)
        return HintShow("请输入第一次输入的密码");
    LoginUser loginUser;
    loginUser.Telephone = codeTelephone;
    loginUser.Password = newPassword;
    ask(
        Resetting, [code, loginUser] { return HttpApi::FindPass(code, loginUser); },
        [this] {
            OnForGetReturn();
            HintShow("修改成功");
        });
}
