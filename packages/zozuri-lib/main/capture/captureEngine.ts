import { messageOf } from '../../../../common/messageOf';
import { monotonicTime } from '../../../../common/monotonicTime';
import type { SoundSource, TranscriptEvent, TranscriptLine } from '../../../../common/zozuri/zozuriRecords';
import { type CloudEngine, createCloudEngine } from '../engines/cloud/createCloudEngine';
import { createWhisperEngine, type WhisperEngine } from '../engines/createWhisperEngine';
import { guardedCallback, type LibraryLog } from '../libraryLog';
import { createTranscriptDeduper } from '../transcript/createTranscriptDeduper';
import { createVocabularyCanonicalizer } from '../transcript/createVocabularyCanonicalizer';
import { stripFillerWords } from '../transcript/stripFillerWords';
import type { CaptureEngineOptions, Unavailable } from './captureOptions';
import { chosenRelay, type LocalAssets, resolveLocalAssets } from './chooseEngine';

/**
 * Maximum number of bytes of audio that wait until a transcription engine is chosen. This is half a minute of the
 * microphone and of the computer's sound.
 */
const MOST_WAITING_BYTES = 2 * 30 * 32_000;

const NOTICES: Record<Exclude<Unavailable, 'engine-failed'>, string> = {
  'sidecar-missing': '⚠ Transcription unavailable: the local transcription engine is not installed in this build.',
  'model-missing': '⚠ Transcription unavailable: the local model is not downloaded yet.',
};

export const errorNotice = (text: string): TranscriptLine => ({
  text,
  isFinal: true,
  source: 'system',
  isError: true,
  languages: [],
  detectedLanguage: null,
});

function ask<Value>(question: (() => Value) | undefined): Value | null {
  try {
    return question?.() ?? null;
  } catch {
    return null;
  }
}

export function reportUnavailable(options: CaptureEngineOptions, reason: Unavailable, log: LibraryLog): void {
  log.info(`[zozuri] transcription unavailable: ${reason}`);
  if (options.onTranscriptionUnavailable) {
    guardedCallback(options.onTranscriptionUnavailable, '[zozuri] onTranscriptionUnavailable', log)({ reason });
  } else if (reason !== 'engine-failed') {
    guardedCallback(options.onTranscript, '[zozuri] onTranscript', log)(errorNotice(NOTICES[reason]));
  }
}

/**
 * What happened to a piece of audio. "waiting" means that no transcription engine is chosen yet, and "behind" that the
 * engine can't keep up.
 */
type Fed = 'none' | 'waiting' | 'inactive' | 'fed' | 'behind';

/**
 * Transcribes one capture, either through the company's relay server or on this computer. If the server fails, this
 * computer continues.
 */
