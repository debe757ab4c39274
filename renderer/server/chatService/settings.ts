/*
 * Wraps the chat API's endpoints for configuration, presence and Pusher channel authorization in
 * functions that take the token first. Reads go through `ask` with a schema for the answer, and
 * writes without a result go through `sendWithoutResult`. Callers use camel case, and the request
 * bodies and queries built here use snake case.
 */
import {
  chatConfigSchema,
  chatSettingsSchema,
  pusherAuthSchema,
  pusherBatchAuthSchema,
} from '../apiSchemas/chatConfig';
import { onlineUsersSchema } from '../apiSchemas/rooms';
import { chatV1 } from '../endpoints/chatV1';
import type { Id } from '../endpoints/pathParts';
import { ask, buildQuery, sendWithoutResult, type Token } from './serviceAnswers';

export const chatConfig = (token: Token) =>
  ask(token, 'GET', chatV1.chatConfig, chatConfigSchema, { preserveHttpStatus: true });

export const getSettings = (token: Token) => ask(token, 'GET', chatV1.settings, chatSettingsSchema);
/**
 * Sends the field names as the caller gives them. Nothing is renamed here, unlike in the heartbeat
 * below.
 */
export const updateSettings = (token: Token, fields: object) =>
  sendWithoutResult(token, 'PUT', chatV1.settings, fields);

interface DeviceInfo {
  /** Seconds for which the user still counts as active on this device, even without further input. */
  inUseFor?: number;
  device?: unknown;
}

/**
 * A null state becomes undefined, and so do the other two values without `info`. JSON leaves out
 * undefined properties, whereas a null `device` would be kept.
 */
export const presenceHeartbeat = (token: Token, state?: string | null, info?: DeviceInfo | null) =>
  sendWithoutResult(token, 'POST', chatV1.presenceHeartbeat, {
    state: state ?? undefined,
    in_use_for: info?.inUseFor,
    device: info?.device,
  });

export const presenceOffline = (token: Token) => sendWithoutResult(token, 'POST', chatV1.presenceOffline);

/**
 * Joins the ids into a single parameter, so [3, 7] becomes `3,7`.
 */
export const presenceOnline = (token: Token, { userIds }: { userIds?: readonly Id[] } = {}) =>
  ask(token, 'GET', chatV1.presenceOnline + buildQuery({ user_ids: userIds?.join(',') }), onlineUsersSchema);

export const authorizePusherChannel = (
  token: Token,
  { socketId, channelName }: { socketId: string; channelName: string },
) =>
  ask(token, 'POST', chatV1.pusherAuth, pusherAuthSchema, {
    body: { socket_id: socketId, channel_name: channelName },
    rawAnswer: true,
  });

export const authorizePusherChannels = (
  token: Token,
  { socketId, channelNames }: { socketId: string; channelNames: readonly string[] },
) =>
  ask(token, 'POST', chatV1.pusherAuthBatch, pusherBatchAuthSchema, {
    body: { socket_id: socketId, channel_names: channelNames },
    rawAnswer: true,
  });
