import { FRAMES_PER_SECOND, recordingMimeTypes, videoBitrate } from '../../../common/recordingFormat';
import { log } from '../../foundation/log/log';
import { positiveNumberOr, type Size } from '../captureSizes';
import { type ComposedScreen, composeScreen } from './composeScreen';
import type { MediaRuntime } from './mediaRuntime';
import { type AudioMix, mixAudio } from './mixAudio';
import { openRecordingStreams, type RecordingStreams } from './openRecordingStreams';
import { RecordingClock } from './RecordingClock';
import type { RecordingOptions } from './RecordingOptions';
import { RecordingWriter } from './RecordingWriter';
import { deleteStoredVideo } from './unsavedRecordings';

const TAG = '[screencapture/useVideoRecorder]';
const CHUNK_MS = 1000;
/**
 * Milliseconds to wait at most for the microphone. It can take seconds to start, and the first words would otherwise be
 * missing.
 */
const LONGEST_DEAF_MS = 3000;

export interface RecordedVideo {
  blob: Blob;
  durationMs: number;
}

function markAsDetail(track: MediaStreamTrack): void {
  try {
    track.contentHint = 'detail';
  } catch {
    // `contentHint` only improves the quality, so an error here must not stop the recording.
  }
}

function createRecorder(stream: MediaStream, media: MediaRuntime, size?: Size) {
  const mimeType = recordingMimeTypes.find((type) => media.canRecord(type));
  // A cropped video track doesn't report its size, so the caller passes it.
  const { width, height, frameRate } = { ...stream.getVideoTracks()[0]?.getSettings(), ...size };
  const videoBitsPerSecond = videoBitrate(
    positiveNumberOr(width, 1920),
    positiveNumberOr(height, 1080),
    positiveNumberOr(frameRate, FRAMES_PER_SECOND),
  );
  return { recorder: media.createRecorder(stream, { ...(mimeType && { mimeType }), videoBitsPerSecond }), mimeType };
}

/** A recording, from opening the devices to the finished video. */
export class RecordingRun {
  readonly #options: RecordingOptions;
  readonly #media: MediaRuntime;
  readonly #onEnd: (video: RecordedVideo | null) => void;
  readonly #opened: MediaStream[] = [];
  #mix?: AudioMix;
  #composed: ComposedScreen | null = null;
  #recorder?: MediaRecorder;
  #time?: RecordingClock;
  #isDiscarded = false;
  #isCommanded = false;
  /**
   * False until the microphone and the video encoder are ready. If the recording ends before that, its video is empty.
   */
  #hasBegun = false;
  #isEndWanted = false;
  isPaused = false;

  /**
   * `onEnd` receives the video, or null if the user has discarded it. If the recording ended while it was starting, the
   * video is empty.
   */
  constructor(options: RecordingOptions, media: MediaRuntime, onEnd: (video: RecordedVideo | null) => void) {
    this.#options = options;
    this.#media = media;
    this.#onEnd = onEnd;
  }

  /** Resolves when the recorder is running, or has already stopped. */
  async start(): Promise<void> {
    try {
      const streams = await openRecordingStreams(this.#options, this.#media, this.#opened);
      await this.#record(await this.#join(streams), streams);
    } catch (failure) {
      log.error(TAG, 'Failed to start recording:', failure);
      this.#release();
      throw failure;
    }
  }

  async #join(streams: RecordingStreams): Promise<MediaStream> {
    const { mode, cropRect, outputSize } = this.#options;
    const [source] = streams.video.getVideoTracks();
    const isComposed = source && mode === 'screen' && (cropRect || outputSize);
    this.#composed = isComposed ? await composeScreen(source, this.#options) : null;
    const video = this.#composed?.track ?? source;
    this.#mix = mixAudio(streams, this.#media, this.#options.onMicLevel);
    if (video) markAsDetail(video);
    return this.#media.createStream([...(video ? [video] : []), ...this.#mix.tracks]);
  }

