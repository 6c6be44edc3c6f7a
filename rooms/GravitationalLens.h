// A flash behind a heavy star arrives as several images, one after the other: an echo made by gravity.
#pragma once

#include "rooms/Room.h"

namespace kelmo::gravlens
{
inline constexpr const char* profileNames[] = { "Point mass", "Plummer sphere" };

inline constexpr ParameterRow parameters[] = {
    { "workshopGravlens", "Gravitational Lens room", toggle(false) },
    { "gravlensProfile", "Gravitational lens mass profile", choice(profileNames) },
    { "gravlensSourceX", "Sky source X (mas)", number(-20.0f, 20.0f, 0.001f, 0.78f) },
    { "gravlensSourceY", "Sky source Y (mas)", number(-20.0f, 20.0f, 0.001f, -0.31f) },
    { "gravlensLensX", "Deflector X (mas)", number(-20.0f, 20.0f, 0.001f, 0.0f) },
    { "gravlensLensY", "Deflector Y (mas)", number(-20.0f, 20.0f, 0.001f, 0.0f) },
    { "gravlensMass", "Deflector mass (solar masses)", number(0.05f, 12.0f, 0.001f, 1.5f, 0.43f) },
    { "gravlensDistance", "Source distance (kpc)", number(2.0f, 18.0f, 0.01f, 8.0f) },
    { "gravlensFraction", "Distance fraction D_l / D_s", number(0.1f, 0.9f, 0.001f, 0.5f) },
    { "gravlensCore", "Plummer core (Einstein radii)", number(0.1f, 1.6f, 0.001f, 0.27f) },
    { "gravlensSize", "Source Gaussian sigma (mas)", number(0.04f, 0.7f, 0.001f, 0.115f, 0.58f) },
    { "gravlensField", "Angular field radius (mas)", number(1.5f, 20.0f, 0.01f, 3.4f, 0.47f) },
    { "gravlensEcho", "Preview seconds per Fermat unit", number(0.035f, 0.65f, 0.001f, 0.24f) },
    { "gravlensGuides", "Show lens guides and labels", toggle(true) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Gravitational Lens",
        .key = "gravlens",
        .events = { Contact::gravlensFlash, Contact::gravlensRing },
        .observable = { "Einstein angle", "mas", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopGravlens",
    };
};
} // namespace kelmo::gravlens
