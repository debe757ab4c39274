import type { BridgeApi } from '../../../common/bridgeApi';
import { KV } from '../KV';

/**
 * Returns the bridge to the host, or undefined in the browser build. Don't store the result: the bridge may be
 * installed later.
 */
export function getBridge(): BridgeApi | undefined {
  return KV.api ?? (globalThis as { KV_API?: BridgeApi }).KV_API;
}
