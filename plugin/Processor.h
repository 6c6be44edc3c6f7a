// The instrument as the host knows it: simulations that run on the audio thread, and the notes and sounds they make.
#pragma once

#include "common/Action.h"
#include "common/HostClock.h"
#include "common/Lab.h"
#include "common/Parameters.h"
#include "performance/Frame.h"
#include "performance/Running.h"
#include "performance/Take.h"
#include "persistence/ProjectTrees.h"
#include "plugin/HostCurves.h"
#include "plugin/Snapshot.h"
#include "sound/GuideSpectrum.h"
#include "sound/Piano.h"

#include <juce_audio_basics/juce_audio_basics.h>
#include <juce_audio_processors/juce_audio_processors.h>

#include <atomic>
#include <memory>
#include <span>
#include <vector>

namespace kelmo
{
struct GravityReference
{
    const char* name;
    float acceleration;                    // m/s²
};
inline constexpr GravityReference gravities[] = {
    { "Zero gravity", 0.0f }, { "Earth", 9.81f },    { "Moon", 1.62f },    { "Mars", 3.71f },    { "Mercury", 3.7f },
    { "Venus", 8.87f },       { "Jupiter", 24.79f }, { "Saturn", 10.44f }, { "Uranus", 8.87f },  { "Neptune", 11.15f },
    { "Pluto", 0.62f },       { "Ceres", 0.27f },    { "Titan", 1.35f },   { "Sun", 274.0f },
};
inline constexpr int earthGravity = 1;     // its row

// What the motion of a chosen body steers.
enum class MotionTarget : std::int32_t { off, heightToLevel, speedToAmbience, energyToDecay, heightToFilter };

// How a block goes: processBlock takes in the editor's commands and cuts the block into frames, where automation moves
// a parameter. For each frame, beginFrame turns the parameters into settings, and renderFrame makes the samples: there
// the simulations move and report their events, schedule() holds an event until its place in the song, and strike()
// makes it a note. In the end publish() hands the editor a new picture.
class Processor : public juce::AudioProcessor, private juce::AsyncUpdater, private Parameters, private Running
{
public:
    Processor();

    // What the host calls
    const juce::String getName() const override { return "Quorvane"; }
    void prepareToPlay(double newSampleRate, int longestBlock) override;
    void releaseResources() override {}
    void processBlock(juce::AudioBuffer<float>&, juce::MidiBuffer&) override;
    using juce::AudioProcessor::processBlock;
    void processBlockBypassed(juce::AudioBuffer<float>&, juce::MidiBuffer&) override;
    using juce::AudioProcessor::processBlockBypassed;
    void reset() override;
    bool isBusesLayoutSupported(const BusesLayout&) const override;
    double getTailLengthSeconds() const override { return 14.0; }
    bool acceptsMidi() const override { return true; }
    bool producesMidi() const override { return true; }
    bool isMidiEffect() const override { return false; }
    bool hasEditor() const override { return true; }
    juce::AudioProcessorEditor* createEditor() override;            // editor/Editor.cpp
    int getNumPrograms() override { return 1; }
    int getCurrentProgram() override { return 0; }
    void setCurrentProgram(int) override {}
    const juce::String getProgramName(int) override { return "Quorvane"; }
    void changeProgramName(int, const juce::String&) override {}
    void getStateInformation(juce::MemoryBlock&) override;
    void setStateInformation(const void* data, int size) override;

    // Host automation, from the VST3 client, on the audio thread (VstAutomation.cpp)
    void beginNativeAutomation(int blockLength);
    bool appendNativeAutomation(juce::AudioProcessorParameter*, int offset, float value);
    void finishNativeAutomation();

    // What the editor calls, on the message thread
    juce::AudioProcessorValueTreeState parameters;

    bool post(Action);                                              // false: the queue is full, and the action is lost
    bool postStroke(const Vec* points, int count, bool tank);       // a drawn line; all of it or nothing
    bool read(Snapshot& target, std::uint64_t* lastVersion);        // false: nothing new
    bool readWaveMonitor(WaveMonitor& target, std::uint32_t& pickupMask, std::uint64_t& lastVersion);
    bool readGuideSpectrum(guideSpectrum::Frame& target);

    // Writes tell the host, and do nothing when the parameter has the value already.
    void writeParameter(const juce::String& id, float value);       // in the parameter's own units
    void resendParameter(const juce::String& id, float value);      // tells the host in any case
    static void setNotifyingHost(juce::RangedAudioParameter&, float normalised);
    float storedValue(const juce::String& id) const;                // as the host and the editor see it now

