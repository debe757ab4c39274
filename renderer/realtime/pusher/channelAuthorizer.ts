/*
 * Answers the push library's requests to authorize private and presence channels. Channels that
 * belong to the notepad or the recorder are authorized one by one, the others are collected for a
 * short time per connection and then sent to the server together. If a batch fails, its channels
 * are requested singly, and repeated failures turn batches off. Answers for a connection that has
 * been lost are dropped, so the library's callback isn't called then. The open batches and the
 * failure count are shared by all requests until `cancelBatches` resets them.
 */
import type { ChannelAuthorizationCallback, ChannelAuthorizationHandler } from 'pusher-js';
import { isRecord } from '../../../common/isRecord';
import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { authorizePusherChannel, authorizePusherChannels } from '../../server/chatService/settings';
import { retryAfterMsOf } from '../../server/transport/rateLimit';
import { retrySubscriptionLater } from './pusherRetries';
import { pusherState } from './pusherState';

const BATCH_AUTH_WINDOW_MS = 15;
const BATCH_AUTH_MAX_CHANNELS = 100;
const FAILED_BATCHES_LIMIT = 2;
/**
 * Upper bound of the random time added to the server's wait, so that clients refused together
 * don't all return together.
 */
const JITTER_MS = 5000;

type Entry = readonly [channel: string, callbacks: ChannelAuthorizationCallback[]];

interface Batch {
  entries: Map<string, ChannelAuthorizationCallback[]>;
  timer: ReturnType<typeof setTimeout>;
}

/**
 * Batches that still wait for channels, by socket ID. An authorization is valid for one socket
 * only, so channels of different connections must not share a request.
 */
const batches = new Map<string, Batch>();
/**
 * Number of successive failures to authorize several channels with one request. After `FAILED_BATCHES_LIMIT` failures,
 * each channel gets its own request.
 */
let failedBatches = 0;

/**
 * Accepts an answer with or without the `ms_response` wrapper. If the wrapper's value is missing
 * or empty, the answer itself is used.
 */
const unwrap = (response: unknown): unknown => (isRecord(response) ? response.ms_response || response : response);
const refusal = (reason: string) => new Error(`tarnisPusher: ${reason}`);
const noSession = () => refusal('missing sessionId for channel auth');

/**
 * Checked when a channel is requested and again when its batch is sent, because other batches may
 * have failed in between.
 */
export const signsOffInBatches = (): boolean =>
  Boolean(pusherState.context?.batchAuth) && failedBatches < FAILED_BATCHES_LIMIT;

/**
 * Drops the collected channels without calling their callbacks. Requests already sent go on. The
 * timers must be stopped before the map is emptied, since only the map refers to them.
 */
export function cancelBatches(): void {
  for (const { timer } of batches.values()) clearTimeout(timer);
  batches.clear();
  failedBatches = 0;
}

/**
 * True when the push connection that requested an authorization is lost. The response must then be ignored. Otherwise,
 * an error in it would end subscriptions of the new connection.
 */
function isSocketLost(socketId: string): boolean {
  const connection = pusherState.client?.connection;
  // The state alone isn't enough: after a quick reconnect it is `connected` again, but with a new
  // socket ID.
  return connection?.state !== 'connected' || connection.socket_id !== socketId;
}

/** Returns the current session token, because the token in `context` may have expired. */
function sessionToken(): string | null {
  const { context } = pusherState;
  if (!context) return null;
  try {
    return lateBound.getStore().getState().auth?.sessionId || context.sessionId || null;
  } catch {
    return context.sessionId || null;
  }
}

const isNotepadChannel = (channel: string) => /^private-(user-)?ai-notepad-/.test(channel);
const isRecorderChannel = (channel: string) => channel.startsWith('private-user-recorder-');

/**
 * The two services are imported only when such a channel is requested. A failed import rejects
 * like a failed request, so `authorizeChannel` handles both in one place.
 */
async function requestAuth(token: string, channel: string, socketId: string): Promise<unknown> {
  if (isNotepadChannel(channel)) {
    const { aiNotepadService } = await import('../../aiNotepad/service/aiNotepadService');
    return aiNotepadService.getPusherAuth(token, channel, socketId);
  }
  if (isRecorderChannel(channel)) {
    const { recorderService } = await import('../../recorder/service/recorderService');
    return recorderService.getPusherAuth(token, channel, socketId);
  }
  return authorizePusherChannel(token, { socketId, channelName: channel });
}

function settle(channel: string, response: unknown, callback: ChannelAuthorizationCallback): void {
  const data = unwrap(response);
  // Other fields of the answer are passed on, because presence channels also need `channel_data`.
  if (isRecord(data) && typeof data.auth === 'string') callback(null, { ...data, auth: data.auth });
  else callback(refusal(`no auth payload for ${channel}`), null);
}

/**
 * If the server has refused an authorization because of too many requests, subscribes the channels again later and
 * returns true.
 */
function waitsForRateLimit(failure: unknown, entries: readonly Entry[]): boolean {
  const wait = retryAfterMsOf(failure);
  if (wait === null) return false;
  // With a wait of 2000 ms, the delay is between 2000 and 7000 ms. It is drawn once, so all these
  // channels get the same delay.
  const delay = wait + Math.random() * JITTER_MS;
  for (const [channel, callbacks] of entries) {
    // The retry is planned before the callback reports the error, because handlers of the
    // subscription error may plan a retry themselves.
    retrySubscriptionLater(channel, delay);
    for (const callback of callbacks) callback(refusal(`channel auth rate limited: ${channel}`), null);
  }
  return true;
}

