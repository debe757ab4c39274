import type { BridgeApi } from '../../../common/bridgeApi';
import { KV } from '../KV';

/** The bridge is read at every call, because it may be installed late. Undefined in the browser build. */
export function getBridge(): BridgeApi | undefined {
  return KV.api ?? (globalThis as { KV_API?: BridgeApi }).KV_API;
}
