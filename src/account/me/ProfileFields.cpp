#include "account/me/ProfileFields.h"

#include <QRegularExpression>

namespace ProfileFields {

QString genderText(int sex) { return sex == Male ? "男" : sex == Female ? "女" : "不展示"; }

QString birthdayText(QDate birthday) { return birthday.year() > 1 ? birthday.toString("yyyy年M月d日") : QString(); }

int ageOn(QDate day, QDate birthday)
{
    const bool stillToCome = std::pair(day.month(), day.day()) < std::pair(birthday.month(), birthday.day());
    return day.year() - birthday.year() - stillToCome;
}

bool isMunicipality(const QString &province)
{
    static const QStringList names{"北京", "天津", "上海", "重庆", "台湾", "香港", "澳门"};
    return names.contains(province);
}

QString addressText(const QString &province, const QString &city)
{
    return isMunicipality(province) ? province + "市|" + city + "区" : province + "省|" + city + "市";
}

QStringList albumPieces(const QString &detailsImg)
{
    static const QRegularExpression brackets(R"(^[\[\]]+|[\[\]]+$)"), quotes(R"(^"+|"+$)");
    const QString inner = QString(detailsImg).remove(brackets);
    return inner.isEmpty() ? QStringList() : inner.split(u',').replaceInStrings(quotes, {});
}

QStringList albumPictures(const QString &detailsImg)
{
    QStringList paths = albumPieces(detailsImg);
    paths.removeIf([](const QString &piece) { return piece.isEmpty() || piece == "null"; });
    return paths;
}

QString albumText(const QStringList &paths) { return paths.isEmpty() ? "[]" : "[\"" + paths.join("\",\"") + "\"]"; }

}
