/*
 * Translates the server's webhook answers for the dialog: a payload becomes a checked record, and
 * a refusal becomes the key of a message.
 */
import { toServerRefusal } from '../../server/chatAdapters/failures';
import {
  isPayload,
  millisOrNull,
  nonBlankOrNull,
  textOrEmpty,
  toWholeNumber,
} from '../../server/chatAdapters/valueRules';
import type { IncomingWebhook } from './incomingWebhooksSlice';

/** Converts a webhook from the server's response. Null when it is invalid. */
export function toIncomingWebhook(webhook: unknown): IncomingWebhook | null {
  // The id may arrive as text, so '3' becomes 3. Zero stands for a missing id, which makes the
  // next line reject the webhook.
  const id = isPayload(webhook) ? toWholeNumber(webhook.id) : 0;
  if (!isPayload(webhook) || !id) return null;
  const { name, url_hint: hint, created_by: creator, created_at: created, last_used_at: used } = webhook;
  // Only the id is required. Other details that are missing become null or an empty text, so one
  // incomplete field doesn't hide the webhook from the list.
  return {
    id,
    name: textOrEmpty(name),
    urlHint: nonBlankOrNull(hint),
    createdByName: isPayload(creator) ? nonBlankOrNull(creator.name) : null,
    createdAt: millisOrNull(created),
    lastUsedAt: millisOrNull(used),
  };
}

/**
 * A refusal code that isn't listed here, or a failure such as a broken connection, gets the
 * general key chat_webhooks_failed.
 */
const webhookErrorKeys = new Map([
  ['forbidden', 'chat_webhooks_forbidden'],
  ['incoming_webhooks_disabled', 'chat_webhooks_disabled'],
  ['not_a_channel', 'chat_webhooks_not_channel'],
  ['archived', 'chat_webhooks_archived'],
  ['limit', 'chat_webhooks_limit'],
  ['invalid', 'chat_webhooks_name_needed'],
  ['webhook_not_found', 'chat_webhooks_gone'],
  ['room_not_found', 'chat_webhooks_room_gone'],
]);

/** Returns the translation key of the error message. */
export const webhookErrorKey = (failure: unknown): string =>
  webhookErrorKeys.get(toServerRefusal(failure).code ?? '') ?? 'chat_webhooks_failed';
