import { awaitEncoder, type StartingRecorder } from './awaitEncoder';
import { nextFrame } from './framesOf';

/** Media functions of the browser, which tests can replace. */
export interface MediaRuntime {
  openStream(constraints: MediaStreamConstraints): Promise<MediaStream>;
  listDevices(): Promise<MediaDeviceInfo[]>;
  onDeviceChange(handler: () => void): () => void;
  createAudioContext(): AudioContext;
  createStream(tracks: MediaStreamTrack[]): MediaStream;
  createRecorder(stream: MediaStream, options: MediaRecorderOptions): MediaRecorder;
  canRecord(mimeType: string): boolean;
  /** Resolves when the track provides a frame, or after the time limit. */
  awaitFrame(track: MediaStreamTrack, longestMs: number): Promise<void>;
  awaitEncoder(starting: StartingRecorder): Promise<void>;
}

export const mediaRuntime: MediaRuntime = {
  openStream: (constraints) => navigator.mediaDevices.getUserMedia(constraints),
  listDevices: () => navigator.mediaDevices.enumerateDevices(),
  onDeviceChange(handler) {
    navigator.mediaDevices.addEventListener('devicechange', handler);
    return () => navigator.mediaDevices.removeEventListener('devicechange', handler);
  },
  // The audio context has no output device, because an idle speaker would delay the recorded audio. The default
  // latency is a few milliseconds shorter, but parts of the audio would then be lost on a busy computer.
  createAudioContext: () =>
    new AudioContext({ latencyHint: 'playback', sinkId: { type: 'none' } } as AudioContextOptions),
  createStream: (tracks) => new MediaStream(tracks),
  createRecorder: (stream, options) => new MediaRecorder(stream, options),
  canRecord: (mimeType) => MediaRecorder.isTypeSupported(mimeType),
  awaitFrame: (track, longestMs) => nextFrame(track, longestMs).catch(() => {}),
  awaitEncoder,
};
