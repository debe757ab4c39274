import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';

const SILENCE_MS = 30_000;

let restart: () => void = () => {};
let timer: ReturnType<typeof setInterval> | undefined;

/** A companion that says nothing for so long is taken for gone, and started again until it speaks. */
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
