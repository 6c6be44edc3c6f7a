// The rooms of the Experiments page. Whoever adds one writes rooms/Cave.h, rooms/Cave.cpp and editor/rooms/Cave.cpp, as
// rooms/Room.h says, with tests/rooms/Cave.cpp, and tells the others of it:
//
//     common/Events.h             its event types, at the end of both lists
//     common/Parameters.h         the IDs of its settings among singleParameters, and one more in roomCount
//     common/Archive.h            currentVersion, one higher
//     workshop/Rooms.h            here: its header, its place at the end of Rooms, and a row on top of takeReaches
//     plugin/Parameters.cpp       at the end of the host's list its parameters, event controls and event notes
//     editor/RoomArticles.cpp     what the guide says of it
//     tests/LibraryTests.cpp      how many experiments and articles there are
//
// What is forgotten does not build, stops the plug-in as it starts, or fails a test.
#pragma once

#include "rooms/Blackbody.h"
#include "rooms/Buckling.h"
#include "rooms/CapillaryJet.h"
#include "rooms/CavendishBalance.h"
#include "rooms/CycloidRace.h"
#include "rooms/Diffusion.h"
#include "rooms/Doppler.h"
#include "rooms/Electrostatic.h"
#include "rooms/FaradayCoil.h"
#include "rooms/Foucault.h"
#include "rooms/GasKinetics.h"
#include "rooms/GravitationalLens.h"
#include "rooms/Helmholtz.h"
#include "rooms/Ising.h"
#include "rooms/JosephsonJunction.h"
#include "rooms/Lorenz.h"
#include "rooms/Mechanics.h"
#include "rooms/Michelson.h"
#include "rooms/NonlinearCrystal.h"
#include "rooms/OilDrop.h"
#include "rooms/Optics.h"
#include "rooms/PaulTrap.h"
#include "rooms/Photoelectric.h"
#include "rooms/PlasmaStreams.h"
#include "rooms/Polarization.h"
#include "rooms/RadioactiveDecay.h"
#include "rooms/ReactionDiffusion.h"
#include "rooms/Relativity.h"
#include "rooms/Rhythm.h"
#include "rooms/Rlc.h"
#include "rooms/RocheLimit.h"
#include "rooms/Rotor.h"
#include "rooms/Seismic.h"
#include "rooms/SolarSystem.h"
#include "rooms/SolitonCanal.h"
#include "rooms/Spectrometer.h"
#include "rooms/SpinEcho.h"
#include "rooms/SternGerlach.h"
#include "rooms/Stirling.h"
#include "rooms/ThreeBody.h"
#include "rooms/Tides.h"
#include "rooms/Tunneling.h"
#include "rooms/VortexTunnel.h"
#include "rooms/Zeeman.h"
#include "workshop/RoomCards.h"

#include <array>
#include <tuple>
#include <type_traits>
#include <utility>

namespace kelmo
{
// Stored takes hold the rooms in this order: append, never reorder. The first three have a chooser parameter, the next
// two another, and each of the others has a switch.
using Rooms = std::tuple<
    optics::Room, rhythm::Room, mechanics::Room,
    solar::Room, lorenz::Room,
    rlc::Room, threeBody::Room, polarization::Room, spectrometer::Room, gas::Room, ising::Room, relativity::Room,
    photoelectric::Room, seismic::Room, electrostatic::Room, michelson::Room, tunneling::Room, foucault::Room,
    induction::Room, diffusion::Room, blackbody::Room, reaction::Room, rotor::Room, gravlens::Room, shg::Room, oil::Room,
    buckling::Room, zeeman::Room, helmholtz::Room, vortex::Room, stirling::Room, decay::Room, tide::Room, spin::Room,
    plasma::Room, cycloid::Room, doppler::Room, torsion::Room, roche::Room, josephson::Room, paul::Room, jet::Room,
    echo::Room, canal::Room>;

static_assert(std::tuple_size_v<Rooms> == roomCount, "common/Parameters.h has another roomCount");

// The newest first; of the versions from 16 to 54, each brought a room. Stored takes are read by these rows, so they stay
// as they are: a new room or event type comes with a new version, and with a row for it.
inline constexpr TakeReach takeReaches[] = {
    { 55, 44, Contact::canalReference }, { 13, 3, Contact::coupledRight }, { 7, 3, Contact::pickupCrestD },
    { 6, 3, Contact::trammelArm },       { 5, 3, Contact::harpString },    { 4, 3, Contact::grainSettled },
    { 0, 3, Contact::cancel },
};
static_assert(takeReaches[0].rooms == roomCount && (int) takeReaches[0].lastEvent + 1 == (int) Contact::count
                  && takeReaches[0].version <= Archive::currentVersion,
              "takes do not know the latest room or event type: raise Archive::currentVersion, and add a row above");

template <typename Room> inline constexpr WorkshopMode modeOf = []<std::size_t... room>(std::index_sequence<room...>)
{
    return (WorkshopMode) (0 + ... + (std::is_same_v<Room, std::tuple_element_t<room, Rooms>> ? (int) room : 0));
}(std::make_index_sequence<roomCount>());

// Each of them, also those that are not open.
template <typename Visit> void forEachRoom(Rooms& rooms, Visit visit)
{
    std::apply([&visit](auto&... room) { (visit(room), ...); }, rooms);
}

// Asks the active room, as in ask(rooms, mode, [](auto& room) { room.reset(); }). A table made by the compiler leads to it.
template <typename AnyRooms, typename Ask> decltype(auto) ask(AnyRooms& rooms, WorkshopMode mode, Ask&& question)
{
    using Answer = decltype(question(std::get<0>(rooms)));
    using Call = Answer (*)(AnyRooms&, Ask&);
    constexpr auto table = []<std::size_t... room>(std::index_sequence<room...>)
    {
        return std::array<Call, roomCount> { [](AnyRooms& all, Ask& it) -> Answer { return it(std::get<room>(all)); }... };
    }(std::make_index_sequence<roomCount>());
    return table[(std::size_t) mode](rooms, question);
}
} // namespace kelmo
