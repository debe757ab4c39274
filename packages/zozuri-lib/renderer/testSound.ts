/*
 * Replaces the browser's `AudioContext` and `navigator.mediaDevices` with fakes, so that tests can
 * run the capture code without devices. Requests for a microphone or a screen create fake streams,
 * which are kept in lists for the test to mute, end or inspect. Connecting a stream to a processor
 * marks the processor with its source, and `play` uses that mark to deliver audio to the right
 * ones.
 */
import { vi } from 'vitest';

type Source = 'mic' | 'system';

class FakeTrack extends EventTarget {
  enabled = true;
  muted = false;
  readyState = 'live';
  constructor(
    readonly kind: 'audio' | 'video',
    readonly label: string,
  ) {
    super();
  }
  /**
   * Sends no `ended` event, just as a real track doesn't when the page stops it. `FakeStream.end`
   * does send one.
   */
  stop(): void {
    this.readyState = 'ended';
  }
}

class FakeStream {
  private tracks: FakeTrack[];
  constructor(
    readonly source: Source,
    readonly asked: unknown,
  ) {
    const sound = new FakeTrack('audio', source === 'mic' ? 'Desk' : 'System');
    this.tracks = source === 'mic' ? [sound] : [sound, new FakeTrack('video', 'Screen')];
  }
  getTracks = () => this.tracks;
  getAudioTracks = () => this.tracks.filter(({ kind }) => kind === 'audio');
  getVideoTracks = () => this.tracks.filter(({ kind }) => kind === 'video');
  removeTrack(gone: FakeTrack): void {
    this.tracks = this.tracks.filter((track) => track !== gone);
  }
  isStopped = () => this.tracks.every(({ readyState }) => readyState === 'ended');
  mute(): void {
    for (const track of this.tracks) {
      track.muted = true;
      track.dispatchEvent(new Event('mute'));
    }
  }
  end(): void {
    for (const track of this.tracks) {
      track.stop();
      track.dispatchEvent(new Event('ended'));
    }
  }
}

interface FakeProcessor {
  source?: Source;
  onaudioprocess: ((event: { inputBuffer: { getChannelData: () => Float32Array } }) => void) | null;
}

/**
 * Fakes a page's microphone, shared screen and audio processing. They deliver the audio that a test passes to `play`.
 */
export function fakeSound() {
  const microphones: FakeStream[] = [];
  const screens: FakeStream[] = [];
  const processors: FakeProcessor[] = [];
  const asked = { mic: 0, system: 0 };
  const refused = new Set<Source>();
  const held: Partial<Record<Source, Promise<void>>> = {};
  // Fails by default, so that the capture falls back to the script processor, which `play` can
  // feed.
  let addModule = () => Promise.reject(new Error('no file'));

  async function open(source: Source, constraint: unknown, streams: FakeStream[]): Promise<FakeStream> {
    asked[source] += 1;
    // The request is counted before this wait and refused after it, so a test can still change the
    // answer while the request is held.
    await held[source];
    delete held[source];
    if (refused.has(source)) throw new Error('NotAllowedError');
    const stream = new FakeStream(source, constraint);
    streams.push(stream);
    return stream;
  }

  const node = () => ({ connect: <Next>(next: Next) => next, disconnect() {}, gain: { value: 1 } });

  class FakeContext {
    /**
     * Differs from the default rate of 16,000 for the host, so the audio is then resampled with a
     * step of 3. The first block of 4096 values gives 1358 samples.
     */
    sampleRate = 48_000;
    state = 'running';
    destination = node();
    audioWorklet = { addModule: () => addModule() };
    createGain = node;
    createMediaStreamDestination = node;
    createScriptProcessor() {
      const processor = { ...node(), onaudioprocess: null };
      processors.push(processor);
      return processor;
    }
    createMediaStreamSource(stream: FakeStream) {
      return {
        ...node(),
        connect(processor: FakeProcessor) {
          processor.source = stream.source;
          return processor;
        },
      };
    }
    close = async () => {};
    resume = async () => {};
  }

  const devices = [
    { kind: 'audioinput', deviceId: 'default', label: 'Desk' },
    { kind: 'audioinput', deviceId: 'headset', label: '' },
  ];
  const mediaDevices = Object.assign(new EventTarget(), {
    enumerateDevices: async () => devices,
    getUserMedia: ({ audio }: { audio: unknown }) => open('mic', audio, microphones),
    getDisplayMedia: () => open('system', null, screens),
  });
  vi.stubGlobal('AudioContext', FakeContext);
  // Configurable, so that a later call can define the property again.
  Object.defineProperty(navigator, 'mediaDevices', { value: mediaDevices, configurable: true });

  function hold(source: Source): () => void {
    let release = () => {};
    held[source] = new Promise((resolve) => {
      release = resolve;
    });
    return () => release();
  }

  return {
    microphones,
    screens,
    asked,
    play(source: Source, level: number): void {
      const block = new Float32Array(4096).fill(level);
      // A processor whose capture has ended has no handler anymore and is skipped.
      for (const processor of processors)
        if (processor.source === source) processor.onaudioprocess?.({ inputBuffer: { getChannelData: () => block } });
    },
    holdMicrophone: () => hold('mic'),
    holdScreen: () => hold('system'),
    refuse(...sources: Source[]): void {
      // A call replaces the earlier refusals, so calling it without sources allows everything
      // again.
      refused.clear();
      for (const source of sources) refused.add(source);
    },
    hangWorklet(): void {
      // Never settles, so the capture goes on without the worklet only after its waiting time of
      // 3000 ms.
      addModule = () => new Promise(() => {});
    },
  };
}
