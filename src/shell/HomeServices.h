#pragma once
#include "engine/SceneScript.h"

/// Makes the scripts that have no page and live as long as the main scene. They are updated also while it is hidden.
class HomeServices : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
public:
    using Maker = SceneScript *(*)();
    static std::vector<Maker> &makers()
    {
        static std::vector<Maker> all;
        return all;
    }

    void Awake() override
    {
        for (auto make : makers()) {
            auto *service = make();
            service->setParent(this);
            service->setAlwaysTicks(true);
        }
    }
};

/// Registers one, in its .cpp file: `static const HomeService<MusicDataLoads> catalogueLoader;`
template <class Script> struct HomeService {
    HomeService()
    {
        HomeServices::makers().push_back([]() -> SceneScript * { return new Script; });
    }
};
