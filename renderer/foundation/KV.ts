import type { BridgeApi } from '../../common/bridgeApi';

/** One line of the page's file logger for each level, once the log file is set up. */
type PageLogger = Partial<Record<'error' | 'warn' | 'info' | 'debug', (...parts: unknown[]) => void>>;

/**
 * The page's global namespace: what is shared by the whole page but is no state of the store. Its owners add their
 * members here, so that each has one place and a type.
 */
interface PageNamespace {
  api?: BridgeApi;
  logger: PageLogger;
  /** The browser build's log, oldest entry first. */
  webchatLogs: string[];
  isOnFocus: boolean;
  /** Set while the tenant's server is down; the request layer then sends nothing. */
  isServerDown: boolean;
  isCurrentUserDnd: boolean;
  unreadChatsCount: number;
  /** The browser build's tab with the tenant's notification settings, reused while it stays open. */
  notificationSettingsWindowObjectReference: Window | null;
  /** How often and how late a lost push connection is tried again; the connection keeps its own count today. */
  socketReconnectCnt: number;
  socketReconnectTime: number;
  socketReconnectTimer: ReturnType<typeof setTimeout> | null;
  /** The machine's identifier. */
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

/** Keeps what the bridge has already set; a page in an isolated world gets the bridge object under its own name. */
function createNamespace(): PageNamespace {
  const page = globalThis as typeof globalThis & Pick<Window, 'KV' | 'KV_API'>;
  const namespace: PageNamespace = Object.assign(Object.create(null), seeds, page.KV);
  if (page.KV_API) namespace.api = page.KV_API;
  page.KV = namespace;
  return namespace;
}

export const KV: PageNamespace = createNamespace();
