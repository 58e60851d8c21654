#pragma once
// The taps that lead into a class, for a School or a Seat.
#include <QString>

namespace steps {

inline const QString Title = "音阶与琶音";

template <class Person> bool openClass(Person &teacher)
{
    return teacher.tap("我的") && teacher.tap("设置") && teacher.tap("开始直播") && teacher.tap("直播信息")
           && teacher.type("给这堂课起个标题", Title) && teacher.tap("完成") && teacher.tap("开启直播");
}

template <class Person> bool joinClass(Person &pupil) { return pupil.tap("直播") && pupil.tap(Title); }

}