async function authorizeChannel(
  token: string,
  channel: string,
  socketId: string,
  callback: ChannelAuthorizationCallback,
): Promise<void> {
  let response: unknown;
  try {
    response = await requestAuth(token, channel, socketId);
  } catch (failure) {
    // The socket is checked first, so that a lost connection doesn't plan any retries.
    if (isSocketLost(socketId) || waitsForRateLimit(failure, [[channel, [callback]]])) return;
    callback(failure as Error, null);
    return;
  }
  if (!isSocketLost(socketId)) settle(channel, response, callback);
}

function authorizeOneByOne(token: string, socketId: string, entries: readonly Entry[]): void {
  for (const [channel, callbacks] of entries) {
    // A channel with two callbacks is requested twice here, unlike in a batch, where both share
    // one answer.
    for (const callback of callbacks) void authorizeChannel(token, channel, socketId, callback);
  }
}

function failureText(failure: unknown): string {
  const { message, error } = (failure ?? {}) as { message?: string; error?: { code?: string } | string };
  return message || (typeof error === 'string' ? error : error?.code) || '';
}

async function authorizeChunk(token: string, socketId: string, entries: readonly Entry[]): Promise<void> {
  let response: { auths?: unknown; errors?: unknown };
  try {
    const channelNames = entries.map(([channel]) => channel);
    response = (unwrap(await authorizePusherChannels(token, { socketId, channelNames })) ?? {}) as typeof response;
    // Thrown inside the `try`, so that an unusable answer takes the same path as a failed request.
    // An answer with only `errors` is valid.
    if (!isRecord(response.auths) && !isRecord(response.errors)) throw refusal('no answer to a batch channel auth');
  } catch (failure) {
    if (isSocketLost(socketId) || waitsForRateLimit(failure, entries)) return;
    // Each chunk counts on its own, so two failed chunks of the same batch already reach the
    // limit. Rate limits and lost connections don't count.
    failedBatches += 1;
    log.info('[tarnisPusher] batch channel auth failed — signing each channel on its own', failureText(failure));
    authorizeOneByOne(token, socketId, entries);
    return;
  }
  if (isSocketLost(socketId)) return;
  failedBatches = 0;
  const auths = isRecord(response.auths) ? response.auths : {};
  const errors = isRecord(response.errors) ? response.errors : {};
  for (const [channel, callbacks] of entries) {
    const refused = errors[channel];
    // An error `{ code: 'expired' }` gives "refused (expired)", an error without a code gives
    // "refused (forbidden)", and a channel in neither list gives "not answered".
    const reason = refused ? `refused (${(isRecord(refused) && refused.code) || 'forbidden'})` : 'not answered';
    for (const callback of callbacks) {
      if (auths[channel]) settle(channel, auths[channel], callback);
      else callback(refusal(`channel auth ${reason}: ${channel}`), null);
    }
  }
}

function sendBatch(socketId: string, entries: readonly Entry[]): void {
  // Read again here, because the token may have changed since the channels were requested.
  const token = sessionToken();
  if (!token) {
    for (const [, callbacks] of entries) for (const callback of callbacks) callback(noSession(), null);
    return;
  }
  if (entries.length === 1 || !signsOffInBatches()) {
    authorizeOneByOne(token, socketId, entries);
    return;
  }
  // 250 channels become three parallel requests with 100, 100 and 50 channels.
  for (let start = 0; start < entries.length; start += BATCH_AUTH_MAX_CHANNELS) {
    void authorizeChunk(token, socketId, entries.slice(start, start + BATCH_AUTH_MAX_CHANNELS));
  }
}

/** Waits a few milliseconds for further channels, and then authorizes them together. */
function authorizeInBatch(channel: string, socketId: string, callback: ChannelAuthorizationCallback): void {
  let batch = batches.get(socketId);
  if (!batch) {
    const entries: Batch['entries'] = new Map();
    const timer = setTimeout(() => {
      // Removed before sending, so that a channel requested from now on starts a new batch instead
      // of joining one that has already left.
      batches.delete(socketId);
      sendBatch(socketId, [...entries]);
    }, BATCH_AUTH_WINDOW_MS);
    batch = { entries, timer };
    batches.set(socketId, batch);
  }
  const callbacks = batch.entries.get(channel);
  if (callbacks) callbacks.push(callback);
  else batch.entries.set(channel, [callback]);
}

/**
 * Authorizes a private or presence channel for the push client. `callback` is never called before this function has
 * returned.
 */
export const authorizer: ChannelAuthorizationHandler = ({ channelName, socketId }, callback) => {
  const token = sessionToken();
  // Notepad and recorder channels never join a batch, because `requestAuth` gets their
  // authorization from other services.
  const isAlone = isNotepadChannel(channelName) || isRecorderChannel(channelName) || !signsOffInBatches();
  // Without a session token, the authorization fails. The error is reported a little later, because the channel has no
  // error handler yet.
  if (!token) queueMicrotask(() => callback(noSession(), null));
  else if (isAlone) void authorizeChannel(token, channelName, socketId, callback);
  else authorizeInBatch(channelName, socketId, callback);
};
