/** Data types that pages and the host exchange for the meeting assistant. Times are in milliseconds. */

export type CaptureProblem =
  /** These problems prevent transcription. After `engine-failed`, it may help to start the transcription again. */
  | 'model-missing'
  | 'engine-missing'
  | 'engine-failed'
  /** With these problems, the microphone or the computer's sound can't be recorded. */
  | 'mic-blocked'
  | 'screen-blocked'
  | 'screen-refused';

export interface CaptureState {
  recording: boolean;
  paused: boolean;
  finishing: boolean;
  startedAt: number | null;
  pausedAt: number | null;
  /** Total length of the pauses that have ended. */
  pausedMs: number;
  /**
   * Set while the user is asked whether the meeting is over. Without a response before the deadline, the capture ends.
   */
  question: { reason: 'call-ended' | 'silence' | 'sleep'; deadline: number; app: string | null } | null;
  /** Set when a call in another app was detected during this capture. */
  secondCall: { app: string } | null;
  silent: { mic: boolean; system: boolean };
  problems: CaptureProblem[];
  /**
   * True while the end of a stopped meeting is still being transcribed. Included only when a page requests the state,
   * not in events.
   */
  isWritingDown?: boolean;
}

export interface CaptureLevels {
  mic: { level: number; silent: boolean };
  system: { level: number; silent: boolean };
  paused: boolean;
}

export interface CaptureSurface {
  recording: boolean;
  paused: boolean;
  mainWindowVisible: boolean;
  mainWindowFocused: boolean;
  wantsFloatingBar: boolean;
}

export type MediaStatus = 'granted' | 'denied' | 'restricted' | 'not-determined' | 'unknown';

export interface CaptureReadiness {
  platform: 'darwin' | 'win32' | 'linux';
  microphone: MediaStatus;
  /** The permission to record the screen. Null except on macOS, because other systems don't ask for it. */
  screen: MediaStatus | null;
  canTranscribe: boolean;
  /** True when the transcription model was already downloaded. */
  hasModel: boolean;
}

export interface DetectionUpdate {
  state: string;
  /** From 0 to 100. */
  confidence: number;
  matchedApp: string | null;
  version?: string;
  signals: Record<string, boolean>;
  diagnostics: Record<string, unknown>;
  source?: string;
  ts: number;
}

export interface AgentHealth {
  status: 'starting' | 'running' | 'degraded' | 'stopped';
  reason: string;
  ts: number;
}

export interface EngineNotice {
  engine: 'on_device' | 'cloud';
  provider: string | null;
  reason: string | null;
}

export interface ModelStatus {
  state: 'not-downloaded' | 'downloading' | 'verifying' | 'ready' | 'error';
  model?: string;
  version?: string;
  path?: string;
  error?: string;
  retryable?: boolean;
}

export interface ModelProgress {
  receivedBytes: number;
  totalBytes: number;
  percent: number;
}

export type SoundSource = 'mic' | 'system';

export interface TranscriptLine {
  gap?: undefined;
  /** "mic" is the user, "system" the other people in the call. */
  source: SoundSource;
  /**
   * Can be empty, for example when the line was dropped, because it repeats the previous line or is an echo from the
   * loudspeakers.
   */
  text: string;
  /** False for a preliminary line, which the next line of the same source replaces. */
  isFinal: boolean;
  /** Set when the text is a notice for the user, for example about an error, and not something that was said. */
  isError?: true;
  /** Letter for one of the other people in the call: "A" to "Z", then "AA" and so on. */
  speaker?: string;
  languages?: string[];
  detectedLanguage?: string | null;
  /** Milliseconds of audio that the transcription engine had received when the line began. */
  startMs?: number;
  endMs?: number;
  engine?: 'cloud';
  /** Set when the transcription ended before this line was finished. The line then contains the text so far. */
  recovered?: true;
  /**
   * Time at which the speech ended, as returned by `monotonicTime`. Missing if the transcription engine doesn't know
   * it.
   */
  endedAt?: number;
  /**
   * Set when the user's microphone picked up the other people, and their words were removed from the line:
   * `echoStripped` if some text remains. If none remains, `echoDropped` for a final line, and `echoSuppressed` for a
   * preliminary one.
   */
  echoStripped?: true;
  echoDropped?: true;
  echoSuppressed?: true;
  /** Identifies the capture to which the line belongs. The next capture can begin before the line is transcribed. */
  capture?: number;
  /** Milliseconds since the start of the capture. */
  atMs?: number;
}

/** A period whose audio was lost before transcription. */
export interface TranscriptGap {
  gap: true;
  startAt: number;
  /** Null while audio is still being lost. */
  endAt: number | null;
  reason: string;
  sources?: SoundSource[];
  engine?: 'cloud';
  capture?: number;
  atMs?: number;
}

export type TranscriptEvent = TranscriptLine | TranscriptGap;

/**
 * Tells the main page to open the microphone and to capture the computer's sound. A page that already does this
 * continues unchanged.
 */
export interface PageAudioStart {
  workletModuleUrl: string | null;
  preferredDeviceId: string | null;
  /**
   * True when the panel of `packages/zozuri-lib` is enabled, which shows the microphone's level. The page must then
   * send the level continuously.
   */
  wantsLevels: boolean;
}

/** The transcription engine that the company has chosen. */
export interface TranscriptionEngineSetting {
  engine: 'on_device' | 'cloud';
  provider: string | null;
  relay: { url: string; protocol: number } | null;
  reason: string | null;
}

/** The calendar event that is running or about to begin, even if it isn't captured. */
export interface MeetingContext {
  title: string;
  calendarEventId: string | null;
  calendarProvider: string | null;
  startsAt: string | null;
  /** Names and terms that are likely to be said in the meeting. */
  transcriptionHints: string[];
}

/** A transcript line with the field names of the company's API. */
export interface ContractSegment {
  start_ms: number;
  end_ms: number;
  /** "you" for the user, otherwise the speaker's letter, such as "B", or "them" if it isn't known. */
  speaker: string;
  text: string;
}

export interface SubmittedMeeting {
  transcript: string;
  notes: string;
  segments: ContractSegment[];
  durationSec?: number;
  templateId?: string;
}

/** Colours of the toast and of the capture bar. A missing colour has its default value. */
export interface ToastTheme {
  dark: boolean;
  accent?: string;
  accentTint?: string;
  surface?: string;
  text?: string;
  muted?: string;
  border?: string;
}

/** Data for the toast that announces a meeting. */
export interface ToastContext {
  /** Null when the name of the meeting app is unknown. */
  appName: string | null;
  theme: ToastTheme;
}

/** Everything that the capture bar shows, already translated. */
export interface CaptureBarView {
  lang: string;
  platform: 'darwin' | 'win32' | 'linux';
  strings: Record<string, string>;
  /** True when the meeting has ended. The bar then adds the unsent text in its input field to the meeting's notes. */
  isOver: boolean;
  paused: boolean;
  elapsed: string;
  elapsedLabel: string;
  /** Loudness, from 0 to 1. */
  levels: { mic: number; system: number };
  /** `fix` is the label of the button that solves the problem in `text`. */
  warnings: { kind: 'transcription' | 'engine' | 'mic' | 'system'; text: string; fix: string | null; busy: boolean }[];
  question: { title: string; detail: string; countdown: string } | null;
  notice: string | null;
}

/** A page of the operating system's settings. */
export type SettingsTarget = 'microphone' | 'screen' | 'sound-input' | 'sound-output';