    void requestRestart(Restart);                                   // any thread
    void loadScene(Scene);
    Scene currentScene() const { return scene; }
    void chooseGravity(int row);                                    // of gravities; -1: none of them
    int chosenGravity() const { return gravityReference; }
    void fixGravityDirection();
    void setWavePickup(int index, Vec position, bool on);           // 2 and 3, the optional ones
    bool requestWavePoseRecall(int slot);                           // false: not into the tank that is open
    void renamePose(int slot, const juce::String& name);
    juce::String poseName(int slot) const;
    void loadSoundDemo(int demo);
    void loadSoundChord(int chord, int root);
    void placeSoundObstacle(std::size_t obstacle, float position);  // share of the tube's length; 0 takes it out
    soundWaves::Settings liveSoundSettings() const;
    float shownTimeScale() const noexcept { return shownTimeScale(&Processor::latestValue); }
    Lab shownLab() const noexcept
    {
        return chosenLab([this](CachedParameter parameter) { return latestValue(parameter); });
    }
    WorkshopMode shownRoom() const;                                 // of the Experiments page
    RoomPart shownPart() const;                                     // all of it, or the chosen one of its experiments
    void openRoom(WorkshopMode);
    void resetExperiment();                                         // what the shown page has, to its starting point
    void reportFinishedWork(bool windowCloses = false);             // to the host, once it is in the state
    void commandTake(TakeCommand);                                  // done with the next block
    TakeStatus takeStatus() const noexcept;
    juce::String saveTake();                                        // as text. Costs nothing the second time

private:
    // Each group names the files that hold its functions. Its data belong to the audio thread, and to prepareToPlay,
    // during which no block runs. Where another thread takes part, the member says how.

    friend struct Inspector;                                        // tests look inside

    static juce::AudioProcessorValueTreeState::ParameterLayout createParameters();   // Parameters.cpp

    // ---- The parameters as the audio thread reads them. They change between frames only. (ParameterCache.cpp)
    void param(const juce::String& id);                             // constructor only; throws for an unknown ID
    void registerParameters();
    void readLiveParameters(bool keepCurves = false) noexcept;
    bool keepsCurve(std::size_t place, float step) const noexcept;

    // Settings that the audio thread and the editor both work out, each from its own view of the parameters.
    using Reader = float (Processor::*)(CachedParameter) const noexcept;
    float frameValue(CachedParameter parameter) const noexcept { return value(parameter); }
    float latestValue(CachedParameter parameter) const noexcept     // any thread
    {
        return rawValues[parameter.index]->load(std::memory_order_relaxed);
    }
    float shownTimeScale(Reader) const noexcept;                    // these three: SoundSettings.cpp
    float timeScale(Reader) const noexcept;                         // with the slow motion that the player holds
    soundWaves::Settings soundSettingsBy(Reader) const noexcept;

    std::size_t parameterCount;
    std::vector<std::atomic<float>*> rawValues;
    std::vector<juce::String> parameterIds;
    std::vector<juce::RangedAudioParameter*> rangedParameters;
    std::vector<int> placeByHostIndex;                              // in the vectors above; -1: not cached
    std::size_t registeredCount = 0;

    // ---- Sample-accurate automation (VstAutomation.cpp)
    void prepareAutomation(std::span<const AutomationPoint>, std::span<const float> base) noexcept;
    int applyAutomation(int position, int limit) noexcept;          // returns where a parameter changes next

    HostCurves hostCurves;                                          // for the next live block
    AutomationCursor automation;                                    // of the block that plays, live or recorded

    // ---- prepareToPlay in its parts (Processor.cpp)
    void prepareLevels();
    void prepareEvents();
    void prepareTake();

    static constexpr std::size_t midiBytes = 32768;                 // for the notes of one block
    static constexpr float pickupMixGain = 3.3f;                    // at the top of the "pickupMix" control

    // ---- The block loop (BlockLoop.cpp)
    HostClock readHostClock() const;
    void renderLive(juce::AudioBuffer<float>&, const juce::MidiBuffer&, int start, Frame block);
    Frame cutFrame(const Frame& block, int start, bool first) noexcept;    // up to where a parameter changes
    bool exportBegins() const;                                      // with the block that the host hands over
    void beginAfterSilence() noexcept;
    void handOverNotes(juce::MidiBuffer&);
    void followLatency();
    void refreshLatency();
    void reportLatency();
    void callMessageThread();                                       // any thread; it answers with handleAsyncUpdate
    void handleAsyncUpdate() override;
    int latencyFor(int quantize) const noexcept { return quantize >= 3 ? lookAheadSamples : 0; }

