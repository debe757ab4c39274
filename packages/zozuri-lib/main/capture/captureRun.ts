/*
 * Connects the sound sources of one capture with its transcription. Sound comes from page messages
 * or from native programs, and both ways meet in `feed`, which limits it, measures it, replaces it
 * with silence during a pause and passes it on. The page's sound is ignored once a native program
 * has taken over the same source. The closures share the counters and the pause flag. Nothing is
 * received before `listen`, and `stop` is final.
 */
import { type IpcMainEvent, ipcMain } from 'electron';
import { messageOf } from '../../../../common/messageOf';
import { zozuriChannels as channels } from '../../../../common/zozuri/zozuriChannels';
import type { SoundSource } from '../../../../common/zozuri/zozuriRecords';
import { guardedCallback, type LibraryLog } from '../libraryLog';
import { createRealtimeGuard } from '../transcript/createRealtimeGuard';
import { openAudioDump } from './audioDump';
import { createAudioTap } from './audioTap';
import { createCaptureEngine } from './captureEngine';
import type { CaptureEngineOptions } from './captureOptions';
import { AUDIBLE_PEAK, createLevelMeter, peakOf } from './levelMeter';
import { createMicTap } from './micTap';
import { createSystemSilenceWatch } from './systemSilenceWatch';

const SILENT_CHUNKS_BEFORE_TAP = 100;
const FIRST_CHUNKS_LOGGED = 5;
const LOG_EVERY_MS = 5000;

/** Returns the audio that a page has sent, which can be a whole buffer or a part of one. Empty for anything else. */
function soundOf(value: unknown): Uint8Array {
  if (value instanceof ArrayBuffer) return new Uint8Array(value);
  // The offset and length matter: a view may cover only a part of its buffer, and the rest of the
  // buffer isn't part of the message.
  if (ArrayBuffer.isView(value)) return new Uint8Array(value.buffer, value.byteOffset, value.byteLength);
  return new Uint8Array();
}

/**
 * Runs one capture: records the user and the other participants, and passes the audio to the transcription. `capture`
 * is the number that all its transcript events contain.
 */
