/*
 * Lists, creates and deletes the webhooks of a room, with a separate answer schema for each
 * operation.
 */
import { webhookCreateResponseSchema, webhookListSchema, webhookResponseSchema } from '../apiSchemas/roomTools';
import { chatV1 } from '../endpoints/chatV1';
import type { Id } from '../endpoints/pathParts';
import { ask, type Token } from './serviceAnswers';

export const listWebhooks = (token: Token, room: Id) => ask(token, 'GET', chatV1.roomWebhooks(room), webhookListSchema);

/** Creates a webhook. Only this response contains its complete URL. */
export const createWebhook = (token: Token, room: Id, name: string) =>
  ask(token, 'POST', chatV1.roomWebhooks(room), webhookCreateResponseSchema, { body: { name } });

/**
 * Needs the room as well as the webhook, because the address is built from both ids.
 */
export const deleteWebhook = (token: Token, room: Id, webhook: Id) =>
  ask(token, 'DELETE', chatV1.roomWebhook(room, webhook), webhookResponseSchema);
