// The experiments of the Wave Tank, told to people who play rather than calculate.
#include "editor/ExperimentGuide.h"

#include "world/WaveParameters.h"

namespace kelmo::experimentGuide
{
namespace
{
// Holds the guide texts of the Wave Tank, one article for each experiment, and hands out the one
// that is asked for. The value of a WaveExperiment is itself the index into the table, so there is
// no search and nothing is built at run time. The entries must therefore stand in the order of the
// enumerators. The page that shows a text takes its title from waveExperimentNames with the same
// value, which ties those names to this order as well. Each entry has three texts: what the water
// or plate does, what one hears of it, and what to try.
constexpr Article articles[] = {
    // Open tank
    { "A drop lifts the water, and the lift travels outwards as a ring. Rings pass through each other unharmed: "
      "where two crests meet the water stands higher, and where a crest meets a trough it lies still.",
      "Drops, reflections at the wall and places where waves add up play notes. Beneath them, the pickups L and R "
      "let you hear the movement of the water itself in stereo.",
      "Click the water or play keys: C stirs it at the left, B at the right. Drag the pickups to listen elsewhere. "
      "Drop sphere lets spheres fall in, and Clear waves calms the water. To send notes by MIDI, choose a MIDI "
      "channel under Routing." },
    // Single slit
    { "A wall with one gap divides the tank. Behind a narrow gap a wave spreads in all directions, as if it began "
      "there. Through a wide gap it runs straight on.",
      "The left pickup hears the wave come and be thrown back by the wall. The right one hears only what gets "
      "through the gap, later and softer.",
      "Click the water left of the wall and watch the far side. Then change Aperture and click the same place "
      "again. Drag the right pickup to find out how far round the corner the wave gets." },
    // Double slit
    { "A wave passes through two gaps and meets itself behind the wall. Where the two paths differ by whole waves, "
      "crests meet crests and the water swings high. In between, the two halves cancel.",
      "The right pickup grows loud and quiet as you drag it across the pattern behind the wall. Notes mark "
      "reflections and the places where waves add up.",
      "Choose Sine burst as Source and click left of the wall: a train of waves shows the pattern best. Aperture "
      "sets the width of both gaps. Switch on Cancellation in Sound to hear the still places too." },
    // Refraction
    { "To the right of a slanting line the water carries waves more slowly. A wave that crosses the line changes "
      "its direction, as light does in glass, and its crests move closer together.",
      "The pickups stand on both sides of the line, so one ear hears a wave early and the other late. Notes mark "
      "reflections at the walls and places where waves add up.",
      "Click far away from the line to send a straight front across it, then close to it to see a ring change its "
      "shape. Height contours under Surface bring out the weak reflection." },
    // Solid barrier
    { "A wall without a gap divides the tank. It throws each wave back, and the returning wave runs through those "
      "that follow, so that in some places the water swings and in others it rests.",
      "One side of the tank is full of echoes while the other stays silent. The pickup behind the wall hears "
      "nothing until you stir the water there.",
      "Click on either side to play the two halves against each other. Switch on Draw to add walls of your own, for "
      "instance to make a small pool with quick echoes. Clear barriers removes what you have drawn." },
    // Chladni plate
    { "A plate that is shaken at the right frequency swings in a fixed pattern: some lines never move. Sand jumps "
      "away from the moving parts and gathers on these lines.",
      "You hear the plate at the pickups, loud at its own frequencies and faint between them. Grain settling in "
      "Sound adds a note when sand comes to rest.",
      "Click the plate or play a key to shake it. Or switch on Hold excitation and Chladni grains under Surface, "
      "and move Plate frequency slowly until a new figure appears. Scatter grains lets you watch it form again." },
};
// Catches an experiment that was added to the names but not here, or the other way round. It
// compares the two lengths and nothing else: two articles that changed places would still compile,
// and each would then appear under the other's title.
static_assert(std::size(articles) == std::size(waveExperimentNames));
} // namespace

// The pointer leads into a constant table, so it stays valid as long as the program runs and
// nobody has to free it. The index is not checked here: the value must lie between 0 and 5, where
// 5 is the text about the plate. WavePage keeps a chooser without a choice away from this by
// raising its -1 to 0 first.
const Article* waves(WaveExperiment experiment) { return &articles[(std::size_t) experiment]; }
} // namespace kelmo::experimentGuide
