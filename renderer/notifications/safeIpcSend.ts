import { log } from '../foundation/log/log';
import { platform } from '../foundation/platform/platform';

/** Logs an error instead of throwing it, so that a failed notification does not stop the caller. */
export function safeIpcSend(channel: string, payload: unknown): void {
  try {
    platform.ipc.send(channel, payload);
  } catch (failure) {
    log.error(`[tarnisRealtime notify safeIpcSend] ${channel}`, (failure as Error)?.message);
  }
}
