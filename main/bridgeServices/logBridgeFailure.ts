import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';

/** Thrown when a page asks for something that isn't allowed. The log shows only the message, without the stack. */
export class Refusal extends Error {}

export function logBridgeFailure(name: string, error: unknown): void {
  hostLog.error(`[preload ${name}] ${error instanceof Refusal ? error.message : stackOf(error)}`);
}
