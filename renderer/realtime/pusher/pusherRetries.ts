import { log } from '../../foundation/log/log';
import { retryDelaySeconds } from '../../foundation/utils/timing';
import { dispatchRealtime } from './dispatchRealtime';
import { pusherState } from './pusherState';

type Timer = ReturnType<typeof setTimeout>;

export const RESYNC_DELAY_MS = 1500;
export const LONGEST_RETRY_MS = 300_000;

/**
 * Returns the milliseconds to wait after this number of failed attempts. The wait is limited, because the end of an
 * outage isn't always reported.
 */
export const reconnectWaitMs = (failures: number): number =>
  Math.min(1000 * retryDelaySeconds(failures), LONGEST_RETRY_MS);

const retries = new Map<string, Timer>();

export const isRetryPending = (channel: string): boolean => retries.has(channel);

export function retrySubscriptionLater(channel: string, delayMs: number): void {
  if (retries.has(channel)) return;
  log.info('[tarnisPusher] retrying subscription', channel, `in ${Math.round(delayMs / 1000)}s`);
  const timer = setTimeout(() => {
    retries.delete(channel);
    if (pusherState.channels.has(channel)) pusherState.client?.subscribe(channel);
  }, delayMs);
  retries.set(channel, timer);
}

/**
 * Subscribes all channels again after an outage, because their next retry may be minutes away. With `alsoWaiting:
 * false`, channels that have a retry timer keep waiting for it.
 */
export function retryAllSubscriptions({ alsoWaiting = true } = {}): void {
  for (const name of pusherState.channels.keys()) {
    if (alsoWaiting || !retries.has(name)) pusherState.client?.subscribe(name);
  }
}

let resyncTimer: Timer | undefined;
let isFullResync = false;

/**
 * Reloads data that may be outdated because of missed events. Several calls within a short time cause only one reload.
 * With `firstSubscribeOnly`, reloads only rooms, threads and messages.
 */
export function scheduleResync({ firstSubscribeOnly = false } = {}): void {
  isFullResync = !firstSubscribeOnly || (resyncTimer !== undefined && isFullResync);
  clearTimeout(resyncTimer);
  resyncTimer = setTimeout(() => {
    resyncTimer = undefined;
    dispatchRealtime(isFullResync ? 'resyncChatsAfterReconnect' : 'catchUpAfterFirstSubscribe');
  }, RESYNC_DELAY_MS);
}

export function cancelRetries(): void {
  for (const timer of retries.values()) clearTimeout(timer);
  retries.clear();
  clearTimeout(resyncTimer);
  resyncTimer = undefined;
}
