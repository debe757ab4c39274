import type { ConfiguredReaction } from '../../foundation/config/defaultReactions';
import { inputPatterns } from '../../foundation/errors/inputPatterns';
import { log } from '../../foundation/log/log';
import { reactionNameMap } from '../../foundation/utils/choices';
import type { Attachment, Reaction } from '../../server/chatAdapters/records';
import { fileNameOf, isPayload, type Payload, textOrEmpty, toWholeNumber } from '../../server/chatAdapters/valueRules';

/** The functions in this file parse messages in an old format. */

export function parseMessageAttachment(entry: unknown): Attachment | null {
  if (!isPayload(entry)) return null;
  return {
    id: toWholeNumber(entry.id),
    name: fileNameOf(entry),
    contentType: textOrEmpty(entry.content_type),
    size: toWholeNumber(entry.size),
    downloadUrl: textOrEmpty(entry.short_url),
    previewUrl1: textOrEmpty(entry.preview_url),
    previewUrl2: textOrEmpty(entry.preview_url2),
    mlink: textOrEmpty(entry.mlink),
    storageUrl: textOrEmpty(entry.url),
    streamUrl: textOrEmpty(entry.stream_url),
  };
}

/**
 * Returns the time at which somebody confirmed a message. Null when the server has sent a flag such as "T" instead of a
 * time.
 */
export function ackTimeOrNull<Time extends string | number>(value: Time | null | undefined): Time | null {
  return value != null && String(value).length > 5 ? value : null;
}

export const parseWireFlag = (value: unknown): boolean =>
  typeof value === 'string' && value ? value === 'true' : Boolean(value);

export function nonEmptyReactions(reactions: readonly Reaction[]): Reaction[] {
  try {
    return reactions.filter(({ user_ids }) => user_ids.length > 0);
  } catch (failure) {
    log.error('[MessagePanel checkReactionNew] ', failure);
    return [];
  }
}

/**
 * Reads the reactions of the oldest message format. It has one field for each reaction, for example
 * `super_like_user_id`, with the IDs of the users.
 */
export function reactionsFromLegacyFields(
  entry: Payload = {},
  configured: readonly Pick<ConfiguredReaction, 'key'>[] = [],
): Reaction[] {
  try {
    return configured
      .map(({ key }) => {
        const name = Object.hasOwn(reactionNameMap, key) ? reactionNameMap[key as keyof typeof reactionNameMap] : key;
        const ids = (entry[`${name}_user_id`] ?? []) as unknown[];
        return { key, user_ids: ids.map((id) => toWholeNumber(id)) };
      })
      .filter(({ user_ids }) => user_ids.length > 0);
  } catch (failure) {
    log.error('[MessagePanel checkReaction] ', failure);
    return [];
  }
}

const SYSTEM_SUB_TYPES = ['UTP', 'CRN', 'ACM', 'CAG'];

export const isSystemSubType = (subType: unknown): boolean => SYSTEM_SUB_TYPES.includes(subType as string);

/** True when the text contains a link to a shared capture. */
export const isOmbrelLink = (text: string | null | undefined): boolean =>
  Boolean(text && inputPatterns.ombrel.test(text));
