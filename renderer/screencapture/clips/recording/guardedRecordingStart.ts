import { log } from '../../../foundation/log/log';

/** The user's commands while a recording is starting or stopping. */
export interface PendingCommands {
  /** True while a recording is starting and can't be stopped yet. */
  inFlight: boolean;
  stopRequested: boolean;
  /** True when the current recording must be discarded. */
  discardRequested: boolean;
  /** True when a new recording must start after the current one has ended. */
  restartRequested: boolean;
  /** True when the user's last command was Pause. If the recording is still starting, it pauses as soon as it runs. */
  pauseRequested: boolean;
}

export const noPendingCommands = (): PendingCommands => ({
  inFlight: false,
  stopRequested: false,
  discardRequested: false,
  restartRequested: false,
  pauseRequested: false,
});

/** Starts a recording. If the user stops it during the start, the recording stops as soon as it runs. */
export async function guardedRecordingStart(wishes: PendingCommands, start: () => Promise<void>): Promise<void> {
  // Forgets the commands for the previous recording. If the user clicked Discard just after that recording had ended,
  // the new one would otherwise be discarded.
  const { pauseRequested } = wishes;
  Object.assign(wishes, noPendingCommands(), { inFlight: true, pauseRequested });
  try {
    await start();
  } catch (failure) {
    if (wishes.stopRequested) {
      Object.assign(wishes, { stopRequested: false, discardRequested: false, restartRequested: false });
    }
    throw failure;
  } finally {
    wishes.inFlight = false;
  }
}

/** Stops the recording. If it is still starting, stops it as soon as it runs. */
export function stopWhenRunning(wishes: PendingCommands, stop: () => void): void {
  if (wishes.inFlight) {
    wishes.stopRequested = true;
    log.info('[Clips] stop pressed while the recording is starting — applying it once up');
  }
  stop();
}
