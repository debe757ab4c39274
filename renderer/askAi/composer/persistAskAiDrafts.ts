import { z } from 'zod';
import { lateBound } from '../../foundation/lateBound';
import { persistentStorage } from '../../foundation/session/persistentStorage';
import { atSessionEnd, selectAccountKey, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { askAiActions } from '../state/askAiSlice';
import type { SavedUnsentInput } from '../state/reducers/composer';

/** Milliseconds between typing and saving. This is short, because unsaved text is lost if the app is killed. */
const WRITE_AFTER_MS = 250;
const MOST_CONVERSATIONS = 50;

const keyOf = (account: string) => `askAiDrafts:${account}`;

const file = z.looseObject({
  signed_id: z.string(),
  filename: z.string(),
  content_type: z.string(),
  byte_size: z.number(),
});
const question = z.object({ text: z.string(), attachments: z.array(file), after: z.string().nullable() });
/**
 * An unfinished upload can't continue after a reload, because the file is no longer available. The upload is shown as
 * failed, so that the user notices.
 */
const upload = z.object({
  id: z.string(),
  fileKey: z.looseObject({}),
  filename: z.string(),
  status: z.string().transform(() => 'failed' as const),
});
const writingsSchema = z.object({
  drafts: z.record(z.string(), z.string()),
  unsent: z.record(z.string(), z.array(question)),
  pendingAttachments: z.record(z.string(), z.array(file)),
  pendingUploads: z.record(z.string(), z.array(upload)),
  unasked: z.string().nullable(),
});
const nothing: SavedUnsentInput = { drafts: {}, unsent: {}, pendingAttachments: {}, pendingUploads: {}, unasked: null };

function readWritings(account: string): SavedUnsentInput {
  try {
    return writingsSchema.safeParse(JSON.parse(persistentStorage.getItem(keyOf(account)) ?? 'null')).data ?? nothing;
  } catch {
    return nothing;
  }
}

function latestOf<Value extends { length: number }>(kept: Record<string, Value>): Record<string, Value> {
  const filled = Object.entries(kept).filter(([, { length }]) => length > 0);
  return Object.fromEntries(filled.slice(-MOST_CONVERSATIONS));
}

function writeWritings(account: string, writings: SavedUnsentInput): void {
  const kept: SavedUnsentInput = {
    drafts: latestOf(writings.drafts),
    unsent: latestOf(writings.unsent),
    pendingAttachments: latestOf(writings.pendingAttachments),
    pendingUploads: latestOf(writings.pendingUploads),
    unasked: writings.unasked,
  };
  try {
    persistentStorage.setItem(keyOf(account), JSON.stringify(kept));
  } catch {
    // Saving has failed, for example because the storage is full. The user can continue, because the drafts are also in
    // the store.
  }
}

const isSame = (one: SavedUnsentInput, other: SavedUnsentInput): boolean =>
  one.drafts === other.drafts &&
  one.unsent === other.unsent &&
  one.pendingAttachments === other.pendingAttachments &&
  one.pendingUploads === other.pendingUploads &&
  one.unasked === other.unasked;

let stopKeeping: (() => void) | null = null;
atSessionEnd(() => {
  stopKeeping?.();
  stopKeeping = null;
});

/**
 * Restores the user's unsent questions and attachments after a restart. From then on, saves them whenever they change.
 */
export const persistAskAiDrafts = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  await persistentStorage.restored();
  if (!stillSignedIn()) return;
  const account = selectAccountKey(getState());
  if (stopKeeping || !account || !getState().auth.currentUserId) return;
  dispatch(askAiActions.askAiDraftsRestored(readWritings(account)));
  let written: SavedUnsentInput = getState().askAi;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const write = () => {
    clearTimeout(timer);
    timer = undefined;
    writeWritings(account, written);
  };
  const unsubscribe = lateBound.getStore().subscribe(() => {
    const { askAi } = getState();
    if (isSame(askAi, written)) return;
    written = askAi;
    timer ??= setTimeout(write, WRITE_AFTER_MS);
  });
  addEventListener('pagehide', write);
  stopKeeping = () => {
    unsubscribe();
    removeEventListener('pagehide', write);
    write();
  };
};
