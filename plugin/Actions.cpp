// What the player's mouse and buttons ask of the simulations: queued by the editor, carried out on the audio thread.
#include "performance/TankPose.h"
#include "plugin/Processor.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace kelmo
{
namespace
{
// Brings what the player does from the editor to the audio thread through a queue, and turns it
// into changes of the simulations. post() and postStroke() fill slots and refuse what does not
// fit; readActions() empties the queue into the list for the block; apply() finds the handler by
// the action's kind. Handlers look at the page and the settings when they run, not when the action
// was queued. For that reason the sender only learns whether there was room, not whether anything
// happened.
constexpr int roomForRelease = 16;    // places that a drag leaves free for what must not be lost

// Barriers and poses are stored with the project.
bool changesProject(ActionKind kind)
{
    using enum ActionKind;
    // Strokes are not in this list, as postStroke() marks the project itself.
    constexpr ActionKind kinds[] = { restartScene, addTankBarrier, clearTankBarriers, addBarrier, clearBarriers,
                                     savePose, recallPose, stopRewind, addBarrierOfKind };
    return std::ranges::find(kinds, kind) != std::end(kinds);
}
} // namespace

bool Processor::post(Action action)
{
    // With ten free slots a step of a drag is refused, while its release still finds a place. A
    // false result means that nothing was queued.
    if (actionFifo.getFreeSpace() < (action.isStep ? roomForRelease : 1))
        return false;
    actionFifo.write(1).forEach([&](int slot) { actionSlots[(std::size_t) slot] = action; });
    // Actions during a replay do not count as unsaved work.
    if (changesProject(action.kind) && !isReplaying())
        hasUnsavedWork = true;
    return true;
}

bool Processor::postStroke(const Vec* points, int count, bool tank)
{
    const int segments = count - 1;
    // All or nothing: a stroke of five points needs four free slots, and without them no part of
    // it is queued. One point makes no segment, and more than maxBarriers segments could not all
    // be kept.
    if (points == nullptr || count < 2 || count > maxBarriers + 1 || actionFifo.getFreeSpace() < segments)
        return false;

    const auto kind = tank ? ActionKind::drawTankBarrier : ActionKind::drawBarrier;
    // Counts on its own, because the slots may wrap around the end of the queue and so are no
    // index into the points.
    int segment = 0;
    actionFifo.write(segments).forEach([&](int slot)
    {
        // 1 on the last segment, 0 before. The handlers of drawn barriers finish their work only
        // on the 1, once for the whole stroke.
        const std::int32_t last = segment == segments - 1;
        actionSlots[(std::size_t) slot] = { kind, points[segment], last, points[segment + 1] };
        ++segment;
    });
    if (!isReplaying())
        hasUnsavedWork = true;
    return true;
}

void Processor::readActions() noexcept
{
    blockActionCount = 0;
    actionFifo.read(actionFifo.getNumReady()).forEach([this](int slot)
    {
        // Copied, because the slots are free for new actions as soon as this read ends.
        const Action& action = blockActions[(std::size_t) blockActionCount++] = actionSlots[(std::size_t) slot];
        if (action.kind == ActionKind::showForces)
            fieldOverlay = action.argument != 0;
    });
}

// One function for each kind. An action that does not fit the page or the moment does nothing.
struct Processor::Handlers
{
    using Handler = void (*)(Processor&, const Action&, int offset);
    static const Handler table[];

    // ---- Particle Lab
    static void dropBall(Processor& p, const Action&, int) { p.world.drop(); }
    static void addBody(Processor& p, const Action& a, int) { p.world.addSphere(a.p, {}, -1, 0.31f); }
    // The argument carries the body's number, which is unsigned, so the cast gives back its full
    // range.
    static void grabBody(Processor& p, const Action& a, int) { p.world.grab((std::uint32_t) a.argument, a.p); }
    static void moveBody(Processor& p, const Action& a, int) { p.world.move(a.p); }
    static void throwBody(Processor& p, const Action& a, int) { p.world.release(a.p); }
    static void eraseBody(Processor& p, const Action& a, int) { p.world.eraseSphere((std::uint32_t) a.argument); }
    static void restartScene(Processor& p, const Action&, int) { p.restartScene(); }
    static void showForces(Processor&, const Action&, int) {}    // readActions() did it: a take must not bring it back

    static void addBarrier(Processor& p, const Action& a, int) { placeChosenBarrier(p, a, true); }
    // Kind from the action and a fixed tension of 1, whereas addBarrier takes both from the
    // current settings.
    static void addBarrierOfKind(Processor& p, const Action& a, int) { placeBarrier(p, a, a.argument, 1.0f, true); }
    static void drawBarrier(Processor& p, const Action& a, int) { placeChosenBarrier(p, a, a.argument != 0); }
    static void placeChosenBarrier(Processor& p, const Action& a, bool remember)
    {
        placeBarrier(p, a, p.whole("barrierType"), p.value("tension"), remember);
    }
    // The world is remembered after the barrier is in it. Segments of a stroke pass false until
    // the last, so that the stroke is remembered once and as a whole.
    static void placeBarrier(Processor& p, const Action& a, std::int32_t kind, float tension, bool remember)
    {
        p.projectDirty = true;
        p.world.addBarrier({ .a = a.p, .b = a.q, .kind = kind, .tension = tension });
        if (remember)
            p.rememberWorld();
    }
    static void clearBarriers(Processor& p, const Action&, int)
    {
        p.projectDirty = true;
        // Setting the count is enough: the old entries remain in the array but no longer belong to
        // the world.
        p.world.barrierCount = 0;
        p.rememberWorld();
    }

    static void startRewind(Processor& p, const Action&, int)
    {
        p.rewinding = true;
        // Sounds that are waiting and notes that are held belong to the time that is now being
        // undone, so neither may go on.
        p.forgetPendingSounds();
        p.releaseOutputNotes = true;
    }
    static void stopRewind(Processor& p, const Action&, int) { p.rewinding = false; }

    static void editBody(Processor& p, const Action& a, int)
    {
        // The setting counts bodies from 1, so 1 is index 0, and 0 becomes -1.
        const int body = p.whole("motionBody") - 1;
        // Argument 1 changes the note alone, and the world is remembered only if setBodyNote()
        // reports success. Other arguments send the whole set of edited properties.
        if (a.argument != 1)
        {
            p.world.editBody(body, editedBody(p));
            p.rememberWorld();
        }
        else if (p.world.setBodyNote(body, p.whole("bodyEditNote")))
        {
            p.projectDirty = true;
            p.rememberWorld();
        }
    }
    static BodyEdit editedBody(const Processor& p)
    {
        BodyEdit edit;
        // Choices count from 0 and materials from -1, so the first choice gives -1.
        edit.material = p.whole("bodyEditMaterial") - 1;
        edit.role = p.whole("bodyEditRole");
        // The arpeggio is no choice of its own here: it is the treble role with glassArpeggio
        // switched on.
        if (edit.role == trebleRole && p.isOn("glassArpeggio"))
            edit.role = arpeggioRole;
        edit.layer = p.whole("bodyEditLayer");
        edit.radius = p.value("bodyEditRadius");
        edit.charge = p.value("bodyEditCharge");
        edit.setCharge = edit.charge < 4.95f;    // the top of the control means: as it is
        edit.mass = p.value("bodyEditMass");
        const float restitution = p.value("bodyEditRestitution");    // the lowest two steps: as it is, as the material
        // A control at -0.02 gives -2, at -0.01 gives -1, and from -0.005 upwards the value itself
        // is used.
        edit.restitution = restitution < -0.015f ? -2.0f : restitution < -0.005f ? -1.0f : restitution;
        return edit;
    }

    // ---- Poses, of the page that is shown
    static std::size_t chosenPose(const Processor& p) { return (std::size_t) (std::uint32_t) p.whole("poseSlot"); }

    static void savePose(Processor& p, const Action&, int)
    {
        const std::size_t slot = chosenPose(p);
        // chosenPose() converts through unsigned, so a negative choice becomes a huge number and
        // this one comparison refuses it as well.
        if (slot > 2)
            return;
        if (p.lab == Lab::waves)
            keepTank(p, p, p.wavePoses[slot]);
        else
            p.saveWorldPose(slot);
    }
    static void recallPose(Processor& p, const Action& a, int)
    {
        // 0 means the chosen slot, while 1 to 3 name slots 0 to 2 directly. A negative argument
        // turns into a huge slot and is refused below.
        const std::size_t slot = a.argument == 0 ? chosenPose(p) : (std::size_t) a.argument - 1;
        if (slot > 2 || !p.poseIsRecallable(slot))
            return;
        // In the tank both forms recall a pose; for the world only argument 0 does so here.
        if (p.lab == Lab::waves)
            p.recallWavePose(slot);
        else if (a.argument == 0)
            p.recallWorldPose(slot);
    }

    // ---- Wave Tank
    static void excite(Processor& p, const Action& a, int offset) { p.exciteWave(a.p, 1.0f, offset, -1); }
    static void exciteInverted(Processor& p, const Action& a, int offset) { p.exciteWave(a.p, -1.0f, offset, -1); }
    static void excitePair(Processor& p, const Action&, int offset)
    {
        if (p.lab != Lab::waves)
            return;
        const float spread = p.value("wavePairSpread");
        const float half = spread * 0.5f;
        const bool opposite = p.isOn("wavePairPhase");
        // Opposite phases lie level and symmetric: a spread of 2 gives x = -1 and 1. Equal phases
        // are shifted by -0.005 and differ in height, so the same spread gives -1.005 and 0.995.
        Vec left = opposite ? Vec { -half, 0.0f } : Vec { -0.005f - half, -0.46f };
        Vec right = opposite ? Vec { half, 0.0f } : Vec { half - 0.005f, 0.44f };

        // A spread of 2.93 puts the points at x = -1.47 and 1.46. nearestExcitation() is then not
        // called at all, because the conditions below stop at asDesigned.
        const bool asDesigned = !opposite && std::abs(spread - 2.93f) < 0.00001f;    // both points as they stand
        if (asDesigned || p.waveLab.nearestExcitation(left))
            p.exciteWave(left, 1.0f, offset, -1);
        // Each point stands alone: if no place is found for one, the other still sounds. With
        // opposite phases the right one is inverted.
        if (asDesigned || p.waveLab.nearestExcitation(right))
            p.exciteWave(right, opposite ? -1.0f : 1.0f, offset, -1);
    }
    static void startOscillators(Processor& p, const Action&, int offset)
    {
        if (p.lab != Lab::waves || p.tankExperiment == WaveExperiment::chladniPlate)
            return;
        // Old waves go and both grids start at phase 0, so that the two sources begin together in
        // still water.
        p.clearWaveTank();
        p.audioGridPhase = p.visualGridPhase = 0.0;
        // The first source has phase 0, which makes waveOscPhase the lead or lag of the second.
        startOscillator(p, { p.value("waveOscAX"), p.value("waveOscAY") }, 0.0f, p.value("waveOscALevel"), offset);
        startOscillator(p, { p.value("waveOscBX"), p.value("waveOscBY") }, p.value("waveOscPhase"),
                        p.value("waveOscBLevel"), offset);
    }
    static void startOscillator(Processor& p, Vec place, float phase, float level, int offset)
    {
        // Only a source that the water accepted is reported.
        if (p.waveLab.exciteOscillator(place, p.value("waveOscHz"), phase, level, p.value("waveOscDuration")))
            p.reportDrop(place, level, -1, 0, offset);
    }

    // Needs a place that can be excited, a free slot and fewer active spheres than dropLimit,
    // which may be below the number of slots. A positive q.y is the height, held to 0.18 to 3, so
    // 5 becomes 3; otherwise the height comes from the dropHeight setting.
    static void dropWaveSphere(Processor& p, const Action& a, int)
    {
        if (p.lab != Lab::waves || p.tankExperiment == WaveExperiment::chladniPlate || !p.waveLab.canExcite(a.p))
            return;
        const auto isActive = [](const WaveSphere& sphere) { return sphere.active; };
        const auto free = std::find_if_not(p.waveSpheres.begin(), p.waveSpheres.end(), isActive);
        if (free == p.waveSpheres.end()
            || std::count_if(p.waveSpheres.begin(), p.waveSpheres.end(), isActive) >= p.whole("dropLimit"))
            return;
        *free = { a.p, a.q.y > 0.0f ? std::clamp(a.q.y, 0.18f, 3.0f) : p.value("dropHeight"), 0.0f, true };
    }
    static void takeWaveSphere(Processor& p, const Action& a, int)
    {
        if (p.lab != Lab::waves || a.argument < 0 || a.argument >= (std::int32_t) p.waveSpheres.size())
            return;
        WaveSphere& sphere = p.waveSpheres[(std::size_t) a.argument];
        const Vec away = sphere.position - a.p;
        // The sphere must lie within 0.01 of the given point, as the limit is squared. If the slot
        // meanwhile holds a sphere elsewhere, that one stays.
        if (dot(away, away) < 0.0001f)
            sphere = {};
    }
    static void scatterGrains(Processor& p, const Action&, int)
    {
        if (p.lab == Lab::waves && p.tankExperiment == WaveExperiment::chladniPlate)
            p.waveSurface.scatter();
    }

    static void clearTank(Processor& p, const Action&, int) { p.clearWaveTank(); }
    static void addTankBarrier(Processor& p, const Action& a, int) { placeTankBarrier(p, a, true); }
    // Segments are added without being committed, and the last one commits them together, so the
    // water is stilled once for each stroke and not for each segment.
    static void drawTankBarrier(Processor& p, const Action& a, int)
    {
        placeTankBarrier(p, a, false);
        if (a.argument == 0)
            return;
        p.waveLab.commitBarriers();
        startStillWater(p);
    }
    static void placeTankBarrier(Processor& p, const Action& a, bool commit)
    {
        p.projectDirty = true;
        p.waveLab.addBarrier(a.p, a.q, commit);
        // Without a commit the water is left alone; drawTankBarrier() stills it after the last
        // segment.
        if (commit)
            startStillWater(p);
    }
    static void clearTankBarriers(Processor& p, const Action&, int)
    {
        p.projectDirty = true;
        p.waveLab.clearBarriers();
        startStillWater(p);
    }
    static void startStillWater(Processor& p)    // other walls, and no wave between them
    {
        p.clearWaveFlares();
        p.cutPickups();
    }

    // ---- Sound Waves
    static void clearSoundKeys(Processor& p, const Action&, int)
    {
        // The layers restart before the pitch is worked out anew.
        p.soundBench.restartLayers();
        p.updateSoundPitch();
    }
    static void startPulse(Processor& p, const Action&, int)
    {
        // Needs the sound page, the guide and a running simulation; lacking one of them, the
        // action is dropped.
        if (p.lab != Lab::sound || !p.isOn("soundGuide") || !p.isOn("run"))
            return;
        p.soundBench.startPulse(p.soundSettings);
        if (!p.isOn("soundListen"))
            p.resetGuideScope(true);
    }

    // ---- Experiments
    static void workshopGesture(Processor& p, const Action& a, int offset)
    {
        if (p.lab != Lab::workshop && a.argument != releaseGesture)    // a drag ends on any page
            return;
        if (a.argument == resetGesture)
        {
            // After a reset no strike has to wait for an earlier one, so the times go back to 0.
            p.nextStrikeAt.fill(0);
            p.lastingBridge.raise();
        }
        else if (p.lab == Lab::workshop)
            p.followSettings();
        scheduleAll(p, p.workshop.gesture(gestureOf(p, a)), offset);
    }
    static void launch(Processor& p, const Action& a, int offset)
    {
        if (p.lab != Lab::workshop)
            return;
        p.followSettings();
        // One handler serves every kind of launch, so the kind is passed on to tell the experiment
        // what is thrown.
        scheduleAll(p, p.workshop.throwInto(a.kind, gestureOf(p, a)), offset);
    }
    static Gesture gestureOf(const Processor& p, const Action& a)
    {
        // Filled by position, so the order must match the fields of Gesture. The run and root
        // settings are those of this moment.
        return { a.argument, a.p, a.q, p.isOn("run"), p.whole("root") };
    }
    static void scheduleAll(Processor& p, const Impacts& impacts, int offset)
    {
        for (const Impact& impact : impacts)
            p.schedule(impact, p.isOn("midi"), offset);
    }
};

// Indexed by ActionKind, so the entries must stand in the order of that enumeration. The assertion
// in apply() compares only the lengths: two entries in swapped places would compile and run each
// other's work. The launches repeat one handler because each kind needs its own place.
const Processor::Handlers::Handler Processor::Handlers::table[] = {
    dropBall, addBody, grabBody, moveBody, throwBody, restartScene,
    excite, exciteInverted, excitePair, clearTank, addTankBarrier, clearTankBarriers,
    addBarrier, clearBarriers, savePose, recallPose, startRewind, stopRewind, editBody, addBarrierOfKind,
    dropWaveSphere, drawBarrier, drawTankBarrier, showForces, workshopGesture, scatterGrains, eraseBody,
    takeWaveSphere, clearSoundKeys, startPulse, startOscillators,
    launch, launch, launch, launch,
};

void Processor::apply(const Action& action, int offset)
{
    static_assert(std::size(Handlers::table) == (std::size_t) ActionKind::count);
    // As unsigned numbers, negative kinds lie above count too, so one comparison keeps the index
    // inside the table.
    if ((std::uint32_t) action.kind < (std::uint32_t) ActionKind::count)
        Handlers::table[(std::size_t) action.kind](*this, action, offset);
    // Set for every action, also for one whose handler did nothing.
    changed = true;
}
} // namespace kelmo
