/*
 * Stands in for the browser's media functions, so that recording code can run in tests without
 * devices. `fakeMedia` builds a `MediaRuntime` whose streams, recorders and gains are also
 * collected in arrays, in the order of their creation. The code under test receives the same
 * objects that the test holds, so the test can end a track, write recorded data or read a volume
 * directly.
 */
import { vi } from 'vitest';
import type { MediaRuntime } from './engine/mediaRuntime';

/** A track that ends when it is stopped, or when the test calls `lose`. */
export class FakeTrack extends EventTarget {
  readyState = 'live';
  label = 'fake';
  contentHint = '';
  readonly kind: string;
  readonly settings: MediaTrackSettings;

  constructor(kind: string, settings: MediaTrackSettings = {}) {
    super();
    this.kind = kind;
    this.settings = settings;
  }

  getSettings = () => this.settings;
  /**
   * Merges the constraints into the object that `getSettings` returns, so later calls show them. A
   * settings object passed in by the test changes too.
   */
  applyConstraints = async (wanted: object) => void Object.assign(this.settings, wanted);
  /**
   * Sends no `ended` event, just as a real track sends none when the page itself stops it. Only
   * `lose` reports the end.
   */
  stop(): void {
    this.readyState = 'ended';
  }
  lose(): void {
    this.stop();
    this.dispatchEvent(new Event('ended'));
  }
}

export class FakeStream {
  readonly tracks: FakeTrack[];
  constructor(tracks: FakeTrack[]) {
    this.tracks = tracks;
  }
  getTracks = () => this.tracks;
  getVideoTracks = () => this.tracks.filter(({ kind }) => kind === 'video');
  getAudioTracks = () => this.tracks.filter(({ kind }) => kind === 'audio');
}

/** A fake recorder. The test passes the recorded data to `write`. */
export class FakeRecorder {
  state = 'inactive';
  readonly options: MediaRecorderOptions;
  ondataavailable = (_event: { data: Blob }) => {};
  onstop = () => {};
  constructor(options: MediaRecorderOptions) {
    this.options = options;
  }
  start(): void {
    this.state = 'recording';
  }
  pause(): void {
    this.state = 'paused';
  }
  resume(): void {
    this.state = 'recording';
  }
  /**
   * Delivers nothing. Data arrives only through `write`, which `stop` also calls.
   */
  requestData(): void {}
  write(text: string): void {
    this.ondataavailable({ data: new Blob([text]) });
  }
  stop(): void {
    this.state = 'inactive';
    // The state changes at once, but the last data and `onstop` follow in a microtask, after the
    // calling code has finished its current step. The data must come first, because a real
    // recorder also delivers its last data before it reports the stop.
    queueMicrotask(() => {
      this.write('end');
      this.onstop();
    });
  }
}

/** Replaces the media devices with a screen of 1920 × 1080, a camera and a microphone. */
export function fakeMedia(devices: Partial<MediaDeviceInfo>[] = []) {
  const streams: FakeStream[] = [];
  const recorders: FakeRecorder[] = [];
  // A request for both video and audio gets only a video track. An audio track needs a request
  // without video.
  const openStream = vi.fn(async ({ video, audio }: MediaStreamConstraints) => {
    const tracks = [
      ...(video ? [new FakeTrack('video', { width: 1920, height: 1080, frameRate: 30 })] : []),
      ...(audio && !video ? [new FakeTrack('audio')] : []),
    ];
    const stream = new FakeStream(tracks);
    streams.push(stream);
    return stream as unknown as MediaStream;
  });
  const gains: { value: number }[] = [];
  // `connect` returns its argument, as in Web Audio, so that chained calls work.
  const node = () => ({ connect: (next: unknown) => next, disconnect() {} });
  const media: MediaRuntime = {
    openStream,
    listDevices: async () => devices as MediaDeviceInfo[],
    onDeviceChange: () => () => {},
    createAudioContext: () =>
      ({
        state: 'running',
        createGain() {
          const gain = { value: 1 };
          // The test and the node share this object, so a volume set by the code under test
          // appears in `gains`.
          gains.push(gain);
          return { ...node(), gain };
        },
        createMediaStreamSource: node,
        createAnalyser: () => ({ ...node(), getFloatTimeDomainData() {} }),
        createMediaStreamDestination: () => ({ stream: new FakeStream([new FakeTrack('audio')]) }),
        close: async () => {},
      }) as unknown as AudioContext,
    createStream: (tracks) => new FakeStream(tracks as unknown as FakeTrack[]) as unknown as MediaStream,
    createRecorder(_stream, options) {
      const recorder = new FakeRecorder(options);
      recorders.push(recorder);
      return recorder as unknown as MediaRecorder;
    },
    canRecord: (type) => type.startsWith('video/webm'),
    awaitFrame: async () => {},
    awaitEncoder: async () => {},
  };
  return { media, openStream, streams, recorders, gains };
}
