#pragma once
#include <QString>

/// What was typed into an InputField of the kind "whole": without what follows a point, and 0 where that is no number.
inline int wholeNumber(const QString &typed) { return typed.section(u'.', 0, 0).toInt(); }
