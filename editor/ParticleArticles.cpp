// The scenes of the Particle Lab, told to people who play rather than calculate.
#include "editor/ExperimentGuide.h"

#include "world/ParticleParameters.h"

namespace kelmo::experimentGuide
{
namespace
{
// One entry for each scene, in the order of Scene, because particles() uses the scene's number as
// index; the names above the entries help only the reader. The three texts tell what happens, what
// one hears and what one can do. Neighbouring literals are joined as they stand, so each piece but
// the last of a text ends with a space. Many texts name controls and the limit of 24 spheres:
// whoever changes those has to change the words here too. The library gives a text about five
// lines and does not cut off a longer one.
constexpr Article articles[] = {
    // Free Fall
    { "Gravity makes a sphere fall ever faster until the floor throws it back. Each bounce returns a little less "
      "speed than the one before, so the sphere rises lower and the bounces follow each other more quickly.",
      "Each bounce plays a note: loud at first, then softer and closer together, like a ball on a drum. A sphere "
      "that you added with a key plays the note of that key.",
      "Press Drop sphere to let go of the first one, then play keys: each adds a sphere that bounces on its note. "
      "The chamber holds 24 spheres. After that, keys add none until you press Reset or right-click a sphere away." },
    // Ricochet
    { "Three rubber spheres fly through a steel hexagon with little gravity. A wall sends them back at the angle at "
      "which they came, and when two of them meet they trade part of their speed.",
      "Walls and spheres play notes of their own: a steady pattern while a sphere runs to and fro, suddenly dense "
      "when paths cross. Harder hits are louder.",
      "Grab a sphere and throw it. Keys add spheres until there are 24, and Reset removes them. Set Gravity to zero "
      "to keep all of them flying. Another Geometry gives another rhythm, and in Routing each wall can have its own "
      "note." },
    // Fission
    { "Two spheres that collide hard enough break into halves, and the halves can break again. A few large bodies "
      "become a swarm of small ones, until the pieces are too small to split.",
      "You hear the collision, then the break, and then ever more notes as the pieces find walls and each other. A "
      "few calm beats grow into a dense cloud.",
      "In Rules, Fission threshold sets how hard a hit must be. The chamber holds 24 spheres: lower Fission cap to "
      "leave room for those that keys add. Switch on Fusion to let slow pieces merge again. Reset starts over with "
      "three large spheres." },
    // Orbit
    { "A central force can bend a moving sphere into orbit. Radius and tangential speed set the path.",
      "Wall impacts, orbital events and sphere collisions use independent cues.",
      "Throw along the tangent for a wide arc. Adjust the attraction and compare a close pass with an escape." },
    // Pulse Circle
    { "A rubber sphere bounces in a round room that shrinks with every hit of its wall. The smaller the room, the "
      "sooner the next hit comes, down to a smallest size.",
      "You hear a pulse that quickens by itself: wide steps at first, a rapid roll once the circle has become "
      "small. The place of each hit decides its pitch.",
      "Keys add spheres, up to 24, and each tightens the room as well, so a handful makes it close quickly. Press "
      "Reset for an open circle with a single sphere. Choose Expanding as Geometry for a pulse that slows down "
      "instead." },
    // Plinko Lab
    { "Spheres fall between fixed pegs, a turning cross and swinging paddles. A hair's breadth at the first peg "
      "decides the whole way down, so no two falls are alike.",
      "Pegs, walls and spheres have sounds of their own. A fall becomes a short melody that ends on the floor, and "
      "a moving obstacle may throw the sphere back up for another verse.",
      "Play keys to drop spheres: C starts at the left, B at the right. Drop sphere lets them fall one by one. When "
      "24 spheres lie on the floor, no key adds another until you press Reset." },
    // Pendulum Wave
    { "Seven pendulums start together, but each hangs on a longer rod than its neighbour and swings more slowly. "
      "They fall out of step, form waves and loose patterns, and now and then come close to a common beat again.",
      "Each bob plays a note as it passes its lowest point. One chord opens into a run and then into shifting "
      "rhythms. Longer rods sound lower.",
      "Grab a bob and let go to add a rhythm of your own. Keys drop loose spheres between them, until there are 24 "
      "bodies in all. Press Reset to start with the seven again. Gravity changes their pace, and Air resistance "
      "lets them come to rest." },
    // Charge Lab
    { "Charged spheres push and pull each other across empty space: like charges repel, opposite ones attract. Two "
      "that pass closely bend each other's path sharply, and no orbit lasts.",
      "Hits on the walls and between spheres play notes. Attraction brings quick clusters of them, repulsion leaves "
      "pauses.",
      "Vectors shows the forces, and Field strength changes them. Keys add spheres until there are 24, and Reset "
      "removes them. To charge one, open Routing, then Motion / sphere and Sphere physics, set Electric charge and "
      "press Apply to sphere." },
    // Newton's Cradle
    { "Five steel balls hang in a row. When one swings in, its push runs through the row and lifts only the last "
      "one, because both the motion and the energy have to come out at the other side.",
      "Each blow clicks through the row, first from one side and then from the other, like a slow clock. The balls "
      "also sound as they swing through their lowest point.",
      "Pull an outer ball further aside for a harder blow. Centre mass in Rules makes the middle ball lighter or "
      "heavier: the neat exchange breaks, and the clock stumbles. Keys throw in more balls until there are 24, and "
      "Reset removes them." },
    // Harmonograph
    { "A pen swings from side to side and up and down at once. When the two rates form a simple ratio such as 3 to "
      "2, the line closes into a clear figure. Otherwise it weaves on without end.",
      "The pen plays a note wherever it turns back, an octave higher at the top and bottom than at the sides, and "
      "another when the line crosses itself. You hear the ratio as a rhythm.",
      "Change Frequency ratio in Rules: a whole number draws a simple figure, and a small step away from it makes "
      "the figure turn slowly. Field strength sets the pace, and Air resistance makes the figure shrink. Keys add "
      "up to 24 spheres, and Reset removes them." },
    // Cyclotron
    { "A magnetic field always pulls a moving charge to the side, so that it runs in a circle. Opposite charges "
      "turn opposite ways. A faster sphere draws a wider circle, but takes the same time for it.",
      "Each sphere plays a note as it crosses the middle line, so a circle becomes a steady beat. Walls and "
      "collisions break in with sounds of their own.",
      "Throw a sphere: a harder throw gives a wider circle, not a faster beat. Field strength tightens and quickens "
      "all circles. A key adds a sphere that keeps the note of the key, until there are 24. Reset removes them." },
    // Wormhole
    { "Two portals join distant places: what flies into one comes out of the other. There is no gravity here, so a "
      "sphere flies straight on until it meets a wall, a portal or another sphere.",
      "Each exit from a portal rings an octave above the notes of the walls, and collisions answer in between. A "
      "sphere that goes round and round through both becomes a loop.",
      "Drag a portal to another place. In Rules, Exit velocity makes each passage faster or slower, and Exit turn "
      "changes its direction. Throw a sphere so that it finds its own way back in. Keys add more until there are "
      "24, and Reset removes them." },
    // Chaos Pendulum
    { "One pendulum hangs from the end of another. Small swings are regular, but wide ones are chaos: two starts "
      "that look the same soon have nothing in common.",
      "An arm sounds when it swings over the top, the lower one an octave above the upper one. Wild passages play "
      "quick bursts, and a calm swing stays silent.",
      "Grab a bob, lift it high and let go. From low down no arm gets over the top, and nothing sounds. Gravity "
      "quickens the dance, and Air resistance calms it. Keys drop loose spheres into it until there are 24 bodies, "
      "and Reset removes them." },
    // Escape Arena
    { "A sphere bounces inside three turning rings, each with a single opening. It gets out only when it meets a "
      "gap at the right moment, and it may also find its way back in.",
      "Hits on the rings play a quick rhythm. Each opening that a sphere passes rings out, higher from ring to ring "
      "on the way out.",
      "Gate width in Rules makes the openings wider or narrower, and Hexagonal gates have sides that push the "
      "sphere along. Keys add spheres outside, which look for the way in. When there are 24, press Reset to make "
      "room." },
    // Domino Chain
    { "Spheres rest in a row until something touches them. A blow wakes the first, which wakes the second, and so a "
      "push travels through the whole row.",
      "A run of notes goes along the row, as even as the gaps between the spheres. Then the push comes back from "
      "the wall, and runs to and fro, ever softer, until the row rests.",
      "Press Reset to set up the row again, and throw a sphere into it from another side. Lower Global time scale "
      "to follow each blow. Air resistance can stop the run halfway. Keys drop more spheres until there are 24." },
    // Coupled Springs
    { "Two masses on springs are joined by a third spring. The swing of one slowly wanders over to the other and "
      "back again, because each keeps nudging its neighbour.",
      "Each mass plays a note where it turns back, the right one an octave above the left one. One voice fades "
      "while the other grows, again and again.",
      "Pull a mass aside and let go for a stronger start. Spring coupling in Rules sets how quickly the swing "
      "wanders. At zero, each mass keeps its own. Keys add spheres that swing through the middle, until there are "
      "24 in all. Reset removes them." },
};
// The array is as long as its list, so a scene that is added without an article, 17 names to 16
// entries, stops the build instead of sending particles() past the end. Only the number is
// compared: two entries in the wrong order pass, and so does a forgotten comma between two texts,
// which joins them into one and leaves the entry a text short.
static_assert(std::size(articles) == std::size(sceneNames));
} // namespace

// Scene number 0 gives the first entry, Free Fall. The number is not checked, so it has to belong
// to a real scene. The result is never null and points into a table that lasts as long as the
// program: nobody has to free it, and a view may keep it. The same scene gives the same address
// each time, so comparing pointers is enough to tell whether the article has changed.
const Article* particles(Scene scene) { return &articles[(std::size_t) scene]; }
} // namespace kelmo::experimentGuide
