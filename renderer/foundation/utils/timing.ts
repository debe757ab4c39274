/*
 * Collects helpers for delaying, limiting and retrying work, and for checking whether a moment has
 * passed. Debounce and throttle keep their state in a closure, so each wrapped function has its
 * own timer or gate.
 */
import { HOUR_MS } from '../../../common/durations';
import { isWithin } from '../../../common/isWithin';
import { monotonicTime } from '../../../common/monotonicTime';
import { log } from '../log/log';

type Work<Values extends unknown[]> = (...values: Values) => void;

/** Runs `work` with the values of the last call, once `waitMs` have passed without another call. */
export function debounce<Values extends unknown[]>(work: Work<Values>, waitMs: number): Work<Values> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return (...values) => {
    clearTimeout(timer);
    timer = setTimeout(() => work(...values), waitMs);
  };
}

/** Runs `work` immediately, then ignores further calls until `waitMs` has passed. */
export function throttle<Values extends unknown[]>(work: Work<Values>, waitMs: number): Work<Values> {
  let openAt = 0;
  return (...values) => {
    if (monotonicTime() < openAt) return;
    // The gate closes before the work runs, so calls made by the work itself, or after it has
    // thrown, are ignored too. Ignored calls aren't made up for later.
    openAt = monotonicTime() + waitMs;
    work(...values);
  };
}

export const sleep = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));

export const uniqueId = (): string => `${Date.now()}${Math.floor(Math.random() * 1000)}`;

/**
 * The upper bound is excluded: fromTo(10, 20) gives 10 to 19.
 */
const fromTo = (from: number, to: number) => from + Math.floor(Math.random() * (to - from));

const retryTable: Record<number, () => number> = {
  1: () => 1,
  2: () => 2,
  3: () => 3,
  4: () => 5,
  5: () => fromTo(10, 20),
  6: () => fromTo(30, 50),
  7: () => fromTo(100, 150),
  8: () => fromTo(300, 500),
  9: () => fromTo(600, 900),
  10: () => fromTo(1200, 1500),
  11: () => fromTo(1200, 1500),
  12: () => fromTo(1200, 1500),
};

/**
 * Attempts count from 1. One outside the table, such as 0 or 13, waits 1800 to 2399 seconds.
 */
export const retryDelaySeconds = (attempt: number): number => retryTable[attempt]?.() ?? fromTo(1800, 2400);
export const randomDelaySeconds = (): number => fromTo(1, 61);

/** Returns false when `since` is less than `seconds` ago, to limit how often something is requested. */
export function isCallAPI(since: unknown = Date.now(), seconds = 5): boolean {
  // Null counts as never requested and returns true, whereas undefined takes the default, the
  // present time.
  return typeof since !== 'number' || !isWithin(seconds * 1000, since);
}

export function scrollMessageIntoView(elementId: string, waitMs: number): void {
  setTimeout(() => {
    try {
      document.getElementById(elementId)?.scrollIntoView();
    } catch (error) {
      log.error('[AI Chat Panel Action] scrollMessageIntoView', (error as Error).stack);
    }
  }, waitMs);
}

/**
 * When relative, `time` is the start and the span is added to it. Otherwise `time` is the deadline
 * itself and the span has no effect.
 */
const isPast = (spanMs: number, time: number, isRelative: boolean) => Date.now() > time + (isRelative ? spanMs : 0);

export const isHoursPassed = (hours: number, time: number, isRelative = true): boolean =>
  isPast(hours * HOUR_MS, time, isRelative);
export const isMinutesPassed = (minutes: number, time: number, isRelative = true): boolean =>
  isPast(minutes * 60_000, time, isRelative);
