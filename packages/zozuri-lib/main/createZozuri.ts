/*
 * Joins the capture service, the event bus and the agent manager behind one object. The service
 * and the bus exist from the beginning, but the manager is created by the first start or
 * startCapture, because it needs the main window. Transcripts flow from the service to the
 * manager, while audio levels go straight to the bus. Until the manager exists, methods that
 * merely forward to it do nothing or return idle values.
 */
import type { BrowserWindow } from 'electron';
import { createCallSignalAgentManager } from './agent/agentManager';
import type { AgentManagerOptions } from './agent/managerContext';
import type { CaptureEngineOptions } from './capture/captureOptions';
import { createDeepgramService } from './capture/createDeepgramService';
import { ZozuriEventBus } from './ZozuriEventBus';

type Manager = ReturnType<typeof createCallSignalAgentManager>;

/**
 * createZozuri makes the service and the bus itself, so they aren't among the host's options.
 */
interface ZozuriOptions
  extends Omit<AgentManagerOptions, 'deepgramService' | 'eventBus'>,
    Pick<CaptureEngineOptions, 'onPermissionNeeded' | 'onTranscriptionUnavailable'> {}

/**
 * A function, so that each call puts the current time in lastUpdateTs.
 */
const idleStatus = () => ({
  running: false,
  lastState: 'inactive',
  confidence: 0,
  lastUpdateTs: Date.now(),
  degradedReason: '',
});
const idleCapture = {
  active: false,
  paused: false,
  sessionOpen: false,
  startedAt: null,
  isWritingDown: false,
  segments: 0,
};

/** The whole meeting assistant as one object, for apps that don't combine its parts themselves. */
export function createZozuri({ onPermissionNeeded, onTranscriptionUnavailable, ...options }: ZozuriOptions = {}) {
  const eventBus = new ZozuriEventBus();
  let { mainWindow } = options;
  let manager: Manager | null = null;

  const deepgramService = createDeepgramService({
    ...(options.log && { log: options.log }),
    ...(onPermissionNeeded && { onPermissionNeeded }),
    ...(onTranscriptionUnavailable && { onTranscriptionUnavailable }),
    // The manager is looked up at each call, since it is created after this service. A transcript
    // that arrives earlier is dropped.
    onTranscript: (event) => manager?.handleTranscript(event),
    onCaptureStop: () => manager?.stopCapture({ reason: 'unspecified' }),
    onAudioLevel: (event) => void eventBus.emit('capture:level', event),
  });

  function theManager(): Manager {
    if (!mainWindow) {
      const remedy = 'Pass it to createZozuri(...) or call setMainWindow(...) first.';
      throw new Error(`createZozuri: mainWindow is required before start(). ${remedy}`);
    }
    // Later calls return the same manager. It receives the window only here, so setMainWindow must
    // be called before.
    manager ??= createCallSignalAgentManager({ ...options, mainWindow, deepgramService, eventBus });
    return manager;
  }

  return {
    on: eventBus.on.bind(eventBus),
    off: eventBus.off.bind(eventBus),
    once: eventBus.once.bind(eventBus),
    setMainWindow(win: BrowserWindow): void {
      mainWindow = win;
    },
    // Being async, this turns the error about a missing window into a rejected promise, whereas
    // startCapture throws it directly.
    start: async () => theManager().start(),
    stop: () => manager?.stop(),
    getStatus: () => manager?.getStatus() ?? idleStatus(),
    requestSnapshot: () => void manager?.requestSnapshot(),
    handleSystemResume: () => manager?.handleSystemResume(),
    setLoggedIn: (isLoggedIn: boolean) => manager?.setLoggedIn(isLoggedIn),
    isZozuriPanelOpen: () => manager?.isZozuriPanelOpen() ?? false,
    startCapture: (wanted?: Parameters<Manager['startCapture']>[0]) => theManager().startCapture(wanted),
    pauseCapture: () => manager?.pauseCapture() ?? false,
    resumeCapture: () => manager?.resumeCapture() ?? false,
    finishCapture: async () => manager?.finishCapture(),
    endCaptureSession: () => manager?.endCaptureSession(),
    getCaptureState: () => manager?.getCaptureState() ?? idleCapture,
    promptForMeeting: (wanted?: Parameters<Manager['promptForMeeting']>[0]) =>
      manager?.promptForMeeting(wanted) ?? false,
  };
}
