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
    /** Whether what is said from now on is written down, under the capture's number. */
    startCapture?(capture: number): unknown;
    /** Settles when the last words are written down. */
    stopCapture?(): unknown;
    setPaused?(isPaused: boolean): void;
    releaseNativeMic?(): void;
  };
  /** Where the library keeps the person's choices. */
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
  /** For a host with windows of its own in that corner. */
  onToastPlaced?: (toast: BrowserWindow) => void;
  /** Some systems take the application's icon out of their dock when a floating window shows or goes. */
  repairDock?: () => void;
  localSaveEnabled?: boolean;
  /** Whether the end of a call does anything. */
  autoStopEnabled?: boolean;
  callEndFinalizeEnabled?: boolean;
  callEndFlushWaitMs?: number;
  panelContentTimeoutMs?: number;
  onSummarizeRequested?: (capture: FinishedCapture) => unknown;
  getAutoCaptureMode?: () => unknown;
  getMeetingContext?: () => Partial<MeetingContext> | null;
  panelEnabled?: boolean;
  /** "ask" leaves it to the host whether a capture ends with its call. */
  callEndAction?: 'stop' | 'ask';
}

/** The agent program that watches the machine for calls. */
export interface AgentProcess {
  start(): Promise<void>;
  stop(): void;
  /** Whether the command was written. */
  send(command: string, payload: object): boolean;
  requestSnapshot(): boolean;
  getStatus(): { isRunning: boolean; degradedReason: string };
}

/** Decides when a call becomes a toast. */
export interface DetectionGate {
  handleAgentUpdate(payload: unknown): void;
  handleSystemResume(): void;
  setLoggedIn(isLoggedIn: boolean): void;
  /** Whether the toast was shown. */
  promptForMeeting(options?: { suppressDetectionMs?: unknown }): boolean;
  /** A new agent has seen nothing yet: it must show an idle machine, or an evident call, before anything opens. */
  agentStarts(): void;
  stop(): void;
  state: {
    isLoggedIn: boolean;
    /** The gate has opened for the current call. */
    gateShown: boolean;
    callActive: boolean;
    /** The gate may not open again before the confidence falls. */
    awaitDrop: boolean;
    lowCount: number;
    /** In lower case. */
    lastMatchedApp: string;
  };
}

/** Notices that the call of a running capture is over. */
export interface CallEndDetector {
  trackEvidence(update: AgentUpdate): void;
  evaluateCallEnd(previous: AgentUpdate, current: AgentUpdate): void;
  checkWallClockCallEnd(): void;
  gateResetFallback(): void;
  /** Another person in the call is speaking. */
  hearOthers(): void;
  /** The end of the call that was suggested was none. */
  watchAgain(): void;
  /** For a capture that begins now, or goes on without its call. */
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

/** A finished capture, as the host takes it over. */
export interface FinishedCapture {
  transcript: string;
  notes: string;
  promptType: string;
  durationSec: number | null;
  segments: SessionSegment[];
  templateId: string | null;
}

/** What is kept of a meeting in the person's own documents. */
export interface LocalNote {
  folder: string | null;
  /** The lines of the note's transcript. */
  lines: string[];
}

/** Keeps meetings in the person's own documents, where the host wants that. */
export interface NoteKeeper {
  keepLine(note: LocalNote, line: TranscriptLine): void;
  /** In the panel. */
  show(note: LocalNote): void;
  /** The note of the calendar's meeting that begins now. */
  findCurrentNote(): Promise<LocalNote | null>;
  /** Closes the window that lists the notes. */
  close(): void;
}

export interface CaptureControl {
  /** `note` opens what the capture is to write into, once it is certain that it begins. */
  triggerZozuriCapture(options: {
    inactive?: boolean;
    force?: boolean;
    preserveCurrentNoteDir?: boolean;
    note?: () => LocalNote;
  }): unknown;
  /** Goes on with an earlier note. Not while a capture writes into another. */
  openNote(note: LocalNote): boolean;
  /** Of the meeting that runs, or has run last. */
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
    /** By the steady time. */
    startedAt: number | null;
    /** The last words of a stopped meeting are still to come. */
    isWritingDown: boolean;
    segments: number;
  };
  getSessionSegments(): SessionSegment[];
  /** Whether the text belongs to the meeting that runs, or has run last. */
  handleTranscript(chunk: TranscriptEvent): boolean;
  /** For a capture whose words nobody writes down: whether somebody does now. */
  startTranscription(): Promise<boolean>;
  /** A page that was loaded anew during a capture has no microphone open. */
  askPageForSound(): void;
  state: {
    stats: {
      active: boolean;
      agentRestarts: number;
      /** What the agent was last told of the application's own microphone. */
      lastHint: { active: boolean; at: number } | null;
    };
  };
}

export interface MeetingToast {
  open(options: { autoCloseMs: number; mode: AutoCaptureMode }): void;
  /** Also clears the timer. */
  closeZozuriNotification(): void;
  isOpen(): boolean;
  state: { autoCloseTimer: NodeJS.Timeout | null };
}

/** Asked when the person closes the panel. */
export type CloseGuard = () => Promise<'close' | 'keep-open'>;

/** What a capture shows itself in: a panel, or nothing but the fact that it is open. */
export interface CaptureSession {
  /** Shown without taking the focus when inactive. */
  open(options?: { inactive?: boolean }): void;
  close(): void;
  isOpen(): boolean;
  getWindow(): BrowserWindow | null;
  bringToFront(options: { inactive: boolean }): void;
  setCloseGuard(guard: CloseGuard | null): void;
  allowNextClose(): void;
  /** The page answers with what the person has written. */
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

/** What the parts of the agent manager share. They reach each other through it alone. */
export interface ManagerContext {
  readonly options: AgentManagerOptions;
  readonly platform: NodeJS.Platform;
  /** To the host. Records are written as JSON. */
  log(level: LogLevel, ...parts: unknown[]): void;
  emit<Name extends keyof ZozuriEvents>(event: Name, ...values: ZozuriEvents[Name]): void;
  sendToMain(channel: string, payload?: unknown): void;
  sendToAgent(command: string, payload: object): boolean;
  /** Until the manager stops. */
  listen(channel: string, listener: (event: IpcMainEvent, ...values: unknown[]) => void): void;
  /** Until the manager stops. */
  answer(channel: string, handler: (payload: unknown) => unknown): void;
  /** Where the library keeps the person's choices. */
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
