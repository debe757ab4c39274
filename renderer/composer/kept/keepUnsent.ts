import { resumeChanges } from '../../conversation/changes/resumeChanges';
import { lateBound } from '../../foundation/lateBound';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { storeDigest } from '../drafts/draftDigests';
import { resetDraftSync, resumeDraftSaves } from '../drafts/serverDrafts';
import { keep, keptAccount } from './keptDb';
import { stopKeepingDrafts, writeTyped } from './keptDrafts';
import { keepChangedSends } from './keptSends';
import { restoreUnsent } from './restoreUnsent';
import { settleSends } from './settleSends';

let stopFollowing: (() => void) | null = null;

/** Keeps in step with the messages on their way, whoever finishes one. */
function follow(): () => void {
  const { dispatch, getState, subscribe } = lateBound.getStore();
  let { pendingSends } = getState().sendBar;
  const writeNow = () => dispatch(writeTyped());
  const unsubscribe = subscribe(() => {
    const earlier = pendingSends;
    pendingSends = getState().sendBar.pendingSends;
    if (pendingSends !== earlier) keepChangedSends(pendingSends, earlier);
  });
  addEventListener('pagehide', writeNow);
  return () => {
    removeEventListener('pagehide', writeNow);
    unsubscribe();
  };
}

/** From here on, what the person writes outlives the page until the server has it. Brings back what an earlier one left. */
export const keepUnsent = (): AppThunk<Promise<void>> => async (dispatch) => {
  if (stopFollowing) return;
  stopFollowing = follow();
  const sends = await dispatch(restoreUnsent());
  dispatch(resumeDraftSaves());
  void dispatch(resumeChanges());
  await dispatch(settleSends(sends));
};

/**
 * What the server has is the server's to tell. Who was signed out unasked may find that its room has gone meanwhile, and the
 * draft with it: for them it waits until the server shows the room.
 */
const leaveSavedDrafts = (account: string, wasUnasked: boolean) =>
  keep(async (db) => {
    const change = db.transaction('drafts', 'readwrite');
    for (const draft of await change.store.getAll()) {
      const hasMore = draft.items.length > 0 || draft.replyMessageBody || draft.outdated.length > 0;
      if (draft.account !== account || !draft.isSaved || hasMore) continue;
      if (wasUnasked) await change.store.put({ ...draft, isParked: true });
      else await change.store.delete([account, draft.chatId]);
      // It no longer stands here: what is written before the server can be read doesn't replace it.
      if (draft.teamId) storeDigest(account, draft.teamId, '');
    }
    await change.done;
  });

/** What only this machine has waits for the same person's next sign-in. */
function stopKeeping(): void {
  const { dispatch, getState } = lateBound.getStore();
  dispatch(writeTyped());
  stopFollowing?.();
  stopFollowing = null;
  stopKeepingDrafts();
  resetDraftSync();
  const account = keptAccount();
  if (account) void leaveSavedDrafts(account, getState().auth.sessionExpired);
}
atSessionEnd(stopKeeping);
