import { awaitEncoder, type StartingRecorder } from './awaitEncoder';
import { nextFrame } from './framesOf';

/** The page's own media functions, in one place so that a test can give others. */
export interface MediaRuntime {
  openStream(constraints: MediaStreamConstraints): Promise<MediaStream>;
  listDevices(): Promise<MediaDeviceInfo[]>;
  onDeviceChange(handler: () => void): () => void;
  createAudioContext(): AudioContext;
  createStream(tracks: MediaStreamTrack[]): MediaStream;
  createRecorder(stream: MediaStream, options: MediaRecorderOptions): MediaRecorder;
  canRecord(mimeType: string): boolean;
  /** Resolves when a track gives something, or after that time. */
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
  // It plays nothing: a loudspeaker that was at rest would hold up what is recorded.
  createAudioContext: () => new AudioContext({ sinkId: { type: 'none' } } as AudioContextOptions),
  createStream: (tracks) => new MediaStream(tracks),
  createRecorder: (stream, options) => new MediaRecorder(stream, options),
  canRecord: (mimeType) => MediaRecorder.isTypeSupported(mimeType),
  awaitFrame: (track, longestMs) => nextFrame(track, longestMs).catch(() => {}),
  awaitEncoder,
};
