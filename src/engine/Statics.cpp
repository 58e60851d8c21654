#include "engine/Statics.h"

#include <vector>

static std::vector<StaticField *> &staticFields()
{
    static auto *fields = new std::vector<StaticField *>; // outlives them all
    return *fields;
}

StaticField::StaticField(const char *scene) : m_scene(scene) { staticFields().push_back(this); }
StaticField::~StaticField() { std::erase(staticFields(), this); }

void StaticField::userChanged()
{
    for (auto *field : staticFields())
        if (!field->m_scene)
            field->reset();
}

void StaticField::sceneEnded(const QString &name)
{
    for (auto *field : staticFields())
        if (field->m_scene && name == QLatin1String(field->m_scene))
            field->reset();
}