  async #record(stream: MediaStream, streams: RecordingStreams): Promise<void> {
    const { recorder, mimeType } = createRecorder(stream, this.#media, this.#composed?.size);
    const type = mimeType ?? 'video/webm';
    const keeper = new RecordingWriter(type, () => {
      this.#options.onDiskFull?.();
      this.end();
    });
    this.#recorder = recorder;
    recorder.onerror = (event) => log.error(TAG, 'recorder error', (event as ErrorEvent).error ?? event.type);
    recorder.start(CHUNK_MS);
    const time = new RecordingClock();
    this.#time = time;
    recorder.ondataavailable = ({ data }) => {
      // While the microphone or the video encoder is still starting, the stored length is 0. After a crash, a recording
      // of length 0 is deleted instead of saved.
      if (data.size > 0) keeper.add(data, this.#hasBegun ? Math.max(1, time.recordedMs()) : 0);
    };
    const ended = new Promise<void>((resolve) => {
      recorder.onstop = () => {
        this.#finish(keeper, type, time);
        resolve();
      };
    });
    this.#watch(stream, streams, time);
    if (this.#isEndWanted || this.#options.isStopWanted?.()) this.end();
    await Promise.race([ended, this.#warmUp(recorder, stream.getTracks(), streams.microphone, () => keeper.count > 0)]);
    if (recorder.state === 'inactive') return ended;
    // Unmutes the audio only when the microphone and the video encoder are ready. Otherwise, the video could start with
    // a fragment of a word.
    this.#mix?.open();
    this.#hasBegun = true;
    if (!this.isPaused) this.#goOn(recorder);
  }

  async #warmUp(
    recorder: MediaRecorder,
    tracks: MediaStreamTrack[],
    microphone: MediaStream | undefined,
    hasWritten: () => boolean,
  ): Promise<void> {
    const rest = () => this.#rest(recorder);
    const goOn = () => this.#goOn(recorder);
    const [voice] = microphone?.getAudioTracks() ?? [];
    const hearing = voice && this.#media.awaitFrame(voice, LONGEST_DEAF_MS);
    await this.#media.awaitEncoder({ recorder, tracks, hasWritten, rest, goOn });
    rest();
    await hearing;
  }

  #rest(recorder: MediaRecorder): void {
    if (recorder.state === 'recording') recorder.pause();
    this.#time?.pause();
  }

  #goOn(recorder: MediaRecorder): void {
    if (recorder.state === 'paused') recorder.resume();
    this.#time?.resume();
  }

  #watch(stream: MediaStream, { video, microphone }: RecordingStreams, time: RecordingClock): void {
    for (const track of stream.getTracks()) {
      const warn = (what: string) => () =>
        log.warn(TAG, what, { kind: track.kind, label: track.label, elapsedMs: time.elapsedMs() });
      track.addEventListener('ended', warn('track ended mid-recording'));
      track.addEventListener('mute', warn('track muted mid-recording'));
    }
    const { onSourceLost } = this.#options;
    microphone?.getAudioTracks()[0]?.addEventListener('ended', () => onSourceLost?.('microphone'));
    video.getVideoTracks()[0]?.addEventListener('ended', () => {
      // If the screen or the camera is lost, the recording ends. Otherwise, it would continue with a still image.
      onSourceLost?.('video');
      this.end();
    });
  }

  #finish(keeper: RecordingWriter, type: string, time: RecordingClock): void {
    this.#release();
    const durationMs = time.recordedMs();
    const video = keeper.toVideo(type, durationMs);
    const blob = this.#hasBegun ? video : new Blob([], { type });
    const { width, height } = this.#composed?.size ?? {};
    log.info(TAG, 'recording stopped', {
      elapsedMs: time.elapsedMs(),
      recordedMs: durationMs,
      chunks: keeper.count,
      bytes: blob.size,
      mimeType: type,
      composed: this.#composed !== null,
      canvas: this.#composed ? `${width}x${height}` : 'none',
    });
    this.#options.onEnd?.(this.#isCommanded);
    if (this.#isDiscarded || !this.#hasBegun) void deleteStoredVideo(video);
    this.#onEnd(this.#isDiscarded ? null : { blob, durationMs });
  }

  #release(): void {
    this.#mix?.close();
    for (const track of [...(this.#mix?.tracks ?? []), this.#composed?.track]) track?.stop();
    for (const stream of this.#opened) for (const track of stream.getTracks()) track.stop();
  }

  pause(): void {
    this.#setPaused(true);
  }

  resume(): void {
    this.#setPaused(false);
  }

  #setPaused(isPaused: boolean): void {
    const recorder = this.#recorder;
    if (!recorder || recorder.state === 'inactive' || this.isPaused === isPaused) return;
    try {
      if (this.#hasBegun) isPaused ? this.#rest(recorder) : this.#goOn(recorder);
      this.isPaused = isPaused;
    } catch (failure) {
      log.warn(TAG, `Failed to ${isPaused ? 'pause' : 'resume'} recorder:`, failure);
    }
  }

  stop(discard = false): void {
    this.#isDiscarded ||= discard;
    this.#isCommanded = true;
    this.end();
  }

  /**
   * Ends the recording without a command from the user, for example when the disk is full. When the user stops the
   * recording, call `stop` instead.
   */
  end(): void {
    // If the recorder is still being created, it is stopped right after its creation, because the user no longer
    // expects to be recorded.
    this.#isEndWanted = true;
    if (!this.#recorder || this.#recorder.state === 'inactive') return;
    // The recorder needs some time to finish the video. This time isn't part of the recording, so it isn't counted.
    this.#time?.pause();
    this.#recorder.stop();
  }
}
