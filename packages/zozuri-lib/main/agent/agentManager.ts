/*
 * Assembles the meeting assistant from its parts and returns the functions with which the host
 * controls it. The parts don't import each other's state but share one `context`, through which
 * they log, send messages, register channels and reach one another. They are created in a fixed
 * order, with the agent process last, and the process is launched only by `start`. Channels
 * registered through the context are remembered, so that `stop` can remove them.
 */
import { join } from 'node:path';
import { app, ipcMain } from 'electron';
import { zozuriChannels as ownChannels } from '../../../../common/zozuri/zozuriChannels';
import { handleCalendarRequest } from '../calendar/getCalendarEvents';
import { createHeadlessCaptureSession } from '../capture/createHeadlessCaptureSession';
import { createNoteHandlers } from '../notes/createNoteHandlers';
import { createMeetingToast } from '../toast/createMeetingToast';
import { createZozuriPanelManager } from '../windows/createZozuriPanelManager';
import { createCallEndDetector } from './callEnd/createCallEndDetector';
import { normalizeAgentUpdate } from './callSignal';
import { createCaptureControl } from './capture/createCaptureControl';
import { createAgentProcess } from './createAgentProcess';
import { createDetectionGate } from './gate/createDetectionGate';
import type {
  AgentManagerOptions,
  CaptureControl,
  CaptureSession,
  ManagerContext,
  MeetingToast,
} from './managerContext';

/**
 * Functions that create the parts of the manager, called in this order. While one runs, `context` contains only the
 * parts that were created before.
 */
interface ManagerParts {
  createSurface(context: ManagerContext): CaptureSession;
  createCapture(context: ManagerContext): CaptureControl;
  createToast(context: ManagerContext): MeetingToast;
}

/**
 * Used unless the caller passes other parts.
 */
const usualParts: ManagerParts = {
  createSurface({ options, log, emit, listen }) {
    // Only an explicit `false` turns the panel off; a missing option keeps it. The session without
    // a panel still reports its opening and closing as events.
    if (options.panelEnabled === false) {
      return createHeadlessCaptureSession((isOpen) => emit(isOpen ? 'session:open' : 'session:close'));
    }
    return createZozuriPanelManager({
      // The panel passes only values, so the level is added here.
      log: (...values) => log('log', ...values),
      listen,
      ...(options.panelHtmlPath && { htmlPath: options.panelHtmlPath }),
      ...(options.repairDock && { ensureDockVisible: options.repairDock }),
    });
  },
  createCapture: createCaptureControl,
  createToast: createMeetingToast,
};

/**
 * Manages the agent, the program that detects calls. Offers to take notes of a call, and records it. A stopped manager
 * can't start again.
 */
