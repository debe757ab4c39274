import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';

const SILENCE_MS = 30_000;

let restart: () => void = () => {};
let timer: ReturnType<typeof setInterval> | undefined;

/**
 * Restarts the notification companion, the program that shows toasts on Windows, whenever it has sent no ping for 30
 * seconds. Must be called again after each ping.
 */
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
