// The rooms of the Experiments page, told to people who play rather than calculate.
#include "editor/ExperimentGuide.h"

namespace kelmo::experimentGuide
{
namespace
{
// workshop() takes the value of a WorkshopMode as the index here, so the order of the entries must
// follow that enum: Optics is 0, Rhythm 1, Solar System 3. The empty entry for Mechanics holds
// place 2; without it every later room would show its neighbour's text. Each article has three
// texts: what happens, what one hears, and what to do. Neighbouring literals join into one, so a
// line that goes on needs its space before the closing quote. Names of controls and limits, such
// as the 420 particles or the 384 nuclei, are plain words that must be changed by hand along with
// the room.
constexpr Article rooms[] = {
    // Optics
    { "A flash of light runs through mirrors and glass, slowly enough to watch. A mirror sends a ray back at the "
      "angle at which it came. Glass bends it, and in a curved room the walls may gather all rays in a single "
      "point.",
      "Each bounce, each refraction and each arrival at a detector plays a note. Longer paths take longer, so the "
      "shape of the room becomes a rhythm. Where rays gather, their notes fall together.",
      "Click the room or play a key for a new flash. Drag the source and the detector. Double-click to place up to "
      "two more detectors, and right-click one to remove it. Each Geometry has a rhythm of its own." },
    // Rhythm
    { "Three rings turn together, and each is divided into its own number of steps. Four against five meet only "
      "once in a turn, and only then does the pattern begin anew.",
      "Each ring strikes its own note with every step, and another sound marks the moments when rings strike "
      "together. In Melody orbits each bead has its own pitch.",
      "Choose a Pattern, then a ring in Edit ring, and change its Pulses and MIDI note. Drag a ring to shift it, "
      "and double-click it to add a bead. In Melody orbits, try Load example melody. With DAW sync the rings follow "
      "your song, and rest when it stops." },
    {},    // Mechanics: its machines have their own, below
    // Solar System
    { "Eight planets run around the Sun, the inner ones fast and the outer ones slowly, on their true, slightly oval "
      "paths. Twelve moons circle their planets in the same way.",
      "A planet plays its note when it crosses the gate, a line from the Sun. Moons do the same at a gate of their "
      "own. Their periods hardly ever fit together, so the pattern keeps changing.",
      "Drag the gates to other angles, and click a planet to look at its moons. Time mapping changes from musical "
      "periods to the true ratios. Under Notes, each planet and moon can have its own pitch. Any key sends them all "
      "back to the start." },
    // Lorenz Attractor
    { "Three simple rules, found in a model of the weather, draw a path that never repeats. Two paths that start "
      "almost at the same point run side by side for a while and then part for good: that is chaos.",
      "Each path plays a note when it rises through a chosen height. At first both melodies agree, then one answers "
      "late, and at last they have nothing in common.",
      "Make Initial offset smaller to keep the two together for longer. Section height moves the plane that sounds. "
      "Drag the picture to turn it. Any key starts both paths again, which lets you place the moment of the split." },
    // RLC Circuit
    { "A charged capacitor empties through a coil. The coil keeps the current going, so that the capacitor fills "
      "again the other way round, and the charge swings to and fro until the resistance has used up its energy.",
      "The discharge sounds, and then each moment at which the voltage passes zero, with one note on the way up and "
      "another on the way down. The notes come at an even pace and fade.",
      "Click the circuit or play a key to discharge the capacitor. More Inductance or Capacitance slows the beat, "
      "and more Resistance ends it sooner. Set critical resistance finds the value at which the swinging just "
      "stops." },
    // Three-Body Lab
    { "A small probe flies between the Earth and the Moon, pulled by both. The picture turns with them, so that "
      "both stand still. Near the Moon a tiny change of speed decides between an orbit, an escape and a crash.",
      "The probe plays a note when it crosses a line, with different notes for the two directions, and another when "
      "it hits the Earth or the Moon. Regular orbits tick, and chaotic ones stumble.",
      "Drag in the picture to throw the probe from there. Any key starts the chosen Initial orbit anew, so give it "
      "time to reach the line before the next key: two seconds, or thirteen for L4 Trojan. Section height moves the "
      "line." },
    // Polarization Bench
    { "Light swings across its direction of travel, and a polarizer lets only one direction of swing through. Two "
      "crossed ones block everything, yet a third one between them lets some of the light pass again.",
      "A reading of the photodiode plays a note whose pitch and loudness follow the light that arrives. During a "
      "scan, the brightest and the darkest positions sound too. Full darkness is silent.",
      "Drag the optics on the bench to turn them, and click the detector or play a key to take a reading. Motor "
      "scan turns the analyzer for you. Set Middle optic to Empty, and the other two polarizers block all light." },
    // Magnetic Spectrometer
    { "A magnetic field bends the path of a charged particle into a curve. Slow, light particles curl up tightly, "
      "fast ones run nearly straight, and opposite charges bend opposite ways. So the track tells what flew by.",
      "The launch, each detector layer on the way and the exit play notes. Fast particles run straight through the "
      "layers, and another cue sounds when the bend of a track has been worked out.",
      "Drag inside the detector to launch a particle in that direction, or play keys, which turn the direction note "
      "by note. Compare an electron and a positron under Particle, and reverse Magnetic field." },
    // Gas Kinetics
    { "A gas is a crowd of molecules in flight. Their hits on the walls make up its pressure, and their speed is "
      "its heat. A piston that moves in hits them like a racket and so warms the gas.",
      "The hardest hits on the piston and the warm wall play notes. Compress the gas and the hits come faster and "
      "louder. Collisions between molecules can be switched on as well.",
      "Drag the piston, or play keys: each pushes it in for a moment, high notes further than low ones. Switch on "
      "Thermal wall, move Bath kT, and listen to the gas warm up or calm down." },
    // Ising Magnetism
    { "A magnet is a field of tiny magnets that like to point the same way as their neighbours, while heat shakes "
      "them apart. At one temperature order and disorder are in balance, and islands of all sizes come and go.",
      "Notes mark the moments when the majority turns over, when order passes a threshold, and when many tiny "
      "magnets flip at once. A hot magnet only mutters, and a cold one turns over with a single blow.",
      "Drag across the grid to paint islands, with the right button for the other direction. Keys from middle C up "
      "push the magnet one way, lower keys the other. Press Set critical T, and switch on Cycle field." },
    // Relativity Clocks
    { "Two identical clocks tick with light that runs between mirrors. One of them flies away and comes home. Its "
      "light has further to go, so it ticks more slowly, and the traveller returns younger than the one who stayed.",
      "Both clocks tick aloud, and the ship's radio pulses sound when they reach the station: far apart on the way "
      "out, crowded on the way home. The turnaround and the reunion have sounds of their own.",
      "Play a key or press Start flight, and give the ship eight seconds to return: each key sends it off again, "
      "and quick ones stay silent. Drag the turnaround marker to fly faster with a slower clock. Repeat flight "
      "makes a loop." },
    // Photoelectric Cell
    { "Light knocks electrons out of a metal, but only if its colour is right. Red light may shine as brightly as "
      "it likes and free none, while the faintest violet does: each electron needs a single grain of light that is "
      "strong enough.",
      "An electron sounds when it leaves the metal, and again when it reaches the other side or is turned back by "
      "the voltage. Not every key frees one: the first stays silent, and another now and then.",
      "Play keys to send single photons, or switch on Lamp. Drag the spectrum to change the colour. Then raise "
      "Retarding voltage until the last electron turns back, or let Set stopping voltage find that point." },
    // Seismic Array
    { "An earthquake sends out two waves: a fast one that squeezes the ground and a slower one that shakes it "
      "sideways. The longer the pause between them, the further away it was. Three such distances point to one "
      "place.",
      "The quake sounds, and then each of three stations plays two notes, one for each wave. The pauses between "
      "them tell the distances. A last note marks the place that the stations have found.",
      "Click the map to set off a quake there, or play a key to repeat it. Each quake ends the last one. Drag the "
      "stations to write another rhythm. Focus depth and S / P speed ratio change the pauses." },
    // Electrostatic Bench
    { "Charges shape the space around them like hills and valleys, and a tracer rolls through that landscape. Lines "
      "of equal height show where it would cost no work to move.",
      "The tracer sounds when it starts, when it crosses a chosen line, with a higher or lower note for the "
      "direction, and when it touches a charge or the grounded plane.",
      "Drag the charges and the probe, and press Release tracer. Shift-drag throws the tracer from any place. Most "
      "keys throw it out of the picture, but A sharp hits the blue charge, and so do A and G sharp if you play them "
      "softly. Potential gate moves the line that sounds." },
    // Michelson Interferometer
    { "A beam of light is split in two, and both halves return from their mirrors and meet. If one path is half a "
      "wave longer, they cancel. So the pattern shows movements far smaller than a hair.",
      "Each bright and each dark stripe that passes the photodiode plays a note. While a mirror moves evenly, the "
      "stripes make a steady beat that halts whenever the mirror turns back.",
      "Drag a mirror slightly, or switch on Sweep mirror B. Drag the photodiode across the screen to hear other "
      "parts of the pattern, and play keys to read it. A short Coherence length makes the stripes fade." },
    // Quantum Tunneling
    { "A ball that is too slow never gets over a hill. A particle as small as an electron also behaves like a wave, "
      "and a little of that wave reaches the far side. So now and then a particle simply appears there.",
      "Each particle plays a note when it starts, and another when it bounces back or arrives behind the barrier. "
      "Which one comes is left to chance, but you can shift the odds.",
      "Play keys to send particles, or switch on Beam. Drag the barrier's top and sides, or the energy in the plot. "
      "With Double barrier, Tune gap to resonance finds a gap that lets almost everything through." },
    // Foucault Pendulum
    { "A long pendulum keeps swinging in the same direction while the Earth turns beneath it. Seen from the floor, "
      "the swing slowly turns: once a day at the poles, ever more slowly towards the equator, and there not at all.",
      "The bob sounds in the middle and where it turns back. For a while each swing may also knock over a peg, and "
      "another note marks the moment when the swing reaches the gate on the floor.",
      "Drag across the floor to pull the bob back and let go. Keys release it too, each note in another direction. "
      "Drag on the globe to travel, and switch off Time lapse to see how slow the turning really is." },
    // Faraday Coil
    { "A magnet that moves through a coil makes electricity in it: the faster it moves, the higher the voltage. The "
      "current in turn brakes the magnet, so that its swing dies away unless the circuit is open.",
      "Each pass gives two pulses of voltage, one positive and one negative, with a note for each. The magnet also "
      "sounds in the middle of the coil, and when the current turns round.",
      "Pull the magnet along its rail and let go, or play keys: even and odd notes release it on opposite sides. "
      "Open circuit removes the brake, and Motor drive keeps the magnet moving." },
    // Brownian Diffusion
    { "Particles are jostled from all sides and stagger about without a plan. Yet the crowd as a whole spreads "
      "evenly. A membrane with fine pores lets one kind through more easily than the other.",
      "Injections sound, then particles that pass the membrane or bounce off it, and those that reach a probe for "
      "the first time. The notes come in a rush at first and then ever more thinly.",
      "Click the chamber to inject kind A, right-click for kind B, or play keys: from G above middle C up they "
      "inject B. Pass A and Pass B set the pores. With 420 particles the chamber is full: press Reset motion, or "
      "switch on Absorb walls." },
    // Blackbody Spectrum
    { "Anything hot glows, and the hotter it is, the bluer. A heater sends mostly heat rays, a lamp yellowish "
      "light, a hot star much ultraviolet. The colours arrive as single grains of light, drawn by chance.",
      "Each photon plays a note: the shorter its wave, the higher it sounds. Ultraviolet, visible and infrared "
      "light have different sounds, and photons that the filter stops have another.",
      "Switch on Photon stream, then drag the marker on top of the plot to heat the body up. Keys send single "
      "photons. Band-pass keeps only the colours between the two edges, which you can drag." },
    // Reaction-Diffusion
    { "Two substances spread through a dish. One feeds on the other, grows and decays. From these simple rules come "
      "spots that divide, stripes and mazes, much like the patterns on a leopard or a shell.",
      "Two probes play a note when the growing substance reaches them or withdraws. Other notes sound when the "
      "number of islands grows or shrinks, and when you draw or wash.",
      "Draw on the dish with the left button and wash with the right. Keys from middle C up sow along the middle of "
      "the dish, and lower ones wash there. Try Spots, Coral and Labyrinth, and drag the probes into the busiest "
      "part." },
    // Rigid Body Rotation
    { "Throw a book so that it spins, and it may turn over in the air all by itself. Around its longest and its "
      "shortest side it spins steadily, but around the middle one the smallest tilt grows until it flips, again and "
      "again.",
      "Each flip plays a note, with a different one for the way back. The light gate sounds each time the mark on "
      "the body passes it, which gives a fast beat under the slow one of the flips.",
      "Drag on the body to tilt it, and let go to throw it. Keys throw it too: C spins it around the middle axis, "
      "where it flips, C sharp and D around the steady ones. With less Tilt the first flip takes longer." },
    // Gravitational Lens
    { "A heavy star bends the light of another one behind it. That light reaches us along several paths of "
      "different length, so we see the same star more than once, or drawn out into a ring when all three stand in "
      "line.",
      "When the star flashes, you hear it at once and then one note for each image, in the order in which their "
      "light arrives. Gravity makes an echo.",
      "Drag the star across the sky, double-click to make it flash, or play keys. Drag with the right button to "
      "move the lens. Align star makes the ring, and Echo stretch spreads the images further in time." },
    // Nonlinear Crystal
    { "Strong laser light can turn into light of half the wavelength inside a crystal: infrared goes in, green "
      "comes out. It works only at the right angle. Otherwise the new light falls out of step with the old and "
      "turns back into it.",
      "The pulse sounds as it enters and as it passes the probe. At the far side the two colours play a note each, "
      "an octave apart like the waves themselves, and louder the more light they have.",
      "Play a key or click the crystal to send a pulse. Press Match phase to find the best angle, then drag the "
      "axis away from it and hear the upper note fade. Drag the probe along the plot to read on the way." },
    // Millikan Oil Drop
    { "A tiny drop of oil sinks slowly through air. If it carries a few extra electrons, a voltage can lift it "
      "again. Its speed tells its charge, and this always comes in whole portions: the charge of one electron.",
      "The drop sounds as it is released, at two detectors on its way and when it touches a plate. The time between "
      "the detectors is the measurement, and a note marks its end.",
      "Keys by name: C times a fall, D a climb with the voltage on, E adds an electron and F removes one. "
      "Double-click the chamber to place a drop. Drag the detector lines closer together for a faster rhythm." },
    // Euler Buckling
    { "A straight rod carries a growing load without any sign of strain. Then, at one exact load, it suddenly bows "
      "to one side. Nothing tells beforehand which side it will be, and only less load makes it straight again.",
      "The moment of bowing and the moment of straightening sound, and so does the side that the rod has chosen. "
      "Another note marks the bow reaching the probe.",
      "Drag the right hinge to press the rod together. Even MIDI notes push it up for a moment and odd ones down, "
      "harder with a stronger touch. Cycle load makes it buckle again and again in time." },
    // Zeeman Spectrum
    { "Atoms shine in a few pure colours. In a magnetic field each of these lines splits into several that lie "
      "close together, and their distance tells how strong the field is. So one can measure the magnetism of the "
      "Sun from here.",
      "A scan runs through the colours and plays a note for each line that it meets. Without a field you hear a "
      "single one, with a field a small chord, one note after the other.",
      "Play keys to start scans at other pitches, and give each two seconds: quick keys cut it off before it "
      "sounds. Shift-drag across the upper picture to change the field. Click the spectrum to read one place." },
    // Helmholtz Resonance
    { "Blow across a bottle and it hums: the air in its neck bounces on the air inside like a weight on a spring. "
      "Two such chambers, joined by a tube, share two pitches: at the lower they breathe together, at the upper in "
      "turn.",
      "You hear the pressure itself, a soft hollow tone that fades, and notes for each pulse. When one chamber is "
      "struck, the two pitches beat against each other.",
      "Click the left or the right chamber to strike it, or play even and odd MIDI notes. Play lower and Play upper "
      "give each pitch alone. Switch off Bridge open to part them, and drag the microphone in between." },
    // Vortex Tunnel
    { "Wind that flows past a cylinder does not close smoothly behind it. Whirls break away, now above and now "
      "below, and push the cylinder up and down. This is what makes wires sing in the wind.",
      "The push on the cylinder plays a note each time it changes sides, which gives a swinging beat. Two probes in "
      "the wake sound when a whirl passes them.",
      "Give the flow some time to begin its swing. Click it for a gust downwards, right-click for one upwards, or "
      "play keys. Drag the probes, or the cylinder, which starts the flow anew. Low Reynolds Re calms everything." },
    // Stirling Engine
    { "Air is locked in between a hot and a cold cylinder. It pushes hard as it expands in the heat, and takes less "
      "work to squeeze in the cold. The difference turns a wheel. Any source of heat will do, even a cup of tea.",
      "Each turn plays its own small rhythm: the air begins to expand, begins to be compressed, and reaches its "
      "highest and lowest pressure. Another note sounds at the gate, and one for the work that the turn has done.",
      "Press Turn crank or play a key: each note starts the wheel at another angle. Turn the wheel by hand, or drag "
      "the marker at its rim to move a note. Phase lead shifts the pistons and with them the rhythm." },
    // Radioactive Decay
    { "No one can tell when a single nucleus will decay, yet of a large number half are gone after a fixed time. "
      "Many turn into a second kind that decays as well and sends out rays, and a detector catches some of them.",
      "Each decay and each ray plays a note, and so does each count of the detector. At first they patter like "
      "rain, then they come ever more rarely, and never in time.",
      "Click the cabinet or play keys to load fresh nuclei. It holds 384: when no more go in, right-click it or "
      "press Clear product. Drag the detector closer, or choose a Shield material. Parent t½ sets how long the "
      "shower lasts." },
    // Tidal Forces
    { "The Moon pulls harder at the near side of the Earth than at the far side, and so the sea rises on both. The "
      "Earth turns beneath, which makes two high tides a day. The Sun helps or hinders.",
      "Two gauges on the coast play a note at each high and each low tide. Other notes mark the spring tides, when "
      "Sun and Moon pull along one line, and the weak neap tides between them.",
      "Drag the Moon: nearer to the Earth it raises far higher tides. To change the rhythm between the gauges, press "
      "Pause and drag them along the coast. Keys place the Moon at twelve angles to the Sun." },
    // Stern-Gerlach
    { "An atom is a tiny magnet. One would expect to find it at any angle, but a magnet that sorts atoms finds only "
      "two answers, up or down. Ask again at another angle, and chance decides anew.",
      "Each atom sounds at the first magnet and at the last, with one note for up and one for down. Atoms that meet "
      "a closed path sound there. You hear chance itself, with odds that you set.",
      "Play keys to send single atoms, or switch on Auto source. Drag the two dials to turn the magnets: at the "
      "same angle the second always agrees with the first. Close a path under Beam, and watch the counts change." },
    // Plasma Streams
    { "Two streams of electrons run through each other. Where a few happen to bunch up, they push others aside and "
      "the bunches grow, until the streams roll up into whirls. One calm cloud would smooth the bunches out.",
      "Notes sound when the growing field rises above a gate or falls below it, and for every push that you give. "
      "Two probes can sound as well when the field there changes its direction.",
      "Click the plot or play keys to push the electrons: each note pushes at another place. Choose Maxwellian "
      "packet, a single warm cloud, as Electron distribution, and watch the field die away. Drag the probes along "
      "the lower plot." },
    // Cycloid Race
    { "Which slide is the fastest way down? Not the straight one: a curve that drops steeply at first wins, "
      "although it is longer. The same curve has another gift. Beads that start on it at any height arrive "
      "together.",
      "Three beads start at once. Each plays a note at its gate and another on arrival, so you hear who wins, and "
      "by how much.",
      "Click the start or play a key to release the beads, and give them two seconds: quick keys call them back "
      "before they sound. Drag the handle of the third track and try to beat the winner. Descent experiment also "
      "has beads that arrive together." },
    // Doppler & Mach
    { "A sound that comes towards you is higher, and one that goes away is lower, because its waves are pushed "
      "together or drawn apart. If its source flies faster than sound, they pile up into a single bang.",
      "You hear what two microphones beside the track pick up, one in each ear: the tone bends down as the "
      "transmitter flies past. Faster than sound, it begins with a bang that has a note of its own.",
      "Play a key to start a flight that hums its note. While eight are in the air, more keys stay silent. Drag the "
      "microphones, and raise Speed above Sound for the bang. Hear wave pressure turns the tone on and off." },
    // Cavendish Balance
    { "All things attract each other, even two balls of lead, but so weakly that it takes a beam on a thin thread "
      "to notice. Heavy balls beside it turn the beam by a hair, and from that one can weigh the Earth.",
      "A spot of light shows the slow swing and plays a note as it crosses the gate, one for each direction. Other "
      "notes tell that the heavy balls have moved, that the fibre is calibrated and, at last, that gravity is "
      "measured.",
      "Press Calibrate fibre and wait for its note, then Attractors + or -. The C, D and E below middle C do the "
      "same. Any other key pushes the beam anew: leave it two seconds to cross the gate, or you hear nothing." },
    // Roche Limit
    { "A moon is held together by its own gravity. Too close to its planet, the near side is pulled so much harder "
      "than the far side that the moon falls apart. This may be how Saturn got its rings.",
      "Grains sound as they leave through the inner or outer gate and as they fall onto the planet. Snapping bonds "
      "sound too, and the moment at which the main heap breaks up has a note of its own.",
      "Drag the moon on its small dial closer to the planet and wait. Click grains to knock them outwards, "
      "right-click to knock them inwards, or play keys. Bonded glues the grains together, and Loose lets them go." },
    // Josephson Junction
    { "Two superconductors almost touch, and a current crosses the gap without any voltage. Above a certain "
      "strength it begins to slip, like a pendulum pushed over the top, and each slip gives a pulse of the same "
      "size.",
      "Each slip plays a note, forwards and backwards in different ones. Under microwaves the slips can lock to "
      "their beat, and the lock and its loss sound too.",
      "Move DC bias: low down the slips stop, and further up their rhythm locks in some places and runs free in "
      "others. Sweep DC bias tries them all for you. Keys from middle C up push forwards, lower ones backwards." },
    // Paul Ion Trap
    { "No standing electric field can hold a charged atom: it always leaks out somewhere. But a field that changes "
      "its direction fast enough can, as a saddle that turns in time keeps a ball on top.",
      "Each ion plays notes as it crosses two lines of light. Held ions tremble in a lively pattern, and one that "
      "gets lost says farewell with a sound of its own.",
      "Drag in the chamber to throw an ion, or play keys: neighbours throw different kinds, and the same key always "
      "the same. Drag the point in the stability plot: outside the marked region the ions escape. Heavy and light "
      "ones need different settings." },
    // Capillary Jet
    { "A thin stream of water never stays smooth. Its own skin pulls it together where it is narrow. So ripples "
      "that are longer than the distance around the jet grow until it breaks into drops, and shorter ones fade.",
      "Notes sound when the thinnest place becomes a neck, when a bulge is large enough, and when the jet is about "
      "to break. Two probes can also sound as the surface moves past them.",
      "Keys from middle C up start a new jet, each with its own number of ripples. Lower keys and clicks push the "
      "water at one place, until the jet breaks. Drag the probes and the marks for neck and bulge to time the "
      "notes." },
    // Spin Echo
    { "Atoms in a magnet turn like tops. One radio pulse sets them off together, but each keeps a slightly "
      "different pace and they fall out of step. A second pulse turns the race around, and they all meet again at "
      "the start.",
      "You hear the tops hum together, fade as they part, and swell once more when they meet: an echo out of "
      "nothing. Each pulse and each echo also has its own cue.",
      "Play keys: with Pitched echoes each has its own note and echo. While eight are sounding, more keys stay "
      "silent. Interval sets how long you wait for the echo. Choose Echo train under Pulse program for a whole row "
      "of echoes." },
    // Soliton Canal
    { "In a shallow canal a single hill of water can travel for miles without losing its shape. A high one is "
      "faster than a low one. It catches up, they merge for a moment, and both go on as if nothing had happened.",
      "Two gauges play a note as a crest passes them, and others mark the moment when crests merge and part. A "
      "higher wave arrives sooner, so their heights set the rhythm.",
      "Press Launch or play a key. Drag the handles below the water to start the waves elsewhere, and drag the "
      "gauges. Under Waves, choose up to three and give them different heights. Repeat encounter makes a loop." },
};
// The array takes its size from its entries, so a room added to the count without an article, or
// an article left out, stops the build here instead of letting workshop() read past the end. There
// are 44 entries, the empty one included, with indices 0 to 43. Only the number is compared: two
// articles that change places still pass, and so does a lost comma between two texts, which would
// join them and leave the third text of that entry at its default. After an edit, check the order
// and the commas by eye.
static_assert(std::size(rooms) == roomCount);

// The articles for the room whose entry above is empty, with the same three texts in the same
// order. The index is the experiment number that workshop() receives: 0 is Pendulum keys, 1
// Archimedes trammel, 2 Double pendulum harp and 3 Coupled pendulums. A new machine therefore
// needs its article at the place of its number, and moving an entry means renumbering the
// experiment too. The size again follows from the entries, and the count of rooms above takes no
// account of this table.
constexpr Article machines[] = {
    // Pendulum keys
    { "Pendulums of different lengths hang above a keyboard. A long one swings slowly and a short one quickly, and "
      "for small swings the force of the push hardly matters: each keeps its own time.",
      "Each bob strikes a piano key as it passes over the key's mark. Different lengths give beats that drift past "
      "each other, and so a melody that slowly changes.",
      "Drag a bob and let go, or play a key to push the pendulum whose note is nearest. Drag a mark to another "
      "piano key to change its note. Double-click to add a pendulum, up to four, and right-click the last bob to "
      "remove it." },
    // Archimedes trammel
    { "A bar slides along two crossed grooves, with one point held in each. Every other point of the bar then draws "
      "an ellipse. Carpenters have long used this to cut oval tables.",
      "The tracer sounds as it crosses the two axes and as it passes its detectors. Equal steps along the path give "
      "a steady beat, and detectors in between turn it into a melody.",
      "Double-click the path to place a detector, drag it elsewhere, and turn the mouse wheel over it to change its "
      "note. Right-click removes it. Tracks adds more paths, and a key sends the tracer to another place on them." },
    // Double pendulum harp
    { "Two or three linked arms swing over four strings. Their motion is chaotic: a hair's difference at the start "
      "soon leads to an entirely different dance.",
      "Four strings, plucked by the swinging tip. For a while it repeats a figure, then it leaps to another one, "
      "and the melody never quite returns.",
      "Drag an arm aside and let go, or play keys to push the arms. Drag the strings to other notes. Double-click "
      "the lower end to add a third arm, and right-click the third to remove it." },
    // Coupled pendulums
    { "A spring joins two pendulums. When only one of them swings, the spring sets the other going, until the first "
      "stands still. Then everything wanders back.",
      "Each pendulum sounds as it passes through the middle. You hear one voice, then both, then only the other "
      "one, in a slow exchange.",
      "Drag one bob aside and let go. Even MIDI notes push the left pendulum, odd ones the right. Spring coupling "
      "sets how quickly the swing wanders across, and Damping how long it goes on." },
};
} // namespace

// Gives a pointer into one of the two tables. They are constants that live as long as the program,
// so the caller may keep the pointer, must not delete it, and gets the same address each time it
// asks for the same article. The result is not null, even for a room whose entry is empty. The
// indices are used as they come: the caller has to pass a room from 0 to 43, and for machineRoom
// an experiment from 0 to 3. A negative number would turn into a huge index in the cast to
// std::size_t.
const Article* workshop(WorkshopMode room, int experiment)
{
    // The room decides which table is read, and the experiment counts only in machineRoom. There,
    // experiment 2 gives the Double pendulum harp. A room with the value 4 gives the Lorenz
    // Attractor whatever the experiment is, so callers may pass any number for it. The entry of
    // rooms at machineRoom's own value is thus not reached from here; it only keeps the others in
    // their places.
    return room == machineRoom ? &machines[(std::size_t) experiment] : &rooms[(std::size_t) room];
}
} // namespace kelmo::experimentGuide