export function createCallSignalAgentManager(options: AgentManagerOptions, parts = usualParts) {
  // Names of the channels registered through `listen` and, below, `handle`. A part that used
  // `ipcMain` directly would leave its listener behind after `stop`.
  const channels = new Set<string>();
  const requests = new Set<string>();

  // Still incomplete, which the cast at the end hides from the compiler. The functions read
  // `context` when they are called, so they may mention parts that are created further down, but a
  // part must not use a later one while it is being created.
  const context = {
    options,
    platform: process.platform,
    // Joins the values with spaces and writes all but strings as JSON: `'state', { a: 1 }` becomes
    // `state {"a":1}`.
    log(level, ...values) {
      const message = values.map((value) => (typeof value === 'string' ? value : JSON.stringify(value))).join(' ');
      // Prints nothing if the host has its own log, because the host receives each message through the `log` event.
      if (!options.log) console[level](message);
      context.emit('log', { level, message });
    },
    emit: (event, ...values) => void options.eventBus?.emit(event, ...values),
    sendToMain(channel, payload) {
      // Without a usable window, the message is dropped. The check is made for each message,
      // because the window can be destroyed while the manager is running.
      const { mainWindow } = options;
      if (mainWindow && !mainWindow.isDestroyed()) mainWindow.webContents.send(channel, payload);
    },
    sendToAgent: (command, payload) => context.process.send(command, payload),
    listen(channel, listener) {
      channels.add(channel);
      ipcMain.on(channel, listener);
    },
    handle(channel, handler) {
      requests.add(channel);
      // Electron allows one handler per channel and throws an error for a second, so an earlier
      // one is removed first.
      ipcMain.removeHandler(channel);
      ipcMain.handle(channel, (_event, payload) => handler(payload));
    },
    settingsPath: () => options.settingsPath ?? join(app.getPath('userData'), 'zozuri-settings.json'),
    // Asks the host each time, so a changed setting applies without a restart. A missing function,
    // an unknown value or an error all lead to `prompt`, which never records without asking.
    autoCaptureMode() {
      try {
        const mode = options.getAutoCaptureMode?.();
        return mode === 'off' || mode === 'auto' ? mode : 'prompt';
      } catch {
        return 'prompt';
      }
    },
    previous: normalizeAgentUpdate(),
    current: normalizeAgentUpdate(),
  } as ManagerContext;
  // The order matters, because each part may use the earlier ones while it is created. The
  // constants below can be taken from the context only after the last step.
  context.surface = parts.createSurface(context);
  context.capture = parts.createCapture(context);
  context.toast = parts.createToast(context);
  context.notes = createNoteHandlers(context);
  context.callEnd = createCallEndDetector(context);
  context.gate = createDetectionGate(context);
  context.process = createAgentProcess(context);
  const { surface, capture, gate, toast } = context;
  context.listen(ownChannels.getCalendarEvents, (event) => void handleCalendarRequest(event));

  return {
    start: context.process.start,
    // Closes the gate first, so that no new offer appears during the stop. The capture ends while
    // the agent can still be told about it, and the process is stopped last. The listeners removed
    // here are registered only at creation, so this manager can't be used again.
    stop() {
      gate.stop();
      toast.closeZozuriNotification();
      capture.stopZozuriCapture({ reason: 'shutdown' });
      for (const channel of channels) ipcMain.removeAllListeners(channel);
      for (const channel of requests) ipcMain.removeHandler(channel);
      // Announces that the following `close` is intended, so it has to come first.
      surface.allowNextClose();
      surface.close();
      context.notes.close();
      context.process.stop();
    },
    getStatus() {
      // Combines the state of the process with the last update. Before the first update, state and
      // confidence are the defaults of `normalizeAgentUpdate`.
      const { isRunning, degradedReason } = context.process.getStatus();
      const { ts, state, confidence } = context.current;
      return { running: isRunning, lastUpdateTs: ts, degradedReason, lastState: state, confidence };
    },
    requestSnapshot: context.process.requestSnapshot,
    handleTranscript: capture.handleTranscript,
    startTranscription: capture.startTranscription,
    watchCallAgain: context.callEnd.watchAgain,
    watchNextCall: context.callEnd.clear,
    handleSystemResume: gate.handleSystemResume,
    // Opens or closes the gate for offers. The page is asked for sound only after a sign-in, once
    // the gate is open.
    setLoggedIn(isLoggedIn: boolean) {
      gate.setLoggedIn(isLoggedIn);
      if (isLoggedIn) capture.askPageForSound();
    },
    stopCapture: capture.stopZozuriCapture,
    startCapture: capture.startCapture,
    pauseCapture: capture.pauseCapture,
    resumeCapture: capture.resumeCapture,
    finishCapture: capture.finishCapture,
    endCaptureSession: capture.endCaptureSession,
    getCaptureState: capture.getCaptureState,
    getSessionSegments: capture.getSessionSegments,
    promptForMeeting: gate.promptForMeeting,
    offerCallAgain: gate.offerCallAgain,
    isZozuriPanelOpen: surface.isOpen,
    sendToPanel: surface.sendToPanel,
  };
}