    std::atomic<double> sampleRate { 48000.0 };                     // the editor reads it too
    std::atomic<Scene> scene { Scene::freeFall };
    std::atomic<Restart> restartRequested { Restart::byPlayer };
    std::atomic<bool> interrupted { false };                        // the host has stopped since the last block
    bool exporting = false;                                         // the latest block was not played in real time
    bool songRuns = false;                                          // in the latest block
    std::atomic<int> reportedLatency { 0 };                         // samples
    std::array<juce::MidiBuffer, 2> midiOut;                        // handed to the host in turn
    int midiOutIndex = 0;
    juce::MidiBuffer& midiOutput() noexcept { return midiOut[(std::size_t) midiOutIndex]; }

    // ---- Takes (TakeControl.cpp)
    bool isRecording() const noexcept { return takeState == TakeState::recording; }
    bool isReplaying() const noexcept { return takeState == TakeState::replaying; }
    void followTakeCommand();
    void forgetCommands();                                          // of the window. Message thread, while no block runs
    void endTake(TakeState outcome = TakeState::ready);             // a recording or a replay, if there is one
    void interruptTake(TakeState outcome = TakeState::ready);       // the same, where the player did not ask for it
    void record(Frame& block, const juce::MidiBuffer&);
    void beginTake(Frame& block);
    void alignSurfaceTone() noexcept;
    void alignSoundPage() noexcept;
    void startReplay();
    void returnToLive();
    void putBack(const Running&);
    int replay(juce::AudioBuffer<float>&, const juce::MidiBuffer& liveMidi);
    int replayFrame(juce::AudioBuffer<float>&, int position);
    void openRecordedBlock();
    void collectRecordedKeys(int position, int count);
    void loadTake(const juce::String&);                             // TakeStorage.cpp, which also has saveTake
    std::span<juce::RangedAudioParameter* const> takeParameters() const noexcept
    {
        return std::span(rangedParameters).first(cached::count);
    }

    std::atomic<TakeCommand> takeCommand { TakeCommand::none };
    std::atomic<TakeState> takeState { TakeState::none };           // these three: the editor reads them
    std::atomic<double> takeSeconds { 0.0 };
    std::atomic<bool> takeFitsSampleRate { true };
    std::atomic<bool> recordingInterrupted { false };               // and the host has not heard of it
    std::unique_ptr<Take> take;
    std::unique_ptr<Take> otherTake;                                // to record into while the latest is being saved
    Take* takeBeingSaved = nullptr;                                 // set under the callback lock
    std::atomic<std::uint32_t> takeNumber { 0 };                    // counts the takes
    juce::CriticalSection takeTextLock;                             // to save, and for the next two; no block takes it
    juce::String takeText;                                          // of the take with the next number
    std::uint32_t takeTextNumber = 0;
    std::unique_ptr<Running> liveState;                             // these two: put aside while a take replays
    std::vector<float> liveValues = values;
    Playhead playhead;
    juce::MidiBuffer recordedMidi;                                  // for the frame that replays

    // ---- Frame set-up: the frame's parameters become the settings of simulations and sound (FrameSetup.cpp)
    void beginFrame(const Frame&, int offset, bool first);
    void configureWorldSettings() noexcept;
    Controls chosenControls() const noexcept;
    float masterLevel() const noexcept;
    void configureTimeScale() noexcept;
    void selectPage() noexcept;
    soundWaves::Settings frameSoundSettings() const noexcept;
    bool configureSoundWaves() noexcept;                            // true when the tube was switched on or off
    void configureGuideEffect(bool restartSpectrum) noexcept;
    void configureWaveTank() noexcept;
    void configureEventTiming(const Frame&);
    void configureWorld(const Frame&);
    void takeInputs(int offset);
    void releaseHeldOutput(int offset);
    void configureMotion() noexcept;
    float motionOf(const Body&) const noexcept;                     // 0 to 1
    void forgetPendingSounds() noexcept { pendingEventCount = arpeggioCount = 0; }

    // The frame's settings, as renderFrame reads them.
    double frameStepsPerSample = 0.0;                               // of the world
    float frameStrength = 0.0f;                                     // what the world's strength and bounce ease to
    float frameBounce = 1.0f;
    float frameAngle = 0.0f;                                        // radians
    float frameSpace = 0.0f;
    int frameGravitySync = 0;
    MotionTarget frameMotionTarget = MotionTarget::off;
    bool frameAutoSlow = false;
    bool frameRun = true;
    bool frameMidiOut = false;
    float frameTimeScale = 1.0f;
    HostClock frameClock;
    int frameOffset = 0;                                            // first sample within the block
    Scene frameScene = Scene::freeFall;

