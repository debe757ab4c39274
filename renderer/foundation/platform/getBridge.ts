import type { BridgeApi } from '../../../common/bridgeApi';
import { KV } from '../KV';

/** Looked up at every call, so that a bridge installed late is still found; absent in the browser build. */
export function getBridge(): BridgeApi | undefined {
  return KV.api ?? (globalThis as { KV_API?: BridgeApi }).KV_API;
}
