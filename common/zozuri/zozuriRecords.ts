/** Records that pass between the pages and the meeting assistant's host. Times are in milliseconds. */

export type CaptureProblem =
  /** Nobody writes down what is said. The last of these may be mended by another start. */
  | 'model-missing'
  | 'engine-missing'
  | 'engine-failed'
  /** A source isn't heard. */
  | 'mic-blocked'
  | 'screen-blocked'
  | 'screen-refused';

export interface CaptureState {
  recording: boolean;
  paused: boolean;
  finishing: boolean;
  startedAt: number | null;
  pausedAt: number | null;
  /** Paused time before the current pause. */
  pausedMs: number;
  /** A question that is unanswered at its deadline finishes the capture. */
  question: { reason: 'call-ended' | 'silence' | 'sleep'; deadline: number; app: string | null } | null;
  /** Another call application was heard during this capture. */
  secondCall: { app: string } | null;
  silent: { mic: boolean; system: boolean };
  problems: CaptureProblem[];
  /** The end of a stopped meeting is still being written down. Known to who asks; nobody is told. */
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
  /** Only macOS asks for it. */
  screen: MediaStatus | null;
  /** A transcription engine is there for this client. */
  canTranscribe: boolean;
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
  /** The person, or the others in the call. */
  source: SoundSource;
  /** A final line may be empty: what it said was somebody's echo, or had been said already. */
  text: string;
  /** Later lines of the same source take the place of one that isn't. */
  isFinal: boolean;
  /** A notice for the person, which nobody said. */
  isError?: true;
  /** A letter for one of the other people in the call: "A" to "Z", then "AA" and so on. */
  speaker?: string;
  languages?: string[];
  detectedLanguage?: string | null;
  /** Where the line lies in the sound that the engine was given. */
  startMs?: number;
  endMs?: number;
  engine?: 'cloud';
  /** The engine ended while this line was still being heard. */
  recovered?: true;
  /** When the last of it was said, by the steady time, where the engine knows it. */
  endedAt?: number;
  /** The microphone had picked up the others' words: some, all, or all so far. */
  echoStripped?: true;
  echoDropped?: true;
  echoSuppressed?: true;
  /** The capture in which the line was said: it may be written down after the next has begun. */
  capture?: number;
  /** From the start of the capture. */
  atMs?: number;
}

/** Sound that was lost on the way. */
export interface TranscriptGap {
  gap: true;
  startAt: number;
  /** Null while it goes on. */
  endAt: number | null;
  reason: string;
  sources?: SoundSource[];
  engine?: 'cloud';
  capture?: number;
  atMs?: number;
}

export type TranscriptEvent = TranscriptLine | TranscriptGap;

/** Has the main page open the microphone, and hear what the machine plays. A page that hears already goes on as it does. */
export interface PageAudioStart {
  workletModuleUrl: string | null;
  /** The microphone that the person has chosen. */
  preferredDeviceId: string | null;
  /** A view shows how loud the microphone is, so levels are sent all the time. */
  wantsLevels: boolean;
}

/** Who transcribes, as the tenant has decided. */
export interface TranscriptionEngineSetting {
  engine: 'on_device' | 'cloud';
  provider: string | null;
  relay: { url: string; protocol: number } | null;
  reason: string | null;
}

/** The calendar's meeting that a capture belongs to. */
export interface MeetingContext {
  title: string;
  calendarEventId: string | null;
  calendarProvider: string | null;
  startsAt: string | null;
  /** Names and terms that are likely to be said. */
  transcriptionHints: string[];
}

/** Named as the tenant takes it. */
export interface ContractSegment {
  start_ms: number;
  end_ms: number;
  /** "you", the name of a caller, or "them". */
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

/** A colour that is left out stays as the page has it. */
export interface ToastTheme {
  dark: boolean;
  accent?: string;
  accentTint?: string;
  surface?: string;
  text?: string;
  muted?: string;
  border?: string;
}

/** What the toast's page asks before it draws. */
export interface ToastContext {
  /** Null for an application without a name that people know. */
  appName: string | null;
  theme: ToastTheme;
}

/** All that the capture bar's page shows, already translated. */
export interface CaptureBarView {
  lang: string;
  platform: 'darwin' | 'win32' | 'linux';
  strings: Record<string, string>;
  /** The meeting is being written up: what stands in the field belongs to it. */
  isOver: boolean;
  paused: boolean;
  elapsed: string;
  elapsedLabel: string;
  /** From 0 to 1. */
  levels: { mic: number; system: number };
  /** `fix` is the label of the button that mends it. */
  warnings: { kind: 'transcription' | 'engine' | 'mic' | 'system'; text: string; fix: string | null; busy: boolean }[];
  question: { title: string; detail: string; countdown: string } | null;
  notice: string | null;
}

/** A page of the operating system's settings. */
export type SettingsTarget = 'microphone' | 'screen' | 'sound-input' | 'sound-output';
