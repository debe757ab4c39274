import { type BrowserWindow, type Rectangle, type WebContents, webContents } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import type { RecordingCommand } from '../../../common/captureRecords';
import { hostLog } from '../../hostLog';
import { onRequesterGone } from '../windows/onRequesterGone';

type RecordingSurface = 'overlay' | 'bar';
/** Commands that a shortcut or the tray menu can send. */
type RemoteCommand = 'pause' | 'resume' | 'stop';

interface Transport {
  /** The window that shows the controls. */
  surface: RecordingSurface;
  /** ID of the recording page. */
  ownerId: number;
  overlayWindow?: BrowserWindow;
  /** Sends a command to the recording page. The commands "stop" and "discard" also close the overlay. */
  command?: (command: RecordingCommand) => void;
  /** Closes the controls. Their timer would otherwise continue after the recording has ended. */
  removeControls?: () => void;
}

/** The running recording. Commands are sent only to its page. */
let transport: Transport | null = null;
let stopWatching: () => void = () => {};
let stateListener: (recording: boolean) => void = () => {};
let getBarWindow: () => BrowserWindow | null = () => null;

const barCommands: Record<RemoteCommand, string> = {
  pause: channels.recordingBarPauseCommand,
  resume: channels.recordingBarResumeCommand,
  stop: channels.recordingBarStopCommand,
};

export function setScreenRecordingStateListener(listener: (recording: boolean) => void): void {
  stateListener = listener;
}

export function setRecordingBarGetter(getter: () => BrowserWindow | null): void {
  getBarWindow = getter;
}

function report(recording: boolean): void {
  try {
    stateListener(recording);
  } catch (error) {
    hostLog.error('[screencapture] screen-recording listener threw', error);
  }
}

export function isScreenRecordingActive(): boolean {
  return transport !== null;
}

/** Position of the recording's controls on the screen. Null when there are none. */
export function recordingControlsBounds(): Rectangle | null {
  const win = transport?.overlayWindow ?? getBarWindow();
  return win && !win.isDestroyed() ? win.getBounds() : null;
}

export function claimRecordingTransport(claim: Transport): void {
  const wasActive = transport !== null;
  transport = claim;
  const { surface, ownerId } = claim;
  hostLog.info('[screencapture] recording transport claimed', { surface, ownerId });
  stopWatching();
  stopWatching = watchOwner(claim);
  if (!wasActive) report(true);
}

export function releaseRecordingTransport(surface: RecordingSurface): void {
  if (transport?.surface !== surface) return;
  transport = null;
  stopWatching();
  hostLog.info('[screencapture] recording transport released', { surface });
  report(false);
}

/** Closes the controls when the recording page has ended the recording without a command. */
export function removeRecordingControls(ownerId: number): void {
  if (transport?.ownerId === ownerId) transport.removeControls?.();
}

/**
 * If the recording page closes, crashes or navigates away, it can't report the end of the recording. The host then
 * closes the controls itself.
 */
function watchOwner({ ownerId, surface }: Transport): () => void {
  const owner = webContents.fromId(ownerId);
  if (!owner || owner.isDestroyed()) return () => {};
  const onGone = () => {
    if (transport?.ownerId !== ownerId) return;
    hostLog.info('[screencapture] the recording owner went away — releasing the transport', { surface, ownerId });
    const { removeControls } = transport;
    releaseRecordingTransport(transport.surface);
    removeControls?.();
  };
  return onRequesterGone(owner, onGone);
}

export function sendToRecordingOwner(channel: string): void {
  const owner = transport && webContents.fromId(transport.ownerId);
  if (owner && !owner.isDestroyed()) owner.send(channel);
}

function sendTo(win: BrowserWindow | null | undefined, channel: string, payload: unknown): void {
  if (win && !win.isDestroyed()) win.webContents.send(channel, payload);
}

/** Returns false when there is no recording to control. */
export function dispatchRecordingCommand(command: RemoteCommand): boolean {
  if (!transport) return false;
  const state = command === 'stop' ? null : { isRunning: command === 'resume' };
  if (transport.surface === 'overlay') {
    const { overlayWindow, command: run } = transport;
    if (!run) return false;
    run(command);
    if (state) sendTo(overlayWindow, channels.recordingOverlayState, state);
  } else {
    sendToRecordingOwner(barCommands[command]);
    if (state) sendTo(getBarWindow(), channels.recordingBarState, state);
  }
  return true;
}

/** Shows the microphone level in the controls. Only the recording page may send it. */
export function relayMicrophoneLevel(sender: WebContents, level: unknown): void {
  if (transport?.ownerId !== sender.id) return;
  for (const win of [getBarWindow(), transport.overlayWindow]) sendTo(win, channels.recordingBarMicLevel, level);
}
