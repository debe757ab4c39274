import type { BridgeApi } from '../../../common/bridgeApi';
import { KV } from '../KV';

/** Read at every call, because the bridge may be installed late. Undefined in the browser build. */
export function getBridge(): BridgeApi | undefined {
  return KV.api ?? (globalThis as { KV_API?: BridgeApi }).KV_API;
}
