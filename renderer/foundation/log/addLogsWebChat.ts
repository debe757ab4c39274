import { KV } from '../KV';

const ENTRIES_KEPT = 5000;

/** Adds an entry to the browser build's log, which is attached to problem reports. */
export function addLogsWebChat(...parts: unknown[]): void {
  try {
    const entry = parts.map((part) => `[${new Date().toLocaleString()}] ${part}`).join(' ');
    if (!Array.isArray(KV.webchatLogs)) return;
    KV.webchatLogs.push(entry);
    if (KV.webchatLogs.length > ENTRIES_KEPT) KV.webchatLogs.splice(0, KV.webchatLogs.length - ENTRIES_KEPT);
  } catch (failure) {
    console.error(`[utils addLogsWebChat] ${(failure as Error)?.message}`);
    KV.webchatLogs ??= [];
  }
}
