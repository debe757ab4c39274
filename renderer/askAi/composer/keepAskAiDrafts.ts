/*
 * Restores an account's question drafts from storage into the store, then copies later changes
 * back. The thunk first waits for the storage and checks that the same session still runs, then
 * reads, dispatches and subscribes. The shared stopKeeping prevents a second subscription, and the
 * end of the session calls it for a last write.
 */
import { lateBound } from '../../foundation/lateBound';
import { lastingStorage } from '../../foundation/session/lastingStorage';
import { atSessionEnd, selectAccountKey, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { isPayload } from '../../server/chatAdapters/valueRules';
import { askAiActions } from '../state/askAiSlice';

type Drafts = Record<string, string>;

/** Short, since it is lost when the application is killed. */
const WRITE_AFTER_MS = 250;
const MOST_DRAFTS = 50;

const keyOf = (account: string) => `askAiDrafts:${account}`;

function readDrafts(account: string): Drafts {
  try {
    const stored: unknown = JSON.parse(lastingStorage.getItem(keyOf(account)) ?? '{}');
    const entries = Object.entries(isPayload(stored) ? stored : {});
    // Drops entries that are not text, so one damaged draft does not cost the others.
    return Object.fromEntries(entries.filter((entry): entry is [string, string] => typeof entry[1] === 'string'));
  } catch {
    return {};
  }
}

function writeDrafts(account: string, drafts: Drafts): void {
  // Keeps the entries at the end: of 52 drafts, the first two are dropped.
  const latest = Object.entries(drafts).slice(-MOST_DRAFTS);
  try {
    if (latest.length === 0) lastingStorage.removeItem(keyOf(account));
    else lastingStorage.setItem(keyOf(account), JSON.stringify(Object.fromEntries(latest)));
  } catch {
    // Without storage the question stands only in its box.
  }
}

let stopKeeping: (() => void) | null = null;
atSessionEnd(() => {
  stopKeeping?.();
  stopKeeping = null;
});

/** Questions that were begun outlive the page, for the person who wrote them. Brings back what an earlier one left. */
export const keepAskAiDrafts = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  await lastingStorage.restored();
  if (!stillSignedIn()) return;
  const account = selectAccountKey(getState());
  if (stopKeeping || !account || !getState().auth.currentUserId) return;
  dispatch(askAiActions.askAiDraftsRestored(readDrafts(account)));
  // Read after the restore, so the restored drafts do not count as a change.
  let { drafts } = getState().askAi;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const write = () => {
    clearTimeout(timer);
    timer = undefined;
    writeDrafts(account, drafts);
  };
  const unsubscribe = lateBound.getStore().subscribe(() => {
    if (getState().askAi.drafts === drafts) return;
    drafts = getState().askAi.drafts;
    // A running timer is not restarted, so continuous typing can't postpone the write.
    timer ??= setTimeout(write, WRITE_AFTER_MS);
  });
  addEventListener('pagehide', write);
  stopKeeping = () => {
    unsubscribe();
    removeEventListener('pagehide', write);
    write();
  };
};
