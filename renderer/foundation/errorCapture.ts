/*
 * Keeps recent console, script, network and promise errors in four lists in memory, which a reload
 * of the page empties. Every recorder passes a function to `keep`, which builds the entry, adds it
 * and drops the oldest one if the list is too long. Console and network errors come from callers,
 * while the other two lists stay empty until `installErrorCapture` has added its listeners.
 */
import { cutText } from '../../common/cutText';

/**
 * This file records the page's last errors for problem reports. Its functions must never throw, because the logger and
 * the request layer call them.
 */
const ENTRIES_KEPT = 10;
const TEXT_LIMIT = 500;
const STACK_LIMIT = 2000;

interface ConsoleErrorEntry {
  message: string;
  stack?: string;
  timestamp: string;
}

interface ScriptErrorEntry extends ConsoleErrorEntry {
  filename?: string;
  lineno?: number;
  colno?: number;
}

interface NetworkErrorEntry {
  url: string;
  method: string;
  status?: number;
  error?: string;
  type: 'http';
  timestamp: string;
}

interface RejectionEntry {
  reason: string;
  stack?: string;
  timestamp: string;
}

const consoleErrors: ConsoleErrorEntry[] = [];
const jsErrors: ScriptErrorEntry[] = [];
const networkErrors: NetworkErrorEntry[] = [];
const unhandledPromiseRejections: RejectionEntry[] = [];

/**
 * Takes a function instead of a finished entry, so that the conversion to text runs inside the
 * `try`. One entry is added at a time, so a single `shift` is enough to keep the limit: the
 * eleventh entry pushes out the first.
 */
function keep<Entry>(ring: Entry[], build: () => Entry): void {
  try {
    ring.push(build());
    if (ring.length > ENTRIES_KEPT) ring.shift();
  } catch {
    // The error can't be converted to text. Recording it must not cause another error.
  }
}

const now = () => new Date().toISOString();
/**
 * The ellipsis is added on top of the limit, so a shortened text can be longer than `limit`.
 */
const cut = (text: string, limit = TEXT_LIMIT) => (text.length > limit ? `${cutText(text, limit)}…` : text);
const withoutQuery = (address: string) => address.replace(/[?#].*$/s, '');

function describe(value: unknown): string {
  if (typeof value === 'string') return value;
  if (value instanceof Error) return value.message;
  try {
    // `JSON.stringify` returns undefined for undefined and for functions, and throws for circular
    // objects and BigInts. `String` handles both cases.
    return JSON.stringify(value) ?? String(value);
  } catch {
    return String(value);
  }
}

/**
 * Returns an object to spread, so that an entry without a stack has no `stack` key at all.
 */
function stackOf(value: unknown): { stack?: string } {
  return value instanceof Error && value.stack ? { stack: cut(value.stack, STACK_LIMIT) } : {};
}

export function recordConsoleError(values: readonly unknown[]): void {
  keep(consoleErrors, () => ({
    message: cut(values.map(describe).join(' ')),
    ...stackOf(values.find((value) => value instanceof Error && value.stack)),
    timestamp: now(),
  }));
}

export function recordNetworkError(method: string, url: string, status?: number, error?: string): void {
  keep(networkErrors, () => ({
    url: cut(withoutQuery(url)),
    method,
    ...(status === undefined ? {} : { status }),
    ...(error ? { error: cut(error) } : {}),
    type: 'http',
    timestamp: now(),
  }));
}

let installed = false;

/**
 * Only the first call has an effect. A later call adds no listeners, even for another window, so
 * no error is recorded twice.
 */
export function installErrorCapture(target: Window = window): void {
  if (installed) return;
  installed = true;
  target.addEventListener('error', (event) => {
    keep(jsErrors, () => ({
      message: cut(event.message || describe(event.error)),
      ...(event.filename ? { filename: withoutQuery(event.filename) } : {}),
      ...(event.lineno ? { lineno: event.lineno } : {}),
      ...(event.colno ? { colno: event.colno } : {}),
      ...stackOf(event.error),
      timestamp: now(),
    }));
  });
  target.addEventListener('unhandledrejection', (event) => {
    keep(unhandledPromiseRejections, () => ({
      reason: cut(describe(event.reason)),
      ...stackOf(event.reason),
      timestamp: now(),
    }));
  });
}

/**
 * Copies the lists, so errors that occur later don't change a report that is being built. The
 * entries themselves are shared.
 */
export function getCapturedErrors() {
  return {
    consoleErrors: [...consoleErrors],
    jsErrors: [...jsErrors],
    networkErrors: [...networkErrors],
    unhandledPromiseRejections: [...unhandledPromiseRejections],
  };
}
