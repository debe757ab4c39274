import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';

const SILENCE_MS = 30_000;

let restart: () => void = () => {};
let timer: ReturnType<typeof setInterval> | undefined;

/** Restarts the companion if it sends nothing for 30 seconds, and repeats this until it does. */
export function armRestartTimer(): void {
  clearInterval(timer);
  timer = setInterval(() => {
    try {
      restart();
    } catch (error) {
      hostLog.error(`[notificationExeTimerStart] : ${stackOf(error)}`);
    }
  }, SILENCE_MS);
  timer.unref();
}

export function notificationExeTimerStart(onSilence: () => void): void {
  restart = onSilence;
  armRestartTimer();
}
