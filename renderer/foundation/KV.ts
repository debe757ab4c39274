import type { BridgeApi } from '../../common/bridgeApi';

/** The functions that write to the page's log file. The object is empty until `logFile.init` has run. */
type PageLogger = Partial<Record<'error' | 'warn' | 'info' | 'debug', (...parts: unknown[]) => void>>;

/** Values that the whole page shares, but that aren't in the store. */
interface PageNamespace {
  api?: BridgeApi;
  logger: PageLogger;
  /** The browser build's log, oldest entry first. */
  webchatLogs: string[];
  isOnFocus: boolean;
  /** True while the tenant's server is down. `transactions` then sends no requests. */
  isServerDown: boolean;
  isCurrentUserDnd: boolean;
  unreadChatsCount: number;
  notificationSettingsWindowObjectReference: Window | null;
  /** This and the next two members are for code outside this repository. */
  socketReconnectCnt: number;
  socketReconnectTime: number;
  socketReconnectTimer: ReturnType<typeof setTimeout> | null;
  device_id?: string;
  chatHistoryWorker?: Worker | null;
  [member: string]: unknown;
}

declare global {
  interface Window {
    KV?: PageNamespace;
    KV_API?: BridgeApi;
  }
}

const seeds = {
  logger: {},
  webchatLogs: [],
  isOnFocus: true,
  isServerDown: false,
  isCurrentUserDnd: false,
  unreadChatsCount: 0,
  notificationSettingsWindowObjectReference: null,
  socketReconnectCnt: 0,
  socketReconnectTime: 1000,
  socketReconnectTimer: null,
} satisfies Partial<PageNamespace>;

/** Creates `KV`. Keeps the members of an existing `window.KV`, and adds the bridge to the host from `window.KV_API`. */
function createNamespace(): PageNamespace {
  const page = globalThis as typeof globalThis & Pick<Window, 'KV' | 'KV_API'>;
  const namespace: PageNamespace = Object.assign(Object.create(null), seeds, page.KV);
  if (page.KV_API) namespace.api = page.KV_API;
  page.KV = namespace;
  return namespace;
}

export const KV: PageNamespace = createNamespace();
