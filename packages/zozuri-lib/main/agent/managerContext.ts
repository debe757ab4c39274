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
    /** Returns true when speech is transcribed from now on. The lines get this capture number. */
    startCapture?(capture: number): unknown;
    /** Settles when the last lines are transcribed. */
    stopCapture?(): unknown;
    setPaused?(isPaused: boolean): void;
    releaseNativeMic?(): void;
  };
  /** File in which the library stores the user's settings. */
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
  /** For a host that shows other windows in the same corner. */
  onToastPlaced?: (toast: BrowserWindow) => void;
  /** Restores the app's icon in the dock. Some systems remove it when a floating window opens or closes. */
  repairDock?: () => void;
  localSaveEnabled?: boolean;
  /** False to ignore the end of a call. */
  autoStopEnabled?: boolean;
  callEndFinalizeEnabled?: boolean;
  callEndFlushWaitMs?: number;
  panelContentTimeoutMs?: number;
  onSummarizeRequested?: (capture: FinishedCapture) => unknown;
  getAutoCaptureMode?: () => unknown;
  getMeetingContext?: () => Partial<MeetingContext> | null;
  panelEnabled?: boolean;
  /** "ask" lets the host decide whether a capture ends with its call. */
  callEndAction?: 'stop' | 'ask';
}

/** The agent program, which detects calls on this computer. */
export interface AgentProcess {
  start(): Promise<void>;
  stop(): void;
  /** Returns true when the command was written. */
  send(command: string, payload: object): boolean;
  requestSnapshot(): boolean;
  getStatus(): { isRunning: boolean; degradedReason: string };
}

/** Decides when a detected call shows a toast. */
export interface DetectionGate {
  handleAgentUpdate(payload: unknown): void;
  handleSystemResume(): void;
  setLoggedIn(isLoggedIn: boolean): void;
  /** Returns true when the toast was shown. */
  promptForMeeting(options?: { suppressDetectionMs?: unknown }): boolean;
  /** Called when a new agent starts. It must report an idle computer or a certain call before a toast can open. */
  agentStarts(): void;
  stop(): void;
  state: {
    isLoggedIn: boolean;
    /** True when the current call was already offered. */
    gateShown: boolean;
    callActive: boolean;
    /** True while the gate must stay closed until the confidence drops. */
    awaitDrop: boolean;
    lowCount: number;
    /** In lower case. */
    lastMatchedApp: string;
  };
}

/** Detects the end of the call during a capture. */
export interface CallEndDetector {
  trackEvidence(update: AgentUpdate): void;
  evaluateCallEnd(previous: AgentUpdate, current: AgentUpdate): void;
  checkWallClockCallEnd(): void;
  gateResetFallback(): void;
  /** Called when another person in the call speaks. */
  hearOthers(): void;
  /** Called when a suggested end was wrong. */
  watchAgain(): void;
  /** Called when a capture begins, or continues without its call. */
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

/** A finished capture, as the host receives it. */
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
  /** Lines of the transcript. */
  lines: string[];
}

/** Stores notes in the user's documents folder, if the host wants that. */
export interface NoteKeeper {
  keepLine(note: LocalNote, line: TranscriptLine): void;
  /** Shows the note in the panel. */
  show(note: LocalNote): void;
  /** Returns the note of the calendar event that begins now. */
  findCurrentNote(): Promise<LocalNote | null>;
  /** Closes the window with the list of notes. */
  close(): void;
}

export interface CaptureControl {
  /** `note` returns the note for the capture. It is called only when the capture really begins. */
  triggerZozuriCapture(options: {
    inactive?: boolean;
    force?: boolean;
    preserveCurrentNoteDir?: boolean;
    note?: () => LocalNote;
  }): unknown;
  /** Continues an earlier note. Returns false while a capture is running. */
  openNote(note: LocalNote): boolean;
  /** Returns the note of the current or last meeting. */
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
    /** In `steadyTime`. */
    startedAt: number | null;
    /** True while the end of a stopped meeting is still being transcribed. */
    isWritingDown: boolean;
    segments: number;
  };
  getSessionSegments(): SessionSegment[];
  /** Returns true when the text belongs to the current or last meeting. */
  handleTranscript(chunk: TranscriptEvent): boolean;
  /** Starts the transcription of a running capture that has none. Returns true when that worked. */
  startTranscription(): Promise<boolean>;
  /** Tells the main page to open the microphone. Also needed when the page was reloaded during a capture. */
  askPageForSound(): void;
  state: {
    stats: {
      active: boolean;
      agentRestarts: number;
      /** The last message to the agent about the app's own microphone. */
      lastHint: { active: boolean; at: number } | null;
    };
  };
}

export interface MeetingToast {
  open(options: { autoCloseMs: number; mode: AutoCaptureMode }): void;
  /** Also clears `autoCloseTimer`. */
  closeZozuriNotification(): void;
  isOpen(): boolean;
  state: { autoCloseTimer: NodeJS.Timeout | null };
}

/** Called when the user closes the panel. */
export type CloseGuard = () => Promise<'close' | 'keep-open'>;

/** Where a capture is shown: a panel, or an invisible session that is only open or closed. */
export interface CaptureSession {
  /** With `inactive`, the panel doesn't take the keyboard focus. */
  open(options?: { inactive?: boolean }): void;
  close(): void;
  isOpen(): boolean;
  getWindow(): BrowserWindow | null;
  bringToFront(options: { inactive: boolean }): void;
  setCloseGuard(guard: CloseGuard | null): void;
  allowNextClose(): void;
  /** Asks the page for the user's texts. */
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

/** Shared by the parts of the agent manager. They call each other only through this object. */
export interface ManagerContext {
  readonly options: AgentManagerOptions;
  readonly platform: NodeJS.Platform;
  /** Writes to the host's log. Objects are written as JSON. */
  log(level: LogLevel, ...parts: unknown[]): void;
  emit<Name extends keyof ZozuriEvents>(event: Name, ...values: ZozuriEvents[Name]): void;
  sendToMain(channel: string, payload?: unknown): void;
  sendToAgent(command: string, payload: object): boolean;
  /** Removed when the manager stops. */
  listen(channel: string, listener: (event: IpcMainEvent, ...values: unknown[]) => void): void;
  /** Removed when the manager stops. */
  answer(channel: string, handler: (payload: unknown) => unknown): void;
  /** File in which the library stores the user's settings. */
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
  notes: NoteKeeper;
}
