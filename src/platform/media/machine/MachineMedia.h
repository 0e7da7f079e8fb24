// What the module "kestmedia" offers: the machine's speaker, microphone and cameras, and playing of movies.
// Its libraries would slow the client's start. Every answer comes on the main thread.
#pragma once

#include <functional>
#include <memory>
#include <string>

class Microphone;
class QImage;
class QUrl;
enum class CameraPosition;

using PictureReceiver = std::function<void(const QImage&)>;

/// One sound or movie. Times are seconds.
class Playback {
  public:
    struct Options {
        bool audible = true;
        /// A busy client is spared frames, and still answers touches.
        PictureReceiver onFrame = {};
        /// Must not drop the playback, which is in the middle of telling.
        std::function<void(bool failed)> onEnd = {};
    };

    virtual ~Playback() = default;
    virtual void play() = 0;
    virtual void pause() = 0;
    virtual void stop() = 0;
    virtual bool isPlaying() const = 0;
    virtual double duration() const = 0;
    virtual double position() const = 0;
    virtual void setPosition(double seconds) = 0;
    virtual void setVolume(double volume) = 0;
    virtual void setLoops(bool loops) = 0;
};

/// The machine's side of a `Camera`, whose methods these are.
class CameraDevice {
  public:
    virtual ~CameraDevice() = default;
    virtual void start() = 0;
    virtual void stop() = 0;
    virtual bool switchTorch(bool on) = 0;
    /// A null picture when it failed.
    virtual void takePicture(PictureReceiver done) = 0;
    virtual bool startRecording(const std::string& path, int quality) = 0;
    virtual void stopRecording(std::function<void(bool written)> done) = 0;
};

class MachineMedia {
  public:
    virtual bool hasSpeaker() = 0;
    virtual std::unique_ptr<Playback> openPlayback(const QUrl& source, Playback::Options options) = 0;
    /// Plays a sound to its end, with nobody to hold it.
    virtual void playOnce(const QUrl& source) = 0;
    /// None when there is none, or it can't be used.
    virtual std::unique_ptr<Microphone> openMicrophone(int sampleRate, int channels) = 0;

    virtual bool hasCamera(CameraPosition position) = 0;
    /// None when there is no such camera.
    virtual std::unique_ptr<CameraDevice> openCamera(CameraPosition position, PictureReceiver onFrame) = 0;
    /// The light beside the camera, for its own sake. Answers whether it burns now.
    virtual bool switchTorch(bool on) = 0;

    /// Loads the module; null when it isn't installed.
    static MachineMedia* shared();

  protected:
    ~MachineMedia() = default;
};

extern "C" MachineMedia* kestMachineMedia();
