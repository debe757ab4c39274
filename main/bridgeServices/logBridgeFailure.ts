import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';

/** A request of a page that the bridge's rules forbid; only its message is worth a line. */
export class Refusal extends Error {}

export function logBridgeFailure(name: string, error: unknown): void {
  hostLog.error(`[preload ${name}] ${error instanceof Refusal ? error.message : stackOf(error)}`);
}
