import type { BrowserWindow } from 'electron';
import type { MeetingContext, SubmittedMeeting, TranscriptionEngineSetting } from '../../common/zozuri/zozuriRecords';
import type { createCallSignalAgentManager, createDeepgramService } from '../../packages/zozuri-lib/main';
import { hostLog } from '../hostLog';
import type { MeetingCapture } from './createMeetingCapture';

export type AgentManager = ReturnType<typeof createCallSignalAgentManager>;

interface RunningAssistant {
  manager: AgentManager;
  service: ReturnType<typeof createDeepgramService>;
  /** Meetings that were still being transcribed when the assistant was stopped. */
  lastMeetings: SubmittedMeeting[];
}

interface ZozuriState {
  getMainWindow: () => BrowserWindow | null;
  onCaptureStateChange: (active: boolean) => void;
  /** State of the capture, which the windows show. Null until the meeting assistant is installed. */
  capture: MeetingCapture | null;
  /** The running meeting assistant. Set when the page starts it, and null again when the page stops it. */
  running: RunningAssistant | null;
  isCaptureActive: boolean;
  /** True during a dictation. No call is announced then, because the dictation also uses the microphone. */
  isDictating: boolean;
  /** The app in which the last call was detected. */
  lastMatchedApp: string;
  autoCaptureMode: 'off' | 'prompt' | 'auto';
  language: string;
  vocabulary: readonly string[];
  /** The transcription engine that the tenant has chosen for the signed-in user. */
  engine: TranscriptionEngineSetting | null;
  meetingContext: MeetingContext | null;
}

/**
 * State of the meeting assistant. When the assistant stops, the settings from the main page stay for its next start.
 */
export const zozuriState: ZozuriState = {
  getMainWindow: () => null,
  onCaptureStateChange: () => {},
  capture: null,
  running: null,
  isCaptureActive: false,
  isDictating: false,
  lastMatchedApp: '',
  autoCaptureMode: 'prompt',
  language: 'en',
  vocabulary: [],
  engine: null,
  meetingContext: null,
};

export function liveMainWindow(): BrowserWindow | null {
  const win = zozuriState.getMainWindow();
  return win && !win.isDestroyed() ? win : null;
}

/**
 * Sends a message to the main page. Without a main window, the message is dropped, because a new page requests the
 * current state itself.
 */
export function pushToMainWindow(channel: string, payload?: unknown): void {
  liveMainWindow()?.webContents.send(channel, payload);
}

type Observer = (channel: string, payload: unknown) => void;
const observers = new Set<Observer>();

/** Calls the observer for each event of the capture. Returns a function that removes the observer. */
export function observeZozuriCapture(observer: Observer): () => void {
  observers.add(observer);
  return () => void observers.delete(observer);
}

export function pushCaptureEvent(channel: string, payload?: unknown): void {
  pushToMainWindow(channel, payload);
  for (const observer of observers) {
    try {
      observer(channel, payload);
    } catch (error) {
      hostLog.error('[zozuri] capture observer threw', error);
    }
  }
}

export function setCaptureActive(active: boolean): void {
  if (zozuriState.isCaptureActive === active) return;
  zozuriState.isCaptureActive = active;
  hostLog.info(`[zozuri] capture state → ${active ? 'ACTIVE (recording)' : 'idle'}`);
  try {
    zozuriState.onCaptureStateChange(active);
  } catch (error) {
    hostLog.error('[zozuri] onCaptureStateChange threw', error);
  }
}
