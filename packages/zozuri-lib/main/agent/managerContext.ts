import type { BrowserWindow, IpcMainEvent } from 'electron';
import type { Branding } from '../../../../common/zozuri/branding';
import type {
  MeetingContext,
  SoundSource,
  TranscriptEvent,
  TranscriptLine,
} from '../../../../common/zozuri/zozuriRecords';
import type { ZozuriEventBus, ZozuriEvents } from '../ZozuriEventBus';
import type { AgentUpdate } from './callSignal';

export type AutoCaptureMode = 'off' | 'prompt' | 'auto';
type LogLevel = ZozuriEvents['log'][0]['level'];

export interface AgentManagerOptions {
  log?: Pick<Console, 'debug' | 'info' | 'warn' | 'error'>;
  mainWindow?: BrowserWindow | null;
  deepgramService?: {
    /** Starts the transcription. Returns true on success. Each transcribed line contains the given capture number. */
    startCapture?(capture: number): unknown;
    /** Stops the transcription. Settles when the last lines are transcribed. */
    stopCapture?(): unknown;
    setPaused?(isPaused: boolean): void;
    releaseNativeMic?(): void;
  };
  settingsPath?: string;
  branding?: Branding;
  eventBus?: ZozuriEventBus;
  panelHtmlPath?: string;
  mainWindowHtmlPath?: string;
  toastHtmlPath?: string;
  toastBridgePath?: string;
  toastWidth?: number;
  toastHeight?: number;
  toastCorner?: string;
  getToastCorner?: () => unknown;
  /** Called when a toast opens, so that the host can move the toast away from other windows in the same corner. */
  onToastPlaced?: (toast: BrowserWindow) => void;
  /** Restores the app's icon in the macOS dock, which can disappear when a floating window opens or closes. */
  repairDock?: () => void;
  localSaveEnabled?: boolean;
  /** If false, a capture continues after the end of its call. */
  autoStopEnabled?: boolean;
  callEndFinalizeEnabled?: boolean;
  callEndFlushWaitMs?: number;
  panelContentTimeoutMs?: number;
  onSummarizeRequested?: (capture: FinishedCapture) => unknown;
  getAutoCaptureMode?: () => unknown;
  getMeetingContext?: () => Partial<MeetingContext> | null;
  panelEnabled?: boolean;
  /**
   * With "stop", a capture ends together with its call. With "ask", the event `capture:end-suggested` is sent instead.
   */
  callEndAction?: 'stop' | 'ask';
}

/** The agent program, which detects calls on this computer. */
export interface AgentProcess {
  start(): Promise<void>;
  stop(): void;
  /** Sends a command to the agent. Returns false when the agent isn't running. */
  send(command: string, payload: object): boolean;
  requestSnapshot(): boolean;
  getStatus(): { isRunning: boolean; degradedReason: string };
}

/** Decides when the user is asked whether to record a detected call. */
export interface DetectionGate {
  handleAgentUpdate(payload: unknown): void;
  handleSystemResume(): void;
  setLoggedIn(isLoggedIn: boolean): void;
  /**
   * Asks the user whether to record a scheduled meeting. Returns false when no toast was shown, for example because a
   * capture is running.
   */
  promptForMeeting(options?: { suppressDetectionMs?: unknown }): boolean;
  /** Asks the user about the running call again, although it was already recorded. */
  offerCallAgain(): void;
  /**
   * Called when the agent starts. Detected calls open no toast until the agent has reported clearly whether a call is
   * running.
   */
  agentStarts(): void;
  stop(): void;
  state: {
    isLoggedIn: boolean;
    /** True when the user was already asked about the current call. */
    gateShown: boolean;
    callActive: boolean;
    /**
     * True while the last call may still be running, so that the user isn't asked about it again. False once the agent
     * is less certain of a call, or detects signs of a new one.
     */
    awaitDrop: boolean;
    lowCount: number;
    /**
     * Until this time, a detected call opens no toast, because the user was already asked about the scheduled meeting.
     */
    promptedUntil: number;
    /** Time at which the user last dismissed the toast of a call, or a recording began. */
    decidedAt: number;
    /** Name of the app in which the last call was detected, in lower case. */
    lastMatchedApp: string;
  };
}

export interface CallEndDetector {
  trackEvidence(update: AgentUpdate): void;
  evaluateCallEnd(previous: AgentUpdate, current: AgentUpdate): void;
  checkWallClockCallEnd(): void;
  gateResetFallback(): void;
  /** Called when another participant of the call speaks. */
  hearOthers(): void;
  /**
   * Called when somebody still speaks, although the call seemed to have ended. The detector then waits for the real end
   * of the call.
   */
  watchAgain(): void;
  /**
   * Discards all detected signs of a call. Called when a capture begins, or when the user answers that the meeting
   * isn't over.
   */
  clear(): void;
  state: { isHandled: boolean };
}

export interface SessionSegment {
  startMs: number;
  endMs: number;
  source: SoundSource;
  speaker?: string;
  text: string;
}

export interface FinishedCapture {
  transcript: string;
  notes: string;
  promptType: string;
  durationSec: number | null;
  segments: SessionSegment[];
  templateId: string | null;
}

/** A meeting's note in the user's documents folder. */
export interface LocalNote {
  folder: string | null;
  /** The transcript, line by line. */
  lines: string[];
}

