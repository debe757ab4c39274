import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { keep, keptAccount } from './keptDb';
import { stopKeepingDrafts, writeTyped } from './keptDrafts';
import { dropUnusedFiles } from './keptFiles';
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
    const state = getState();
    const earlier = pendingSends;
    pendingSends = state.sendBar.pendingSends;
    if (pendingSends !== earlier) keepChangedSends(state, earlier);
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
  await dispatch(settleSends(await dispatch(restoreUnsent())));
};

const forgetAccount = (account: string) =>
  keep(async (db) => {
    const change = db.transaction(['sends', 'drafts'], 'readwrite');
    const [sends, drafts] = [change.objectStore('sends'), change.objectStore('drafts')];
    for (const send of await sends.getAll()) if (send.account === account) await sends.delete(send.clientUuid);
    for (const draft of await drafts.getAll()) {
      if (draft.account === account) await drafts.delete([account, draft.chatId]);
    }
    await change.done;
  });

async function forgetUnsent(): Promise<void> {
  const { dispatch, getState } = lateBound.getStore();
  dispatch(writeTyped());
  stopFollowing?.();
  stopFollowing = null;
  stopKeepingDrafts();
  const account = keptAccount();
  // A session that ran out is no reason to lose anything: the same person finds it after the next sign-in.
  if (!account || getState().auth.sessionExpired) return;
  await forgetAccount(account);
  await dropUnusedFiles();
}
atSessionEnd(() => {
  forgetUnsent().catch((failure) => log.error('[composer/kept]', failure));
});
