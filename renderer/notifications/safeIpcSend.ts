import { log } from '../foundation/log/log';
import { platform } from '../foundation/platform/platform';

/** A notice that can't be sent must not stop the work that it is about. */
export function safeIpcSend(channel: string, payload: unknown): void {
  try {
    platform.ipc.send(channel, payload);
  } catch (failure) {
    log.error(`[tarnisRealtime notify safeIpcSend] ${channel}`, (failure as Error)?.message);
  }
}