/** Stores notes in the user's documents folder, unless the host has turned this off with `localSaveEnabled`. */
export interface LocalNoteStore {
  keepLine(note: LocalNote, line: TranscriptLine): void;
  /** Shows a note in the panel, the window for captures. */
  show(note: LocalNote): void;
  /** Returns the user's note for the current calendar event. Null when there is no event or no note. */
  findCurrentNote(): Promise<LocalNote | null>;
  /** Closes the window with the list of notes. */
  close(): void;
}

export interface CaptureControl {
  /**
   * Starts a capture. `note` returns the note for the capture. It is called only if the capture really begins, because
   * it can create a folder.
   */
  triggerZozuriCapture(options: {
    inactive?: boolean;
    force?: boolean;
    preserveCurrentNoteDir?: boolean;
    note?: () => LocalNote;
  }): unknown;
  /**
   * Opens an earlier note in the panel. If the user starts a capture there, it is added to this note. Returns false
   * while a capture is running.
   */
  openNote(note: LocalNote): boolean;
  /**
   * Returns the note of the current meeting. If no meeting is running, returns the note that was last recorded or
   * opened.
   */
  note(): LocalNote;
  stopZozuriCapture(options: { callEndAutoGenerate?: boolean; reason: string }): unknown;
  startCapture(options?: { inactive?: boolean }): boolean;
  pauseCapture(): boolean;
  resumeCapture(): boolean;
  finishCapture(): Promise<unknown>;
  endCaptureSession(): void;
  getCaptureState(): {
    active: boolean;
    paused: boolean;
    sessionOpen: boolean;
    /** Time at which the capture began, as returned by `monotonicTime`. */
    startedAt: number | null;
    /** True while the end of a stopped meeting is still being transcribed. */
    isWritingDown: boolean;
    segments: number;
  };
  getSessionSegments(): SessionSegment[];
  /** Adds a line to the transcript of its meeting. Returns false when that meeting is no longer the current one. */
  handleTranscript(chunk: TranscriptEvent): boolean;
  /**
   * Starts the transcription of a running capture that has none, for example because the speech model was missing.
   * Returns true on success.
   */
  startTranscription(): Promise<boolean>;
  /** Tells the main page to open the microphone. Also needed when the page was reloaded during a capture. */
  askPageForSound(): void;
  state: {
    stats: {
      active: boolean;
      agentRestarts: number;
      /** The last message that told the agent whether the app itself uses the microphone. */
      lastHint: { active: boolean; at: number } | null;
    };
  };
}

export interface MeetingToast {
  open(options: { autoCloseMs: number; mode: AutoCaptureMode }): void;
  closeZozuriNotification(): void;
  isOpen(): boolean;
  state: { autoCloseTimer: NodeJS.Timeout | null };
}

/** Called when the user closes the panel. Can ask the user first, and keep the panel open. */
export type CloseGuard = () => Promise<'close' | 'keep-open'>;

/**
 * Controls the panel, the window that shows a capture. If the host has turned off the panel, `open` shows nothing, but
 * `isOpen` then returns true.
 */
export interface CaptureSession {
  /** With `inactive`, the panel doesn't take the keyboard focus. */
  open(options?: { inactive?: boolean }): void;
  close(): void;
  isOpen(): boolean;
  getWindow(): BrowserWindow | null;
  bringToFront(options: { inactive: boolean }): void;
  setCloseGuard(guard: CloseGuard | null): void;
  allowNextClose(): void;
  /** Asks the panel to send the notes that the user has written in it. */
  requestSave(): void;
  setListeningState(isListening: boolean, extra?: { callEndAutoGenerate?: boolean }): void;
  sendTranscript(event: TranscriptEvent): void;
  sendHint(hint: { kind: 'echo' }): void;
  sendMicLevel(level: unknown): void;
  sendMicDevices(devices: unknown): void;
  sendLoadNote(note: Record<string, unknown>): void;
  sendNotesProcessing(): void;
  sendNotesResult(result: { text: string }): void;
  sendNotesError(error: { message: string }): void;
  sendTemplatePrefsUpdated(preferences: unknown): void;
  sendToPanel(channel: string, data?: unknown): void;
}

/** The parts of `createCallSignalAgentManager` share this object, and call each other only through it. */
export interface ManagerContext {
  readonly options: AgentManagerOptions;
  readonly platform: NodeJS.Platform;
  /** Writes to the host's log. Objects are converted to JSON. */
  log(level: LogLevel, ...parts: unknown[]): void;
  emit<Name extends keyof ZozuriEvents>(event: Name, ...values: ZozuriEvents[Name]): void;
  sendToMain(channel: string, payload?: unknown): void;
  sendToAgent(command: string, payload: object): boolean;
  /** Listens to messages from pages until the manager stops. */
  listen(channel: string, listener: (event: IpcMainEvent, ...values: unknown[]) => void): void;
  /** Handles requests from pages until the manager stops. */
  handle(channel: string, handler: (payload: unknown) => unknown): void;
  settingsPath(): string;
  autoCaptureMode(): AutoCaptureMode;
  previous: AgentUpdate;
  current: AgentUpdate;
  surface: CaptureSession;
  process: AgentProcess;
  gate: DetectionGate;
  callEnd: CallEndDetector;
  capture: CaptureControl;
  toast: MeetingToast;
  notes: LocalNoteStore;
}
