/*
 * Loads, changes and deletes action items, and turns offered ones into tasks. Responses are
 * reduced to the app's own records, with defaults for missing parts, so callers don't see the
 * server's wrappers. Changes go through `writeUntilKnown` and can therefore be sent more than
 * once, which is why the functions that create something also send an idempotency key.
 */
import { isRecord } from '../../../../common/isRecord';
import { log } from '../../../foundation/log/log';
import { aiNotepadV1 } from '../../../server/endpoints/aiNotepadV1';
import type { Id } from '../../../server/endpoints/pathParts';
import {
  type ActionItemChanges,
  type NotepadActionItem,
  toActionItem,
  toActionItemPatch,
  toActionItems,
} from '../../records/actionItemRecords';
import {
  idempotencyHeaders,
  operation,
  queryText,
  type Repeatable,
  read,
  type Token,
  writeUntilKnown,
} from '../notepadRequest';

/**
 * `listActionItems` uses `perPage` only when `limit` is missing: `limit` 20 with `perPage` 50
 * requests 20. `getMyActionItems` ignores `perPage`.
 */
export interface ItemPaging {
  cursor?: number | null;
  limit?: number;
  perPage?: number;
}

/**
 * Accepts both a wrapped and a bare response: `{ action_item: x }` gives `x`, while a response
 * without that member is returned as it is.
 */
const memberOf = (response: unknown, name: string): unknown =>
  isRecord(response) && name in response ? response[name] : response;

export const listActionItems = operation(
  'listActionItems',
  async (token: Token, id: Id, { cursor, limit, perPage }: ItemPaging = {}): Promise<NotepadActionItem[]> => {
    const query = queryText({ cursor, limit: limit ?? perPage });
    const list = memberOf(await read(token, aiNotepadV1.actionItems(id) + query), 'action_items');
    // A response that isn't a list is logged and gives an empty list. Failed requests still
    // reject.
    if (Array.isArray(list)) return toActionItems(list);
    log.warn('[aiNotepadService/listActionItems]', 'unexpected response shape');
    return [];
  },
);

interface MyActionItemsPage {
  action_items: NotepadActionItem[];
  meta: { limit?: number; has_more: boolean; next_cursor: number | null };
}

export const getMyActionItems = operation(
  'getMyActionItems',
  async (token: Token, { cursor, limit }: ItemPaging = {}): Promise<MyActionItemsPage> => {
    const query = queryText({ assignee: 'me', cursor, limit });
    // An empty response becomes an empty page with `has_more` false and `next_cursor` null, so a
    // caller that loads page after page stops.
    const response = (await read(token, aiNotepadV1.myActionItems + query)) ?? {};
    const { action_items: items, meta } = response as { action_items?: unknown; meta?: MyActionItemsPage['meta'] };
    return {
      action_items: Array.isArray(items) ? toActionItems(items) : [],
      meta: {
        ...(meta?.limit != null && { limit: meta.limit }),
        has_more: meta?.has_more ?? false,
        next_cursor: meta?.next_cursor ?? null,
      },
    };
  },
);

/**
 * The URL names no note, so `write` records the change under `ANY_NOTE`, and `read` repeats
 * requests for notes that were being loaded meanwhile.
 */
export const updateActionItem = operation(
  'updateActionItem',
  async (token: Token, itemId: Id, changes: ActionItemChanges) => {
    const response = await writeUntilKnown(token, 'PATCH', aiNotepadV1.actionItem(itemId), {
      body: toActionItemPatch(changes),
    });
    return toActionItem(memberOf(response, 'action_item'));
  },
);

export const createActionItem = operation(
  'createActionItem',
  async (token: Token, id: Id, fields: ActionItemChanges, { idempotencyKey }: Repeatable = {}) => {
    // Without the key, a repeat after a lost response could create the item twice.
    const request = { body: toActionItemPatch(fields), headers: idempotencyHeaders(idempotencyKey) };
    return toActionItem(
      memberOf(await writeUntilKnown(token, 'POST', aiNotepadV1.actionItems(id), request), 'action_item'),
    );
  },
);

export const deleteActionItem = operation('deleteActionItem', async (token: Token, itemId: Id): Promise<void> => {
  await writeUntilKnown(token, 'DELETE', aiNotepadV1.actionItem(itemId));
});

interface OfferedTasksResult {
  message: string;
  createdCount: number;
  passedOverCount: number;
}

/** Creates tasks from the selected action items, and dismisses the other items that were offered. */
export const sendOfferedTasks = operation(
  'sendOfferedTasks',
  async (
    token: Token,
    id: Id,
    itemIds: readonly Id[],
    offeredIds: readonly Id[],
    { idempotencyKey }: Repeatable = {},
  ): Promise<OfferedTasksResult> => {
    // IDs must be numeric, because they are sent as numbers: "12" becomes 12, but other text would
    // become NaN.
    const body = { item_ids: itemIds.map(Number), offered_item_ids: offeredIds.map(Number) };
    const headers = idempotencyHeaders(idempotencyKey);
    const response = await writeUntilKnown(token, 'POST', aiNotepadV1.meetingTasks(id), { body, headers });
    const told = (response ?? {}) as { message?: string; created_count?: number; passed_over_count?: number };
    // Missing counts become 0, so an empty response looks like a request that created nothing.
    return {
      message: told.message ?? '',
      createdCount: told.created_count ?? 0,
      passedOverCount: told.passed_over_count ?? 0,
    };
  },
);

export const dismissTaskOffer = operation(
  'dismissTaskOffer',
  async (token: Token, id: Id, offeredIds: readonly Id[]): Promise<void> => {
    const body = { offered_item_ids: offeredIds.map(Number) };
    await writeUntilKnown(token, 'POST', aiNotepadV1.dismissTaskOffer(id), { body });
  },
);
