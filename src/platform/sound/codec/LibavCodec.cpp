// The sound module, on the libraries that the toolkit's player decodes with.
extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
}

#include <vector>

#include "platform/sound/codec/LibavMemory.h"
#include "platform/sound/codec/SoundCodec.h"

namespace {

class AacEncoder : public SoundEncoder {
  public:
    ~AacEncoder() override {
        av_packet_free(&packet_);
        av_frame_free(&frame_);
        avcodec_free_context(&codec_);
        if (file_) avio_closep(&file_->pb);
        avformat_free_context(file_);
    }

    bool open(const std::string& path, int sampleRate, int channels) {
        const AVCodec* aac = avcodec_find_encoder(AV_CODEC_ID_AAC);
        if (!aac || avformat_alloc_output_context2(&file_, nullptr, "mp4", nullptr) < 0) return false;
        codec_ = avcodec_alloc_context3(aac);
        codec_->sample_fmt = AV_SAMPLE_FMT_FLTP;
        codec_->sample_rate = sampleRate;
        codec_->time_base = {1, sampleRate};
        codec_->bit_rate = BitsPerSample * sampleRate * channels;
        codec_->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        av_channel_layout_default(&codec_->ch_layout, channels);
        av_opt_set(codec_->priv_data, "aac_coder", "fast", 0);  // it runs between two pictures of the screen
        stream_ = avformat_new_stream(file_, nullptr);
        if (!stream_ || avcodec_open2(codec_, aac, nullptr) < 0) return false;

        frame_->format = codec_->sample_fmt;
        frame_->nb_samples = codec_->frame_size;
        return av_channel_layout_copy(&frame_->ch_layout, &codec_->ch_layout) >= 0 &&
               av_frame_get_buffer(frame_, 0) >= 0 &&
               avcodec_parameters_from_context(stream_->codecpar, codec_) >= 0 &&
               avio_open(&file_->pb, ("file:" + path).c_str(), AVIO_FLAG_WRITE) >= 0 &&
               avformat_write_header(file_, nullptr) >= 0;
    }

    bool write(std::span<const int16_t> samples) override {
        waiting_.insert(waiting_.end(), samples.begin(), samples.end());
        const size_t whole = size_t(codec_->frame_size) * channels();
        std::span<const int16_t> rest = waiting_;
        for (; rest.size() >= whole; rest = rest.subspan(whole))
            if (!encode(rest.first(whole))) return false;
        waiting_.erase(waiting_.begin(), waiting_.end() - rest.size());
        return true;
    }

    bool finish() override {
        return (waiting_.size() < channels() || encode(waiting_)) && send(nullptr) &&
               av_write_trailer(file_) >= 0 && avio_closep(&file_->pb) >= 0;
    }

  private:
    static constexpr int BitsPerSample = 2;  // more than anybody hears in speech

    size_t channels() const { return size_t(codec_->ch_layout.nb_channels); }

    bool encode(std::span<const int16_t> samples) {
        if (av_frame_make_writable(frame_) < 0) return false;
        frame_->nb_samples = int(samples.size() / channels());
        for (size_t i = 0; i < frame_->nb_samples * channels(); ++i)
            reinterpret_cast<float*>(frame_->data[i % channels()])[i / channels()] = samples[i] / 32768.0f;
        frame_->pts = written_;
        written_ += frame_->nb_samples;
        return send(frame_);
    }

    bool send(const AVFrame* frame) {
        if (avcodec_send_frame(codec_, frame) < 0) return false;
        while (avcodec_receive_packet(codec_, packet_) == 0) {
            av_packet_rescale_ts(packet_, codec_->time_base, stream_->time_base);
            if (av_interleaved_write_frame(file_, packet_) < 0) return false;
        }
        return true;
    }

    AVFormatContext* file_ = nullptr;
    AVStream* stream_ = nullptr;
    AVCodecContext* codec_ = nullptr;
    AVFrame* frame_ = av_frame_alloc();
    AVPacket* packet_ = av_packet_alloc();
    std::vector<int16_t> waiting_;  // less than a frame
    int64_t written_ = 0;
};

class LibavCodec final : public SoundCodec {
  public:
    LibavCodec() { av_log_set_level(AV_LOG_FATAL); }

    std::unique_ptr<SoundEncoder> makeEncoder(const std::string& path, int sampleRate,
                                              int channels) override {
        auto encoder = std::make_unique<AacEncoder>();
        return encoder->open(path, sampleRate, channels) ? std::move(encoder) : nullptr;
    }

    double durationOf(const std::string& path) override {
        const LibavMemory memory(path);
        // No play lists: they would name other files, past the gate.
        AVDictionary* options = nullptr;
        av_dict_set(&options, "format_whitelist", "mov,mp3,wav,aac,amr,ogg,flac,caf,aiff,au,asf,matroska", 0);
        AVFormatContext* file = nullptr;
        const bool isSound = avformat_open_input(&file, ("file:" + path).c_str(), nullptr, &options) >= 0 &&
                             avformat_find_stream_info(file, nullptr) >= 0 && file->duration > 0 &&
                             av_find_best_stream(file, AVMEDIA_TYPE_AUDIO, -1, -1, nullptr, 0) >= 0;
        const double seconds = isSound ? double(file->duration) / AV_TIME_BASE : -1;
        avformat_close_input(&file);
        av_dict_free(&options);
        return seconds;
    }
};

}  // namespace

SoundCodec* kestSoundCodec() {
    static LibavCodec codec;
    return &codec;
}
