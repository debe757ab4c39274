import { resumeChanges } from '../../conversation/changes/resumeChanges';
import { lateBound } from '../../foundation/lateBound';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { storeDigest } from '../drafts/draftDigests';
import { resetDraftSync, resumeDraftSaves } from '../drafts/serverDrafts';
import type { PendingSends } from '../send/sendBarSlice';
import { checkRestoredSends } from './checkRestoredSends';
import { changeComposerDb, currentAccountKey } from './composerDb';
import { restoreUnsent } from './restoreUnsent';
import { saveTypedDrafts, stopSavingDrafts } from './savedDrafts';
import { saveChangedSends } from './savedSends';

let stopFollowing: (() => void) | null = null;

/** Stores unsent messages whenever they change, and the typed text when the page is closed. */
function follow(): () => void {
  const { dispatch, getState, subscribe } = lateBound.getStore();
  let pendingSends: PendingSends = {};
  const writeNow = () => dispatch(saveTypedDrafts());
  const saveSends = () => {
    const earlier = pendingSends;
    pendingSends = getState().sendBar.pendingSends;
    if (pendingSends !== earlier) saveChangedSends(pendingSends, earlier);
  };
  // The user may already have sent a message.
  saveSends();
  const unsubscribe = subscribe(saveSends);
  addEventListener('pagehide', writeNow);
  return () => {
    removeEventListener('pagehide', writeNow);
    unsubscribe();
  };
}

/** Starts to store drafts and unsent messages on this device, and restores those that are already stored. */
export const startSavingUnsent = (): AppThunk<Promise<void>> => async (dispatch) => {
  if (stopFollowing) return;
  stopFollowing = follow();
  const sends = await dispatch(restoreUnsent());
  dispatch(resumeDraftSaves());
  void dispatch(resumeChanges());
  await dispatch(checkRestoredSends(sends));
};

/**
 * Called at sign-out. Deletes stored drafts that the server has as well. If the session has expired, only hides them,
 * because the user may lose access to the room, and to the server's draft, before the next sign-in.
 */
const leaveSavedDrafts = (account: string, wasUnasked: boolean) =>
  changeComposerDb(async (db) => {
    const change = db.transaction('drafts', 'readwrite');
    for (const draft of await change.store.getAll()) {
      const hasMore = draft.items.length > 0 || draft.replyMessageBody || draft.outdated.length > 0;
      if (draft.account !== account || !draft.isSaved || hasMore) continue;
      if (wasUnasked) await change.store.put({ ...draft, isParked: true });
      else await change.store.delete([account, draft.chatId]);
      // Deletes the draft's hash. Otherwise, text that is typed after the next sign-in would replace the server's draft
      // instead of being added to it.
      if (draft.teamId) storeDigest(account, draft.teamId, '');
    }
    await change.done;
  });

/** Called at sign-out. Drafts that aren't on the server are kept for the same user's next sign-in. */
function stopKeeping(): void {
  const { dispatch, getState } = lateBound.getStore();
  dispatch(saveTypedDrafts());
  stopFollowing?.();
  stopFollowing = null;
  stopSavingDrafts();
  resetDraftSync();
  const account = currentAccountKey();
  if (account) void leaveSavedDrafts(account, getState().auth.sessionExpired);
}
atSessionEnd(stopKeeping);
