import { log } from '../../../foundation/log/log';

/** What the person asked for while a recording was starting or ending. */
export interface RecordingWishes {
  /** A start is on its way: nothing can be stopped yet. */
  inFlight: boolean;
  stopRequested: boolean;
  /** The recording that ends next is thrown away. */
  discardRequested: boolean;
  /** After that, a new one begins. */
  restartRequested: boolean;
  /** The last word was a pause: a recording that is still starting rests at once. */
  pauseRequested: boolean;
}

export const noWishes = (): RecordingWishes => ({
  inFlight: false,
  stopRequested: false,
  discardRequested: false,
  restartRequested: false,
  pauseRequested: false,
});

/** Runs a start, during which a stop waits. One that fails takes along what was asked for meanwhile. */
export async function guardedRecordingStart(wishes: RecordingWishes, start: () => Promise<void>): Promise<void> {
  // A press that was meant for an earlier recording, which had just ended by itself, must not cost this one.
  const { pauseRequested } = wishes;
  Object.assign(wishes, noWishes(), { inFlight: true, pauseRequested });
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

/** Stops at once, or as soon as there is something to stop. */
export function stopWhenRunning(wishes: RecordingWishes, stop: () => void): void {
  if (wishes.inFlight) {
    wishes.stopRequested = true;
    log.info('[Clips] stop pressed while the recording is starting — applying it once up');
  }
  stop();
}