    float gridStep = 0.0f;                                          // quarter notes; 0: events sound at once

    // ---- Commands of the editor (Actions.cpp)
    struct Handlers;                                                // what each kind of action does
    void readActions() noexcept;
    void apply(const Action&, int offset);

    std::array<Action, actionCapacity> actionSlots;                 // these two: the editor writes, a block reads
    juce::AbstractFifo actionFifo { actionCapacity };
    std::array<Action, actionCapacity> blockActions;
    int blockActionCount = 0;

    // ---- What the editor sees (Publishing.cpp)
    void publish();
    void publishWorld() noexcept;
    void publishForces() noexcept;
    static void fillWaveSnapshot(Snapshot&, const WaveLab&, const WaveSpheres&, TankShape, WaveExperiment,
                                 float slitWidth) noexcept;
    bool poseIsRecallable(std::size_t slot) const noexcept;
    void renewStagingSnapshot() noexcept;                           // as if new, but for its count of resets

    bool changed = true;                                            // a snapshot is due
    Snapshot staging;
    juce::SpinLock snapshotLock;                                    // for the next three; a block only tries it
    Snapshot published;
    WaveMonitor publishedWaveMonitor;
    std::uint64_t publishCounter = 0;
    bool fieldOverlay = false;                                      // the window shows forces and paths
    int predictionCursor = 0;
    std::array<int, maxBodies> predictedBodyIds {};

    // ---- What the project keeps (StateChunk.cpp, ProjectHandover.cpp)
    // The host hears of parameters only, and would close the song without a question. Message thread, and with no lock
    // held: the host may wait for a block to end.
    void reportUnsavedWork();
    bool isSettled() const noexcept;                                // all that the window has asked for is in the state
    bool hasUnsavedWork = false;                                    // that the host has not heard of. Message thread
    void keepPoseName(int slot, const juce::String& name);
    void restoreProject();                                          // these three: audio thread
    void updateProject();
    bool takeIncomingProject();

    std::atomic<int> gravityReference { earthGravity };             // row of gravities, -1 for none; for the editor
    juce::CriticalSection poseLock;                                 // for the names only; no block takes it
    std::array<juce::String, 3> poseNames;
    juce::SpinLock projectLock;                                     // for the next three; a block only tries it
    std::unique_ptr<ProjectState> project;                          // as the last block left it
    std::unique_ptr<ProjectState> incomingProject;                  // from a chunk, until its scene runs
    bool incomingProjectReady = false;
    bool projectDirty = true;

    // ---- Particle Lab (Scenes.cpp, SceneRestart.cpp)
    void restartScene();
    void reopenScene();
    void layOut(std::span<const Barrier>, bool atRest) noexcept;
    void resetHistory() noexcept;
    void rememberWorld() noexcept;
    void rewindWorld() noexcept;

    double worldStepsPerSample = 0.0075;                            // at a time scale of 1

    void saveWorldPose(std::size_t slot) noexcept;
    void recallWorldPose(std::size_t slot) noexcept;

    // ---- Wave Tank (WaveControl.cpp, WavePoses.cpp, WavePickups.cpp)
    void exciteWave(Vec point, float strength, int offset, int note);
    void reportDrop(Vec point, float strength, int note, int step, int offset);
    void stepWaveSpheres(int offset);
    void splash(WaveSphere&, int offset);
    void clearWaveTank();
    void clearWaveFlares() noexcept;
    void clearPickupMix() noexcept;
    void cutPickups() noexcept;                                     // the water is still at once
    void configureWavePickups() noexcept;
    static constexpr TankShape shapeFor(WaveExperiment experiment, TankShape chosen) noexcept
    {
        return experiment == WaveExperiment::chladniPlate ? TankShape::square : chosen;    // a plate is always square
    }
    PickupSound renderWavePickups(float slow, float band, float movement) noexcept;
    Stereo surfaceLoudness() const noexcept;
    void recallWavePose(std::size_t slot);
    std::unique_ptr<WavePoses> copyOfWavePoses() const;             // this and the rest: message thread
    void loadWavePoses(const juce::ValueTree&);
    void showWavePose(const WavePose&, const WavePoses& all);

    WaveMonitor liveWaveMonitor;
    struct { float timeScale, slow, band, movement; } pickupGlides {};   // per step of the audio grid

    // ---- Sound Waves page (SoundWavesPage.cpp, SoundDemos.cpp)
    void writeSoundLayer(std::size_t layer, std::initializer_list<float> newValues);
    void pressSoundKey(int note, float velocity) noexcept;
    void releaseSoundKeys() noexcept;                               // those that no channel holds any more
    void updateSoundPitch() noexcept;
    float renderSound(bool playing, float listen, const soundWaves::TubePaths&) noexcept;
    void resetGuideScope(bool singleSweep) noexcept;
    void resetGuideSpectrum() noexcept;

