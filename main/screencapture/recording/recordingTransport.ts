import { type BrowserWindow, type Rectangle, type WebContents, webContents } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import type { RecordingCommand } from '../../../common/captureRecords';
import { hostLog } from '../../hostLog';
import { onAskerGone } from '../windows/onAskerGone';

type RecordingSurface = 'overlay' | 'bar';
/** What a shortcut or the tray may ask of a recording. */
type RemoteCommand = 'pause' | 'resume' | 'stop';

interface Transport {
  /** Where the person controls the recording. */
  surface: RecordingSurface;
  /** The id of the page that records. */
  ownerId: number;
  overlayWindow?: BrowserWindow;
  /** Passes a command on to the owner, and ends the overlay when the recording ends. */
  command?: (command: RecordingCommand) => void;
  /** Takes the controls away: they would go on counting a recording that nobody makes. */
  removeControls?: () => void;
}

/** Which page records, if any: commands reach it alone. */
let transport: Transport | null = null;
let stopWatching: () => void = () => {};
let tellState: (recording: boolean) => void = () => {};
let getBarWindow: () => BrowserWindow | null = () => null;

const barCommands: Record<RemoteCommand, string> = {
  pause: channels.recordingBarPauseCommand,
  resume: channels.recordingBarResumeCommand,
  stop: channels.recordingBarStopCommand,
};

export function setScreenRecordingStateListener(listener: (recording: boolean) => void): void {
  tellState = listener;
}

/** The bar's window is the bar's own affair; what it must hear is sent from here. */
export function setRecordingBarGetter(getter: () => BrowserWindow | null): void {
  getBarWindow = getter;
}

function report(recording: boolean): void {
  try {
    tellState(recording);
  } catch (error) {
    hostLog.error('[screencapture] screen-recording listener threw', error);
  }
}

export function isScreenRecordingActive(): boolean {
  return transport !== null;
}

/** Where the person sees the controls of the running recording. */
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

/** For the page that records, when its recording ended without a command. */
export function removeRecordingControls(ownerId: number): void {
  if (transport?.ownerId === ownerId) transport.removeControls?.();
}

/** A page that is gone records no more, and could not say so. */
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
  return onAskerGone(owner, onGone);
}

export function sendToRecordingOwner(channel: string): void {
  const owner = transport && webContents.fromId(transport.ownerId);
  if (owner && !owner.isDestroyed()) owner.send(channel);
}

function sendTo(win: BrowserWindow | null | undefined, channel: string, payload: unknown): void {
  if (win && !win.isDestroyed()) win.webContents.send(channel, payload);
}

/** Whether a running recording took the command. */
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

/** The level of the microphone, of the page that records and no other. */
export function relayMicrophoneLevel(sender: WebContents, level: unknown): void {
  if (transport?.ownerId !== sender.id) return;
  for (const win of [getBarWindow(), transport.overlayWindow]) sendTo(win, channels.recordingBarMicLevel, level);
}
