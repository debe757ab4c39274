import type { BrowserWindow } from 'electron';
import type { MeetingContext, TranscriptionEngineSetting } from '../../common/zozuri/zozuriRecords';
import type { createCallSignalAgentManager, createDeepgramService } from '../../packages/zozuri-lib/main';
import { hostLog } from '../hostLog';
import type { MeetingCapture } from './createMeetingCapture';

export type AgentManager = ReturnType<typeof createCallSignalAgentManager>;

interface RunningAssistant {
  manager: AgentManager;
  service: ReturnType<typeof createDeepgramService>;
}

interface ZozuriState {
  getMainWindow: () => BrowserWindow | null;
  onCaptureStateChange: (active: boolean) => void;
  /** The running capture as people see it; null before the assistant is installed. */
  capture: MeetingCapture | null;
  /** From the page's start to its stop. */
  running: RunningAssistant | null;
  isCaptureActive: boolean;
  /** Somebody speaks into a text box: that is no call. */
  isDictating: boolean;
  /** The program in which the last call was seen. */
  lastMatchedApp: string;
  autoCaptureMode: 'off' | 'prompt' | 'auto';
  language: string;
  vocabulary: readonly string[];
  /** As the tenant has decided for whoever is signed in. */
  engine: TranscriptionEngineSetting | null;
  meetingContext: MeetingContext | null;
}

/** What the main page has set outlives a stop, so that the next start finds it. */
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

/** Messages without a page are dropped: a page that comes asks how things stand. */
export function pushToMainWindow(channel: string, payload?: unknown): void {
  liveMainWindow()?.webContents.send(channel, payload);
}

type Observer = (channel: string, payload: unknown) => void;
const observers = new Set<Observer>();

/** Hears what the main page is told of the running capture. */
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
