import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';

/** Thrown when a request breaks the rules of the bridge. Only its message is logged, without the stack. */
export class Refusal extends Error {}

export function logBridgeFailure(name: string, error: unknown): void {
  hostLog.error(`[preload ${name}] ${error instanceof Refusal ? error.message : stackOf(error)}`);
}
