/*
 * Keeps at most one panel window for a capture and passes the capture's messages on to its page.
 * Messages go through `sendToPanel`, which queues them until the page reports that it is ready.
 * Closing the window first asks the close guard, if one is set, and the answer may keep the panel
 * open. When a window has closed, the queue and the permission to close start afresh for the next
 * one, but the guard stays set.
 */
import { type BrowserWindow, ipcMain, screen } from 'electron';
import { isPlainObject } from '../../../../common/isRecord';
import { messageOf } from '../../../../common/messageOf';
import { zozuriChannels as channels } from '../../../../common/zozuri/zozuriChannels';
import type { CaptureSession, CloseGuard } from '../agent/managerContext';
import { isAlive, type LibraryWindowOptions, openLibraryWindow, toggleMaximized } from './libraryWindow';

const WIDTH = 500;
const TALLEST = 1100;
const EDGE = 16;
const RAISED_MS = 500;

interface Options extends LibraryWindowOptions {
  ensureDockVisible?: () => void;
  listen?: (channel: string, listener: () => void) => void;
}

/** Manages the panel that shows a capture. The host provides the panel's page. */
export function createZozuriPanelManager({
  ensureDockVisible = () => {},
  listen = (...values) => void ipcMain.on(...values),
  ...options
}: Options = {}): CaptureSession {
  const { log = console.log } = options;
  let win: BrowserWindow | null = null;
  /** Messages that wait until the panel's page is ready. Null once the page is ready. */
  let waiting: [channel: string, payload: unknown][] | null = [];
  // Asked before the panel closes. Null lets it close without a question.
  let guard: CloseGuard | null = null;
  // Lets the `close` event pass without asking the guard. Set once the guard has agreed, or by
  // `allowNextClose`.
  let mayClose = false;

  // The queue is for an open window whose page is still loading. Without a window, the message is
  // dropped, so a hint sent before `open` doesn't appear later.
  function sendToPanel(channel: string, payload?: unknown): void {
    if (!isAlive(win)) return;
    if (waiting) waiting.push([channel, payload]);
    else win.webContents.send(channel, payload);
  }

  // Runs after the panel is shown and after it has closed. An error in the host's callback is just
  // logged, so that it can't interrupt either step.
  function repairDock(): void {
    try {
      ensureDockVisible();
    } catch (error) {
      log(`[zozuri] dock repair failed: ${messageOf(error)}`);
    }
  }

  /**
   * Shows the window above all others for a moment. Otherwise, it could open behind the windows of the app that the
   * user is working in.
   */
  function raise(raised: BrowserWindow): void {
    raised.setAlwaysOnTop(true, 'floating');
    raised.moveTop();
    setTimeout(() => {
      // The panel may be closed within the half second, and calling a method of a destroyed window
      // throws.
      if (!raised.isDestroyed()) raised.setAlwaysOnTop(false);
    }, RAISED_MS);
  }

  function show(opened: BrowserWindow, source: string, inactive: boolean): void {
    log('[window-raise] zozuri-panel:show', { source, inactive });
    if (inactive) opened.showInactive();
    else opened.show();
    try {
      raise(opened);
    } catch (error) {
      log(`[zozuri] could not raise panel on open: ${messageOf(error)}`);
    }
    log(`[zozuri] zozuri panel displayed (${source}, inactive=${inactive})`);
    repairDock();
  }

  // The answer starts as "close", so a guard that throws or rejects doesn't leave the user with a
  // panel that can't be closed. `mayClose` must be set before `close()`, because that call fires
  // the `close` event again and the handler would otherwise ask once more.
  async function askGuard(closing: BrowserWindow, ask: CloseGuard): Promise<void> {
    let answer: Awaited<ReturnType<CloseGuard>> = 'close';
    try {
      answer = await ask();
    } catch (error) {
      log(`[zozuri] close guard failed; closing panel: ${messageOf(error)}`);
    }
    // The window may have been destroyed while the guard was waiting for its answer.
    if (answer !== 'close' || closing.isDestroyed()) return;
    mayClose = true;
    closing.close();
  }

  function forget(): void {
    win = null;
    // The next window loads its page anew, so its messages have to wait again.
    waiting = [];
    mayClose = false;
    repairDock();
  }

  function open({ inactive = false }: { inactive?: boolean } = {}): void {
    if (isAlive(win)) {
      log('[window-raise] zozuri-panel:open(existing)', { inactive });
      if (!inactive) win.focus();
      return;
    }
    const { width, height } = screen.getPrimaryDisplay().workArea;
    // Places the panel at the top right. In a work area of 1280 × 800, x is 764 and the height is
    // 768.
    const place = { x: width - WIDTH - EDGE, y: EDGE, width: WIDTH, height: Math.min(TALLEST, height - 2 * EDGE) };
    const opened = openLibraryWindow({
      ...options,
      name: 'panel',
      page: 'zozuriPanel.html',
      bounds: place,
      maximizeChanged: (isMaximized) => sendToPanel(channels.panelMaximizeChanged, isMaximized),
      show: (shown, source) => show(shown, source, inactive),
      closed: forget,
    });
    win = opened;
    try {
      // On macOS, Electron changes the type of the process for this by default, which can hide the
      // dock for a short time.
      opened.setVisibleOnAllWorkspaces(true, { visibleOnFullScreen: true });
    } catch (error) {
      log(`[zozuri] could not make panel visible on full-screen: ${messageOf(error)}`);
    }
    let isAsking = false;
    opened.on('close', (event) => {
      if (!guard || mayClose) return;
      // The event must be cancelled right away, since the guard answers later. `askGuard` closes
      // the window again if the answer allows it.
      event.preventDefault();
      // Further attempts to close are cancelled too, but don't ask a second time while an answer
      // is pending.
      if (isAsking) return;
      isAsking = true;
      void askGuard(opened, guard).finally(() => {
        isAsking = false;
      });
    });
  }

  function bringToFront({ inactive }: { inactive: boolean }): void {
    if (!isAlive(win)) return;
    log('[window-raise] zozuri-panel:bringToFront', { inactive });
    try {
      // A minimized window is restored before it is shown and raised. With `inactive`, the
      // keyboard focus stays where it is.
      if (win.isMinimized()) win.restore();
      if (inactive) win.showInactive();
      else win.show();
      raise(win);
      if (!inactive) win.focus();
    } catch (error) {
      log(`[zozuri] failed to bring panel to front: ${messageOf(error)}`);
    }
  }

  function close(): void {
    if (isAlive(win)) win.close();
  }

  listen(channels.panelReady, () => {
    log('[zozuri] zozuri panel renderer ready');
    const messages = waiting ?? [];
    // Must come before the loop: `messages` is the same array as `waiting`, so `sendToPanel` would
    // otherwise append to the list that is being read, and the loop wouldn't end. If the page
    // reports again later, there is nothing left to send.
    waiting = null;
    for (const message of messages) sendToPanel(...message);
  });
  listen(channels.panelClose, close);
  listen(channels.panelMinimize, () => {
    if (isAlive(win)) win.minimize();
  });
  listen(channels.panelRestore, () => {
    if (!isAlive(win)) return;
    if (win.isMinimized()) win.restore();
    else win.show();
  });
  listen(channels.panelToggleMaximize, () => toggleMaximized(win));

  return {
    open,
    close,
    bringToFront,
    sendToPanel,
    isOpen: () => isAlive(win),
    getWindow: () => (isAlive(win) ? win : null),
    setCloseGuard(asked) {
      guard = typeof asked === 'function' ? asked : null;
    },
    allowNextClose() {
      // Without an open window this stays false, so the permission can't carry over to a window
      // that is opened later.
      mayClose = isAlive(win);
    },
    requestSave: () => sendToPanel(channels.requestSave, {}),
    setListeningState: (listening, extra = {}) => sendToPanel(channels.panelListening, { listening, ...extra }),
    sendTranscript(event) {
      // Gaps have no text to show. Of the other events, just the fields listed here reach the
      // page, so marks such as `echoStripped` are left out.
      if (event.gap) return;
      const { text, isFinal, source, languages, detectedLanguage, isError, speaker } = event;
      const line = { text, isFinal, source, languages, detectedLanguage, isError, speaker };
      sendToPanel(channels.panelText, line);
    },
    sendHint: (hint) => sendToPanel(channels.panelHint, hint),
    sendMicLevel: (level) => sendToPanel(channels.panelMicrophoneLevel, level),
    sendMicDevices(list) {
      const devices = isPlainObject(list) ? list.devices : null;
      // −1 in the log means that there was no list of devices at all, unlike 0 for an empty one.
      const count = Array.isArray(devices) ? devices.length : -1;
      const panel = `open=${isAlive(win)} rendererReady=${waiting === null}`;
      log(`[zozuri panel] mic devices -> panel: count=${count} ${panel}`);
      sendToPanel(channels.panelMicrophoneDevices, list);
    },
    sendLoadNote: (note) => sendToPanel(channels.panelLoadNote, note),
    sendNotesProcessing: () => sendToPanel(channels.notesProcessing, {}),
    sendNotesResult: (result) => sendToPanel(channels.notesResult, result),
    sendNotesError: (error) => sendToPanel(channels.notesError, error),
    sendTemplatePrefsUpdated: (preferences) => sendToPanel(channels.templatePreferences, preferences),
  };
}
