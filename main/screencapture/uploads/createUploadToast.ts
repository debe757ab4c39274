import { app, type BrowserWindow } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import type { QuickSaveNotice } from '../../../common/captureRecords';
import { MINUTE_MS } from '../../../common/durations';
import { hostLog } from '../../hostLog';
import { repairDock } from '../../sideWindows/repairDock';
import { fromWindow, noPayload, onCapture } from '../captureHost';
import { raiseWindow } from '../windows/raiseWindow';
import { openToastWindow } from './openToastWindow';
import type { QuickSaveOutcome } from './quickSaveNotice';
import { isFinal, nextToastState, toastView, type UploadToastEvent, type UploadToastState } from './uploadToastState';

const FRAME_MS = 100;
const COPIED_MS = 5000;
const FAILED_MS = 8000;
const LONGEST_SILENCE_MS = 16 * MINUTE_MS;
const AFTER_DEACTIVATION_MS = 50;

interface Options {
  translate: (key: string) => string;
  getMainWindow: () => BrowserWindow | null;
  /** Called with the result of an upload when the toast can't show it. */
  fallback: (notice: QuickSaveOutcome) => void;
}

interface UploadToast {
  /** Called when the main window reports that an upload has begun, ended or failed, or that its link was copied. */
  notice(notice: QuickSaveNotice): void;
  progress(id: string, loaded: number, total: number): void;
  /** Called when the whole file has been sent. */
  sent(id: string): void;
}

/** The toast's window. Its page can receive messages only when `isLoaded` is true. */
let shown: { win: BrowserWindow; isLoaded: boolean } | null = null;

export const isUploadToastWindow = (win: BrowserWindow): boolean => shown?.win === win;

/** Creates the toast that shows the progress and the result of one upload in a corner of the screen. */
export function createUploadToast({ translate, getMainWindow, fallback }: Options): UploadToast {
  let state: UploadToastState | null = null;
  /** The result of the upload, if it is known before the toast's window has loaded. */
  let waiting: QuickSaveOutcome | null = null;
  let lastFrameAt = 0;
  let frameTimer: NodeJS.Timeout | undefined;
  let closeTimer: NodeJS.Timeout | undefined;
  let silenceTimer: NodeJS.Timeout | undefined;

  const loadedWindow = () => (shown?.isLoaded && !shown.win.isDestroyed() ? shown.win : null);

  function reshow(reason: string): void {
    const win = loadedWindow();
    if (!win || win.isVisible()) return;
    hostLog.info('[recorder/toast] re-showing hidden toast', { reason });
    win.showInactive();
  }

  function sendFrame(): void {
    clearTimeout(frameTimer);
    frameTimer = undefined;
    lastFrameAt = Date.now();
    if (!state) return;
    try {
      loadedWindow()?.webContents.send(channels.recorderToastUpdate, toastView(state, translate));
    } catch (error) {
      hostLog.error('[recorder/toast] frame send failed', error);
    }
    reshow('frame');
  }

  /** Limits how often the toast is updated, because progress is reported for each chunk of the file. */
  function sendFrameSoon(): void {
    frameTimer ??= setTimeout(sendFrame, Math.max(lastFrameAt + FRAME_MS - Date.now(), 0)).unref();
  }

  function forgetWindow(): void {
    clearTimeout(frameTimer);
    frameTimer = undefined;
    const win = shown?.win;
    shown = null;
    if (win && !win.isDestroyed()) win.destroy();
    repairDock();
    if (waiting) fallback(waiting);
    waiting = null;
  }

  function close(): void {
    clearTimeout(closeTimer);
    clearTimeout(silenceTimer);
    state = null;
    forgetWindow();
  }

  function feed(event: UploadToastEvent): void {
    const next = nextToastState(state, event);
    if (next === state) return;
    state = next;
    clearTimeout(closeTimer);
    clearTimeout(silenceTimer);
    if (!state) {
      close();
      return;
    }
    silenceTimer = setTimeout(() => {
      hostLog.warn('[recorder/toast] no word on the upload for too long — closing the toast');
      close();
    }, LONGEST_SILENCE_MS).unref();
    if (isFinal(state)) closeTimer = setTimeout(close, state.stage === 'copied' ? COPIED_MS : FAILED_MS).unref();
    if (event.type === 'progress') sendFrameSoon();
    else sendFrame();
  }

  function tellOutcome(notice: QuickSaveOutcome): void {
    const { id, phase, early } = notice;
    if (waiting?.id === id) waiting = null;
    if (state?.id !== id || !shown || shown.win.isDestroyed()) fallback(notice);
    else if (!shown.isLoaded) waiting = notice;
    else if (phase === 'copied') feed({ type: 'copied', id, link: notice.link, early });
    else if (phase === 'failed') feed({ type: 'failed', id, reason: notice.reason, early });
    else feed({ type: 'cancelled', id, early });
  }

  function open(): boolean {
    if (shown && !shown.win.isDestroyed()) return true;
    const win = openToastWindow({
      onLoaded: () => {
        if (shown?.win !== win || !win) return;
        shown.isLoaded = true;
        if (waiting) tellOutcome(waiting);
        win.showInactive();
        sendFrame();
        repairDock();
      },
      // If the toast's page can't be loaded, `fallback` gets the result of the upload.
      onFailed: () => {
        if (shown?.win === win) forgetWindow();
      },
      onClosed: () => {
        if (shown?.win === win) forgetWindow();
      },
    });
    shown = win && { win, isLoaded: false };
    return win !== null;
  }

  onCapture(
    channels.recorderToastClick,
    noPayload,
    () => {
      close();
      raiseWindow(getMainWindow());
    },
    fromWindow(() => shown?.win),
  );

  if (process.platform === 'darwin') {
    app.on('did-resign-active', () => {
      setTimeout(() => state && reshow('app deactivated'), AFTER_DEACTIVATION_MS).unref();
    });
  }

  return {
    notice(notice) {
      const { id, phase } = notice;
      switch (phase) {
        case 'begin':
          if (shown) close();
          if (open()) feed({ type: 'begin', id, kind: notice.kind });
          break;
        case 'link-copied':
          feed({ type: 'link_copied', id, link: notice.link });
          break;
        case 'cancelled':
          if (notice.early) tellOutcome(notice);
          else feed({ type: 'cancelled', id });
          break;
        default:
          tellOutcome(notice);
      }
    },
    progress: (id, loaded, total) => feed({ type: 'progress', id, loaded, total }),
    sent: (id) => feed({ type: 'sent', id }),
  };
}
