import type { BrowserWindow } from 'electron';
import { clamp } from '../../common/clamp';
import { MINUTE_MS } from '../../common/durations';
import { zozuriChannels as channels } from '../../common/zozuri/zozuriChannels';
import type {
  CaptureLevels,
  CaptureProblem,
  CaptureState,
  DetectionUpdate,
  SoundSource,
} from '../../common/zozuri/zozuriRecords';
import { isConfident, isRealCall, silentSources, transcriptionProblems } from './captureRules';
import { createCaptureSurface } from './captureSurface';

type Ticker = ReturnType<typeof setInterval>;
type QuestionReason = NonNullable<CaptureState['question']>['reason'];

interface MeetingCaptureOptions {
  send: (channel: string, payload: unknown) => void;
  getMainWindow: () => BrowserWindow | null;
  /** True on macOS, where sound levels also arrive during silence. */
  silenceIsDelivered: boolean;
  /** Stops the capture and creates its notes. */
  finish: () => void;
  onRecordingChange?: (recording: boolean) => void;
  /** Called when the call continues, although it seemed to have ended. */
  onCallGoesOn?: () => void;
  /** Called when the user answers that the meeting isn't over. */
  onRecordingGoesOn?: () => void;
  /**
   * Called when the capture ends because the user hasn't noticed the question that appears after a sleep, although
   * somebody has spoken since.
   */
  onSleepQuestionMissed?: () => void;
  now?: () => number;
  setInterval?: (run: () => void, ms: number) => Ticker;
  clearInterval?: (ticker: Ticker) => void;
}

const TICK_MS = 1000;
const ANSWER_MS = 60_000;
const NOBODY_SPEAKS_MS = 15 * MINUTE_MS;
const LEVEL_PUSH_MS = 250;
const SOUND_LEVEL = 50 / 32_768;
/** Number of consecutive detections after which a call in another app is reported. */
const SURE_SIGHTINGS = 2;

/** Problems with the recording of the computer's sound. */
const systemProblems: CaptureProblem[] = ['screen-blocked', 'screen-refused'];
const allProblems: CaptureProblem[] = [...transcriptionProblems, 'mic-blocked', ...systemProblems];

const allHeard: CaptureState['silent'] = { mic: false, system: false };
const idle: CaptureState = {
  recording: false,
  paused: false,
  finishing: false,
  startedAt: null,
  pausedAt: null,
  pausedMs: 0,
  question: null,
  secondCall: null,
  silent: allHeard,
  problems: [],
};

/** Converts a sound level to a step of the meter. The square root makes quiet speech visible. */
const fine = (level: number): number => Math.round(Math.sqrt(level) * 40);

const appKey = (app: unknown): string => (typeof app === 'string' ? app.trim().toLowerCase() : '');

/**
 * Keeps the state of a meeting's capture, but records nothing itself. The host reports each event, such as a pause, to
 * one of the returned functions.
 */