export function createCaptureRun(options: CaptureEngineOptions, log: LibraryLog, capture: number) {
  const { platform = process.platform, accepts = () => true } = options;
  const startedAt = Date.now();
  const guard = createRealtimeGuard(log);
  const meter = createLevelMeter(guardedCallback(options.onAudioLevel, '[zozuri] onAudioLevel', log));
  const dump = openAudioDump(log);
  const { onTranscript = () => {} } = options;
  const engine = createCaptureEngine({ ...options, onTranscript: (event) => onTranscript({ ...event, capture }) }, log);
  const count = { mic: 0, fed: 0, inactive: 0, behind: 0 };
  let isPaused = false;
  let isOver = false;
  let silentChunks = 0;
  let loggedAt = Number.NEGATIVE_INFINITY;

  // The watch and the tap need each other. The watch reaches the tap through a function that runs
  // later, while the tap takes `watch.tapStarts` at once, so the watch must be created first.
  const watch = createSystemSilenceWatch({ platform, log, restart: (attempt) => startAudioTap(attempt) });
  const audioTap = createAudioTap({
    platform,
    log,
    onSound: hearSystem,
    onStart: watch.tapStarts,
    onPermissionNeeded: guardedCallback(options.onPermissionNeeded, '[zozuri] onPermissionNeeded', log),
  });
  const micTap = createMicTap({
    platform,
    log,
    onChunk() {
      count.mic += 1;
    },
    // Goes straight to `feed` and not through `hearMic`, which drops microphone sound while the
    // native program is in charge.
    onSound: (chunk) => void feed('mic', chunk),
  });

  function startAudioTap(restarts: number): void {
    audioTap.start(restarts).catch((error) => {
      log.error(`[zozuri] [audiodetect] audio-tap did not start (not fatal): ${messageOf(error)}`);
    });
  }

  /**
   * Passes audio to the transcription, and returns the accepted part. Audio that arrives much faster than real time is
   * dropped. Null if nothing was accepted.
   */
  function feed(source: SoundSource, chunk: Uint8Array): Uint8Array | null {
    const admitted = guard.admit(source, chunk);
    if (!admitted) return null;
    // Measured before the pause is applied, so the host still sees the volume while paused.
    meter(source, peakOf(admitted));
    // During a pause, the transcription receives silence of the same length. Otherwise, all later lines would have
    // wrong times.
    const sound = isPaused ? new Uint8Array(admitted.length) : admitted;
    dump?.write(source, sound);
    const fed = engine.feed(source, sound);
    if (fed === 'fed' || fed === 'behind') count.fed += 1;
    if (fed === 'behind') count.behind += 1;
    if (fed === 'inactive') {
      count.inactive += 1;
      // Only the first inactive chunk can pass, so this is logged at most once. Without fed chunks
      // before it, the engine hasn't stopped but has yet to become active.
      if (count.inactive === 1 && count.fed > 0) {
        const after = `after ${count.fed} chunks, ${Math.round((Date.now() - startedAt) / 1000)}s in`;
        const effect = 'capture is still running; audio is being dropped';
        log.info(`[zozuri] [diag] transcription engine stopped mid-capture (${after}) — ${effect}`);
      }
    }
    return admitted;
  }

  function hearSystem(chunk: Uint8Array): void {
    if (chunk.length === 0) return;
    const admitted = feed('system', chunk);
    // Judges the real sound and not the silence of a pause, so pausing doesn't look like a broken
    // recording. Dropped audio counts as not audible.
    watch.hearSystem(admitted !== null && peakOf(admitted) > AUDIBLE_PEAK);
  }

  function hearMic(chunk: Uint8Array): void {
    if (micTap.isPrimary() || chunk.length === 0) return;
    count.mic += 1;
    const peak = peakOf(chunk);
    // Counts only chunks in which all samples are zero. A quiet room usually has some noise, so a
    // single sample other than zero starts the count again.
    silentChunks = peak === 0 ? silentChunks + 1 : 0;
    if (micTap.mayStart() && silentChunks >= SILENT_CHUNKS_BEFORE_TAP) {
      const silent = `renderer mic silent for ${silentChunks} consecutive chunks`;
      log.info(`[zozuri] [mic-tap] ${silent} — switching to native mic capture (mic-tap)`);
      micTap.start();
      // The hundredth silent chunk ends here and isn't transcribed. From then on, `isPrimary`
      // decides whether chunks from the page are used.
      return;
    }
    watch.hearMic(peak > AUDIBLE_PEAK);
    feed('mic', chunk);
    logMicrophone(chunk.length, peak);
  }

  function logMicrophone(bytes: number, peak: number): void {
    // Logs the first five chunks, and later ones only when 5 seconds have passed since the last
    // line.
    if (count.mic > FIRST_CHUNKS_LOGGED && Date.now() - loggedAt < LOG_EVERY_MS) return;
    loggedAt = Date.now();
    const chunks = `active=${count.fed} silentRun=${silentChunks}`;
    log.info(
      `[zozuri] [diag] mic chunk #${count.mic} bytes=${bytes} peak=${peak} systemSilenceMs=${watch.silence()} ${chunks}`,
    );
  }

  const listeners: [channel: string, listener: (event: IpcMainEvent, value: unknown) => void][] = [
    [
      channels.systemAudio,
      (_event, value) => {
        // Asked for each message, so the page's sound returns by itself when the native program
        // ends.
        if (!audioTap.isProducing()) hearSystem(soundOf(value));
      },
    ],
    [channels.microphoneSilent, () => micTap.start()],
    [channels.microphoneAudio, (_event, value) => hearMic(soundOf(value))],
  ];
  // The wrapped functions are kept in a list because `removeListener` needs the same function
  // objects that `on` received. An error is caught here, since it would otherwise be an uncaught
  // exception in the main process.
  const guarded = listeners.map(([channel, listener]): (typeof listeners)[number] => [
    channel,
    (event, value) => {
      try {
        if (accepts(event, channel)) listener(event, value);
      } catch (error) {
        log.error(`[zozuri] ${channel} threw: ${messageOf(error)}`);
      }
    },
  ]);

  function summary(): string {
    const dropped = Object.entries(guard.stats()).toSorted(([a], [b]) => a.localeCompare(b));
    const seconds = dropped.map(([source, { droppedSec }]) => `${source}:${droppedSec}`).join(',') || 'none';
    return [
      `elapsedSec=${Math.round((Date.now() - startedAt) / 1000)} micChunks=${count.mic}`,
      `engineFedChunks=${count.fed} engineInactiveChunks=${count.inactive} engineBackpressureChunks=${count.behind}`,
      `engineActiveAtStop=${engine.isActive()} audioTapRestarts=${watch.restarts()}`,
      `audioTapAlive=${audioTap.isAlive()} overRealtimeDroppedSec=${seconds}`,
    ].join(' ');
  }

  return {
    engine,
    isOver: () => isOver,
    listen(): void {
      for (const [channel, listener] of guarded) ipcMain.on(channel, listener);
      // Not awaited: page messages are already handled while the native program starts, and a
      // failed start is only logged.
      startAudioTap(0);
    },
    setPaused(paused: boolean): void {
      isPaused = paused;
    },
    releaseNativeMic: micTap.release,
    /** Ends the capture. Settles when the last lines are transcribed. */
    async stop(): Promise<void> {
      if (isOver) return;
      // Set before the first wait, so a second call returns at once, without waiting for the last
      // lines.
      isOver = true;
      // Must come before the stops below, which would make the tap and the engine look inactive in
      // the summary.
      log.info(`[zozuri] [diag] capture stop summary: ${summary()}`);
      for (const [channel, listener] of guarded) ipcMain.removeListener(channel, listener);
      audioTap.stop();
      micTap.stop();
      const ending = engine.stop();
      // The listeners and both native recorders are stopped by now, so no sound should follow.
      // Closing the files doesn't have to wait for the last lines.
      dump?.close();
      await ending;
    },
  };
}

export type CaptureRun = ReturnType<typeof createCaptureRun>;
