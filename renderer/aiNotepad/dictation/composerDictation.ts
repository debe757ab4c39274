import { dictationChannels as channels, type DictationState } from '../../../common/dictationChannels';
import { isRecord } from '../../../common/isRecord';
import { log } from '../../foundation/log/log';
import { softInvoke } from '../../foundation/platform/ipc';
import { platform } from '../../foundation/platform/platform';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { type DictationCapture, startDictationCapture } from './startDictationCapture';

const TAG = '[composerDictation]';
const READY_WAIT_MS = 20_000;
const LAST_LINE_MS = 1500;

export type DictationPhase = 'idle' | 'preparing' | 'listening' | 'finishing';

interface DictationOptions {
  /** Defaults to the language of the app. */
  language?: string | null;
  onText: (text: string) => void;
  onPhase: (phase: DictationPhase) => void;
  onFailed: (reason: string) => void;
}

export interface Dictation {
  /** Resolves to true once dictation listens, or to false if it couldn't start. */
  begun: Promise<boolean>;
  /** Stops dictation. Resolves when all text spoken until now has arrived. */
  finish: () => Promise<void>;
  /** Stops dictation like `finish`, but if it doesn't listen yet, it ends at once instead of starting first. */
  leave: () => void;
  /** Stops dictation, and drops text that hasn't arrived yet. */
  cancel: () => void;
  pause: () => void;
  resume: () => void;
  getRecordedSeconds: () => number;
}

/** The host can transcribe for only one text field at a time. */
let running: Dictation | null = null;
atSessionEnd(() => running?.cancel());

/** Stops the running dictation in this window, if any, and waits for its last words. */
export const finishDictation = async (): Promise<void> => running?.finish();

function clientLanguage(): string | null {
  try {
    return localStorage.getItem('appLanguage');
  } catch {
    return null;
  }
}

/** Creates an event that happens once. `within` waits for the event, but no longer than the given time. */
function occurrence() {
  let happen = () => {};
  const hasHappened = new Promise<void>((resolve) => {
    happen = resolve;
  });
  const within = (ms: number) => {
    const timer = setTimeout(happen, ms);
    return hasHappened.finally(() => clearTimeout(timer));
  };
  return { happen: () => happen(), within };
}

/** Starts transcribing the microphone. Null while another text field is using dictation. */
export function beginDictation({ language, onText, onPhase, onFailed }: DictationOptions): Dictation | null {
  if (running) {
    log.info(`${TAG} another composer holds the engine`);
    return null;
  }
  let phase: DictationPhase = 'preparing';
  let capture: DictationCapture | null = null;
  let finishing: Promise<void> | null = null;
  const engineReady = occurrence();
  const lastLine = occurrence();
  const subscriptions: Array<() => void> = [];
  const isOver = () => phase === 'idle';

  function change(next: DictationPhase): void {
    phase = next;
    onPhase(next);
  }

  function close(): void {
    for (const unsubscribe of subscriptions) unsubscribe();
    void capture?.stop();
    engineReady.happen();
    lastLine.happen();
    if (running === dictation) running = null;
    change('idle');
  }

  function cancel(): void {
    if (isOver()) return;
    close();
    void softInvoke(channels.end);
  }

  function fail(reason: string): false {
    if (isOver()) return false;
    log.warn(`${TAG} session failed: ${reason}`);
    cancel();
    onFailed(reason);
    return false;
  }

  function listen(): void {
    subscriptions.push(
      platform.ipc.on(channels.transcript, (line: { text?: unknown } | null) => {
        const text = typeof line?.text === 'string' ? line.text.trim() : '';
        if (!text) return;
        onText(text);
        if (phase === 'finishing') lastLine.happen();
      }),
      platform.ipc.on(channels.state, (state: DictationState | null) => {
        if (state?.phase === 'ready') engineReady.happen();
        if (state?.phase === 'error') fail(state.reason || 'engine-failed');
      }),
    );
  }

  async function begin(): Promise<boolean> {
    const model = await platform.zozuri.ensureModel().catch(() => null);
    if (isOver()) return false;
    if (!model?.ok) return fail('model-missing');
    listen();
    const wanted = language || clientLanguage();
    const response = await softInvoke(channels.start, wanted ? { language: wanted } : {});
    if (isOver()) return false;
    if (!isRecord(response) || response.ok !== true) {
      return fail(isRecord(response) && typeof response.reason === 'string' ? response.reason : 'engine-failed');
    }
    try {
      const opened = await startDictationCapture(endWithoutMicrophone);
      capture = opened;
    } catch (failure) {
      log.warn(`${TAG} the microphone could not be opened`, failure);
      return fail('mic-denied');
    }
    if (isOver()) {
      void capture.stop();
      return false;
    }
    change('listening');
    return true;
  }

  async function end(): Promise<void> {
    if (!(await dictation.begun) || isOver()) return;
    change('finishing');
    await capture?.stop();
    await engineReady.within(READY_WAIT_MS);
    if (isOver()) return;
    void softInvoke(channels.flush);
    await lastLine.within(LAST_LINE_MS);
    if (isOver()) return;
    // Waits for the host's response, because the last words of this dictation can arrive until then.
    await softInvoke(channels.end);
    if (!isOver()) close();
  }

  async function endWithoutMicrophone(): Promise<void> {
    if (finishing || isOver()) return;
    await dictation.finish();
    onFailed('microphone-gone');
  }

  const dictation: Dictation = {
    begun: Promise.resolve(false),
    finish() {
      finishing ??= end();
      return finishing;
    },
    leave() {
      if (phase === 'preparing') cancel();
      else void dictation.finish();
    },
    cancel,
    pause: () => capture?.pause(),
    resume: () => capture?.resume(),
    getRecordedSeconds: () => capture?.getRecordedSeconds() ?? 0,
  };
  running = dictation;
  onPhase(phase);
  dictation.begun = begin();
  return dictation;
}