export function createMeetingCapture({
  send,
  getMainWindow,
  silenceIsDelivered,
  finish,
  onRecordingChange,
  onCallGoesOn,
  onRecordingGoesOn,
  onSleepQuestionMissed,
  now = () => Date.now(),
  setInterval: startTicker = setInterval,
  clearInterval: stopTicker = clearInterval,
}: MeetingCaptureOptions) {
  /** Each change creates a new object, because other parts of the host may still use the old one. */
  let state = idle;
  let ticker: Ticker | undefined;
  let lastSpeech = 0;
  let lastSound = { mic: 0, system: 0 };
  let lastSystemLevel = 0;
  let levels = { mic: 0, system: 0 };
  let lastLevelPush = Number.NEGATIVE_INFINITY;
  let lastLevels = '';
  let wasSystemHeard = false;
  let isInRealCall = false;
  let realCallSince: number | null = null;
  let captureApp = '';
  let candidate = { app: '', sightings: 0 };
  let reportedApps = new Set<string>();
  let sleptAt: number | null = null;

  const surface = createCaptureSurface({ getMainWindow, getState: () => state, send });
  const pushState = () => send(channels.captureState, state);

  function change(changes: Partial<CaptureState>): void {
    state = { ...state, ...changes };
    pushState();
    surface.push();
  }

  const canTranscribe = () => !state.problems.some((problem) => transcriptionProblems.includes(problem));

  /** Checks whether the microphone and the computer's sound are silent. Returns true when the result has changed. */
  function updateSilence(): boolean {
    const silent = silentSources({
      now: now(),
      isListening: state.recording && !state.paused && canTranscribe(),
      micSound: lastSound.mic,
      systemSound: lastSound.system,
      systemLevel: lastSystemLevel,
      wasSystemHeard,
      realCallSince,
      silenceIsDelivered,
    });
    if (silent.mic === state.silent.mic && silent.system === state.silent.system) return false;
    state = { ...state, silent };
    return true;
  }

  /** Restarts the measurement of silence, because the time before a recording or during a pause doesn't count. */
  function restartClocks(): void {
    const time = now();
    lastSpeech = time;
    lastSystemLevel = time;
    lastSound = { mic: time, system: time };
  }

  function endTicker(): void {
    if (ticker !== undefined) stopTicker(ticker);
    ticker = undefined;
  }

  function tick(): void {
    const { question, paused, finishing } = state;
    if (question && now() >= question.deadline) {
      requestFinish();
      // Nobody speaks if the user has left the call open overnight. With automatic recordings, the call would then be
      // recorded again after each sleep, and also if the user has paused the recording.
      const isCallUsed = !paused && lastSpeech > question.deadline - ANSWER_MS;
      if (question.reason === 'sleep' && isCallUsed) onSleepQuestionMissed?.();
      return;
    }
    const isForgotten = !paused && !finishing && canTranscribe() && now() - lastSpeech >= NOBODY_SPEAKS_MS;
    if (!question && isForgotten) ask('silence');
    if (updateSilence()) pushState();
  }

  /** Asks the user whether the meeting is over. Does nothing when a question is already open. */
  function ask(reason: QuestionReason, app: string | null = null): void {
    if (!state.recording || state.finishing || state.question) return;
    change({ question: { reason, deadline: now() + ANSWER_MS, app: app || null } });
  }

  function requestFinish(): void {
    if (!state.recording || state.finishing) return;
    change({ finishing: true, question: null });
    finish();
  }

  function pushLevels(): void {
    lastLevelPush = now();
    const { silent, paused } = state;
    const payload: CaptureLevels = {
      mic: { level: levels.mic, silent: silent.mic },
      system: { level: levels.system, silent: silent.system },
      paused,
    };
    // Levels are sent only if they change the meter. Most of the time nobody speaks, so this saves many messages.
    const look = JSON.stringify([fine(levels.mic), fine(levels.system), silent, paused]);
    if (look !== lastLevels) send(channels.captureLevels, payload);
    lastLevels = look;
  }

  function hearSystem(): boolean {
    wasSystemHeard = true;
    const problems = state.problems.filter((problem) => !systemProblems.includes(problem));
    if (problems.length === state.problems.length) return false;
    state = { ...state, problems };
    return true;
  }

  function lookForSecondCall(update: DetectionUpdate): void {
    const app = isConfident(update) ? appKey(update.matchedApp) : '';
    if (app && !captureApp) {
      captureApp = app;
      return;
    }
    if (!app || app === captureApp || reportedApps.has(app)) {
      candidate = { app: '', sightings: 0 };
      return;
    }
    candidate = { app, sightings: candidate.app === app ? candidate.sightings + 1 : 1 };
    if (candidate.sightings < SURE_SIGHTINGS) return;
    reportedApps.add(app);
    change({ secondCall: { app } });
  }

  return {
    started({ startedAt, app }: { startedAt?: number; app?: string | null } = {}): void {
      state = { ...idle, recording: true, startedAt: startedAt ?? now() };
      restartClocks();
      sleptAt = null;
      wasSystemHeard = false;
      levels = { mic: 0, system: 0 };
      lastLevels = '';
      realCallSince = isInRealCall ? now() : null;
      captureApp = appKey(app);
      candidate = { app: '', sightings: 0 };
      reportedApps = new Set();
      endTicker();
      ticker = startTicker(tick, TICK_MS);
      surface.watch();
      surface.reveal();
      pushState();
      surface.push();
      onRecordingChange?.(true);
    },

    stopped(): void {
      if (!state.recording) return;
      endTicker();
      const { startedAt, pausedMs } = state;
      change({ ...idle, startedAt, pausedMs });
      surface.unwatch();
      onRecordingChange?.(false);
    },

    paused(): void {
      if (!state.recording || state.paused) return;
      change({ paused: true, pausedAt: now(), silent: allHeard });
    },

    resumed(): void {
      if (!state.recording || !state.paused) return;
      const pause = Math.max(now() - (state.pausedAt ?? now()), 0);
      restartClocks();
      change({ paused: false, pausedAt: null, pausedMs: state.pausedMs + pause });
    },

    /**
     * Called when somebody speaks. Closes the question whether the meeting is over, if silence was its reason. If its
     * reason was the end of a call, only another participant's words close it. After the computer has slept, it stays
     * open.
     */
    speech(source: SoundSource): void {
      lastSpeech = now();
      const reason = state.question?.reason;
      if (reason !== 'silence' && (reason !== 'call-ended' || source !== 'system')) return;
      change({ question: null });
      // The end of a call is reported only once. If the report came too early, the real end must still be reported.
      onCallGoesOn?.();
    },

    level(source: SoundSource, level: number): void {
      if (!state.recording || (source !== 'mic' && source !== 'system')) return;
      const loudness = Number.isFinite(level) ? clamp(level, 0, 1) : 0;
      levels = { ...levels, [source]: loudness };
      if (source === 'system') lastSystemLevel = now();
      let hasChanged = false;
      if (loudness >= SOUND_LEVEL) {
        lastSound = { ...lastSound, [source]: now() };
        if (source === 'system') hasChanged = hearSystem();
      }
      hasChanged = updateSilence() || hasChanged;
      if (hasChanged) pushState();
      if (hasChanged || now() - lastLevelPush >= LEVEL_PUSH_MS) pushLevels();
    },

    callSignal(update: DetectionUpdate): void {
      isInRealCall = isRealCall(update);
      if (!state.recording) return;
      if (isInRealCall) realCallSince ??= now();
      if (!state.finishing) lookForSecondCall(update);
    },

    ask,

    /** Called when the user answers the question whether the meeting is over. */
    answer(stop: boolean): void {
      if (!state.question) return;
      if (stop) {
        requestFinish();
        return;
      }
      if (state.question.reason === 'silence') lastSpeech = now();
      change({ question: null });
      onRecordingGoesOn?.();
    },

    requestFinish,

    dismissSecondCall(): void {
      if (state.secondCall) change({ secondCall: null });
    },

    problem(name: CaptureProblem): void {
      if (!state.recording || !allProblems.includes(name) || state.problems.includes(name)) return;
      state = { ...state, problems: allProblems.filter((each) => each === name || state.problems.includes(each)) };
      updateSilence();
      const isMoot = !canTranscribe() && state.question?.reason === 'silence';
      change(isMoot ? { question: null } : {});
    },

    clearProblem(name: CaptureProblem): void {
      if (!state.problems.includes(name)) return;
      const couldTranscribe = canTranscribe();
      state = { ...state, problems: state.problems.filter((each) => each !== name) };
      if (!couldTranscribe && canTranscribe()) restartClocks();
      pushState();
    },

    systemSuspended(): void {
      if (state.recording) sleptAt = now();
    },

    systemResumed(): void {
      if (!state.recording || sleptAt === null) return;
      sleptAt = null;
      ask('sleep');
    },

    getState: (): CaptureState => state,
    showNote: surface.showNote,
    getSurface: surface.read,
    onSurfaceChange: surface.onChange,

    dispose(): void {
      endTicker();
      surface.dispose();
    },
  };
}

export type MeetingCapture = ReturnType<typeof createMeetingCapture>;
