#pragma once
#include "engine/SceneScript.h"

/// The device's location service. A desktop has none; a platform that has one overrides this.
class LocationService {
public:
    enum Status { Stopped, Initializing, Running, Failed };
    struct Position {
        double longitude = 0, latitude = 0;
    };

    virtual ~LocationService() = default;
    virtual bool isEnabledByUser() const { return false; }
    virtual void start() {}
    virtual void stop() {}
    virtual Status status() const { return Stopped; }
    virtual Position lastPosition() const { return {}; }
};

/// Finds out where the device is, by reverse geocoding, and logs the answer. No screen starts it.
class Whereabouts : public SceneScript {
public:
    /// The service's base address and key, from the settings. Without either of them nothing is asked.
    static void configure(const QString &address, const QString &key);

    // They block, and give the service's answer, or "" after any failure. A position is "longitude,latitude".
    static QString GetLocationByLngLat(const QString &position, int timeoutMs);
    static QString GetLocationByLngLat(double longitude, double latitude, int timeoutMs);
    static QString GetLocationByURL(const QString &url, int timeoutMs);

    /// The service must outlive the routine.
    Routine StartPostion(LocationService *service);

private:
    static inline QString s_address, s_key;
};