export function createCaptureEngine(options: CaptureEngineOptions, log: LibraryLog) {
  const {
    _createWhisperEngine: createLocal = createWhisperEngine,
    _createCloudEngine: createCloud = createCloudEngine,
  } = options;
  const guard = <Values extends unknown[]>(callback: ((...values: Values) => void) | undefined, name: string) =>
    guardedCallback(callback, `[zozuri] ${name}`, log);
  const tellEngine = guard(options.onEngineChange, 'onEngineChange');
  const deduper = createTranscriptDeduper({ onTranscript: options.onTranscript ?? (() => {}), log });

  const wanted = ask(options.getTranscriptionLanguage);
  const language = typeof wanted === 'string' && /^[a-z]{2,3}$/.test(wanted) ? wanted : 'en';
  const terms = ask(options.getTranscriptionVocabulary);
  const vocabulary = Array.isArray(terms) ? (terms as string[]) : [];
  const canonicalize = createVocabularyCanonicalizer(vocabulary);
  const transformText = (text: string) => canonicalize(stripFillerWords(text, language));

  let cloud: CloudEngine | null = null;
  let local: WhisperEngine | null = null;
  let isOver = false;
  /** Audio that waits until a transcription engine is chosen. Null after that. */
  let waiting: [source: SoundSource, sound: Uint8Array, heardAt: number][] | null = [];
  let waitingBytes = 0;

  function record(event: TranscriptEvent): void {
    // Earlier lines may still be held back, because they could be echoes. They must be passed on before this gap in the
    // transcript.
    if (event.gap) deduper.flush();
    deduper.push(event);
  }

  function feedWaiting(): void {
    const sounds = waiting ?? [];
    waiting = null;
    waitingBytes = 0;
    for (const [source, sound, heardAt] of sounds) (cloud ?? local)?.feedAudio(source, sound, heardAt);
  }

  /**
   * Starts the transcription on this computer. Returns false when the speech program or its model is missing. Throws
   * when the program doesn't start.
   */
  async function startLocal(reason: string | null, found: LocalAssets | null = null): Promise<boolean> {
    if (isOver || local) return local !== null;
    tellEngine({ engine: 'on_device', provider: null, reason });
    waiting ??= [];
    const { sidecarPath, modelPath, missing } = found ?? (await resolveLocalAssets(options, log));
    if (isOver || local) return local !== null;
    if (missing) {
      feedWaiting();
      reportUnavailable(options, missing, log);
      record({ gap: true, startAt: monotonicTime(), endAt: null, reason: 'engine' });
      return false;
    }
    const engine = createLocal({
      onTranscript: record,
      transformText,
      log,
      onGiveUp() {
        if (local !== engine) return;
        local = null;
        reportUnavailable(options, 'engine-failed', log);
      },
    });
    local = engine;
    const started = engine.start({ sidecarPath, modelPath, language, vocabulary });
    // The speech program keeps audio that it receives before it is ready, so no audio has to wait here.
    feedWaiting();
    try {
      await started;
      return true;
    } catch (error) {
      if (local === engine) local = null;
      throw error;
    }
  }

  async function start(assets: LocalAssets | null, onLocalFailure: (error: unknown) => void): Promise<boolean> {
    const chosen = chosenRelay(options);
    if (!chosen) return startLocal(null, assets);
    const { relay, provider } = chosen;
    const sessionId = `cap-${Date.now().toString(36)}`;
    const getTicket = async () => (await options.getRelayTicket?.({ sessionId, relay })) || null;
    const ticket = await getTicket().catch((error: unknown) => {
      log.error(`[zozuri] [cloud] no relay ticket: ${messageOf(error)}`);
      return null;
    });
    if (isOver) return false;
    if (typeof ticket !== 'string') return startLocal('no relay ticket');

    const tellCloud = (reason: string | null) => tellEngine({ engine: 'cloud', provider, reason });
    const engine = createCloud({
      onTranscript: record,
      transformText,
      getTicket,
      openSocket: options.openSocket,
      log,
      onReconnecting(reason, attempt) {
        log.info(`[zozuri] [cloud] reconnecting (${reason}, attempt ${attempt})`);
        tellCloud('reconnecting');
      },
      onReconnected: () => tellCloud(null),
      onFallback(reason) {
        if (cloud !== engine) return;
        cloud = null;
        startLocal(`cloud fallback (${reason})`).catch(onLocalFailure);
      },
    });
    cloud = engine;
    const started = engine.start({ relayUrl: relay.url, ticket, language, vocabulary, sessionId });
    feedWaiting();
    try {
      await started;
      if (cloud === engine) tellCloud(null);
    } catch (error) {
      log.error(`[zozuri] [cloud] start failed: ${messageOf(error)}`);
    }
    return !isOver;
  }

  return {
    start,
    /**
     * Starts the transcription of a running capture that has none, for example after the speech model was installed.
     */
    resume: (assets: LocalAssets): Promise<boolean> => startLocal(null, assets),
    /** True when the audio is being transcribed, or when a transcription engine for it is still being chosen. */
    isWorking: () => waiting !== null || cloud !== null || local !== null,
    isActive: () => (cloud ?? local)?.isActive() ?? false,

    feed(source: SoundSource, sound: Uint8Array): Fed {
      if (waiting) {
        waitingBytes += sound.length;
        if (waitingBytes <= MOST_WAITING_BYTES) waiting.push([source, sound, monotonicTime()]);
        return 'waiting';
      }
      const engine = cloud ?? local;
      if (!engine) return 'none';
      const isActive = engine.isActive();
      const isTaken = engine.feedAudio(source, sound);
      if (!isActive) return 'inactive';
      return isTaken ? 'fed' : 'behind';
    },

    /** Stops the transcription. Settles when the last lines are transcribed. */
    async stop(): Promise<void> {
      isOver = true;
      waiting = null;
      const endings = [cloud?.stop(), local?.stop()];
      deduper.stop();
      await Promise.allSettled(endings);
    },
  };
}