    guideSpectrum::Capture guideSpectrumCapture;

    // ---- Experiments page (WorkshopControl.cpp)
    WorkshopMode frameRoom() const noexcept;
    void configureWorkshop(const Frame&);
    void followSettings();                                          // all at once, before a key or a gesture
    void advanceWorkshop(int offset);
    bool listens() const noexcept;                                  // to the tone that follows the open room
    Stereo playLiveTone() noexcept;

    Tick roomTick {};                                               // the frame's, and in its loop this sample's
    bool workshopEntered = false;                                   // with this frame
    float toneGlide = 0.0f;                                         // share of the way that one sample takes

    // ---- Events wait for the song (Schedule.cpp)
    void schedule(const Impact&, bool midiOn, int offset);
    void renderQueue(bool midiOn, int offset);
    void renderArpeggios(bool midiOn, int offset);
    std::int64_t samplesUntilDue(int offset) const noexcept;
    static void showEvent(Snapshot::EventRing&, std::uint64_t& count, const Impact&, float strength, int note,
                          int barrier) noexcept;

    // ---- and become notes (Strike.cpp)
    struct Strike;
    void strike(const Impact&, bool midiOn, int offset);
    void playChord(const Strike&, int low, int high);               // semitones of the two other voices
    void queueArpeggio(const Strike&) noexcept;
    void startVoice(const Impact&, int note, float velocity);
    float voiceGain(Contact) const noexcept;
    float voiceDecay(Contact) const noexcept;
    int instrumentFor(const Impact&) const noexcept;
    int pitchFor(const Impact&) const noexcept;
    int unsnappedNote(const Impact&) const noexcept;
    int drumNoteOf(const Impact&) const noexcept;
    int snappedNote(const Impact&, bool followsKeys) const noexcept;
    std::uint32_t pitchClasses(bool followChord) const noexcept;
    int constrainNote(int note, bool followChord) const noexcept;
    bool spacesCues() const noexcept { return lab == Lab::workshop && isOn("workshopCueDensity"); }
    bool passesCueLimit(Contact) noexcept;

    // ---- MIDI (MidiIo.cpp)
    void handleMidi(const std::uint8_t* message, int offset);
    void playKey(int note, float velocity, int offset);
    void triggerMidi(int note, float velocity, int channel, int offset, float seconds);
    void sendNoteOffs(int offset, bool all);
    void emitMotionCC(int offset);

    // ---- The sound of every sample (Render.cpp)
    void renderFrame(juce::AudioBuffer<float>&, const juce::MidiBuffer&, int start, int count);
    void advanceSimulations(int offset);
    void advanceWorld(int offset);
    void stepWorld(int offset);
    float gravityAngleAt(int offset) const noexcept;
    void advanceWaveTank(int offset);
    void stepWaveSurface(int offset);
    void playDueNotes(int offset);
    Stereo mixSounds(const soundWaves::TubePaths&, Stereo& reverbInput);
    Stereo playBench(const soundWaves::TubePaths&) noexcept;
    Stereo mixPickups() noexcept;
    void delayLastingSounds(Stereo& pads, Stereo& tone) noexcept;
    void addLimitedVoices(Stereo voiceSum, Stereo& sum, Stereo& reverbInput) noexcept;
    float voiceFadeOut() const noexcept { return 0.018f * (float) sampleRate; }   // samples
    Stereo shapeOutput(Stereo dry, Stereo wet) noexcept;
    Stereo limitOutput(Stereo, bool stereo) noexcept;
    void fadeOut(juce::AudioBuffer<float>&) noexcept;               // for a bypass; what comes after it fades in
    soundWaves::TubePaths tubePathsOfFrame() const noexcept;
    void configurePickupGlides() noexcept;
    void setWindTargets() noexcept;                                 // these two: WindPads.cpp
    Stereo renderWindPads() noexcept;
    void silenceVoices() noexcept;                                  // and what the reverb keeps of them
    Stereo repaired(Stereo output) noexcept;
    void forgetSound() noexcept;                                    // all that sounds on by itself

    Piano piano;
    juce::Reverb reverb;
    int lookAheadSamples = 0;
    float limiterRelease = 0.0f;                                    // share of the way back to 1, per sample
    float fadeInStep = 0.0f;                                        // of a new voice, per sample
    float stealDecay = 0.0f;                                        // of what stolen voices leave, per sample

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR(Processor)
};
} // namespace kelmo
