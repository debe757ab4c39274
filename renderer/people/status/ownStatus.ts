import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { describeFailure, failureWords } from '../../server/chatAdapters/failures';
import type { OwnStatus } from '../../server/chatAdapters/records';
import { toOwnStatus } from '../../server/chatAdapters/statuses';
import type { Payload } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import type { NewStatus } from '../../server/chatService/people';
import type { Token } from '../../server/chatService/serviceAnswers';
import { sendOrFind } from '../../server/lostResponses/sendOrFind';
import { retryUntilResponse } from '../../server/lostResponses/sendUntilKnown';
import { requireResponse } from '../../server/requireResponse';
import type { PauseChoice } from './statusChoices';
import { statusActions as actions } from './statusSlice';
import { sweepStatuses, wantChangedStatus } from './userStatuses';

/** Increased by each request and each saved change, so that the response to an older request can be ignored. */
let generation = 0;
atSessionEnd(() => {
  generation += 1;
});

export const loadOwnStatus = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  generation += 1;
  const own = generation;
  const stillSignedIn = whileSignedIn(getState);
  if (!stillSignedIn()) return;
  dispatch(actions.ownStatusLoadStarted());
  const ask = async () =>
    own === generation ? requireResponse(await chatService.getOwnStatus(getState().auth.sessionId)) : null;
  try {
    // The server reports a changed status only once, so the request is repeated until the server responds or a newer
    // request starts.
    const response = await retryUntilResponse(ask);
    if (!response || own !== generation || !stillSignedIn()) return;
    dispatch(actions.ownStatusLoaded(toOwnStatus(response.status)));
    dispatch(sweepStatuses());
  } catch (failure) {
    log.warn('[status/loadOwnStatus] the status could not be read', describeFailure(failure));
    if (own === generation && stillSignedIn()) dispatch(actions.ownStatusLoadFailed());
  }
};

/**
 * Called when the server reports a changed status. This may be the user's own status, changed on another device, or a
 * colleague's.
 */
export const onOwnStatusChanged =
  (payload: Payload): AppThunk =>
  (dispatch, getState) => {
    const { status, auth } = getState();
    if (!status.ownStatusEvents) dispatch(actions.ownStatusEventsAvailable());
    const [changedId, ownId] = [Number(payload.user_id), Number(auth.currentUserId)];
    const isOfAnother = changedId > 0 && ownId > 0 && changedId !== ownId;
    if (!isOfAnother) void dispatch(loadOwnStatus());
    else if (status.askedAt[changedId] !== undefined) dispatch(wantChangedStatus(changedId));
  };

export const openStatusDialog = (): AppThunk => (dispatch) => {
  dispatch(actions.statusDialogOpened());
  void dispatch(loadOwnStatus());
};

export const closeStatusDialog = actions.statusDialogClosed;

interface Outcome {
  taken: (own: OwnStatus) => { type: string };
  refused: (failure: unknown) => void;
}

/**
 * Called after a failed request. If the server has saved the change nevertheless, returns the current status, otherwise
 * null. `before` is the status before the change.
 */
async function findStatus(token: Token, { dndFor, emoji, text }: NewStatus, before: OwnStatus | null) {
  const response = requireResponse(await chatService.getOwnStatus(token));
  const own = toOwnStatus(response.status);
  const isIt = dndFor ? own.dnd === (dndFor !== 'off') : own.emoji === (emoji || null) && own.text === (text || null);
  return isIt && JSON.stringify(own) !== JSON.stringify(before) ? response : null;
}

/** Sends a new status to the server. Resolves to true when it was accepted. A response after a sign-out is ignored. */
const writeStatus =
  (change: NewStatus, { taken, refused }: Outcome): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const { auth, status } = getState();
    const before = generation;
    try {
      const response = await sendOrFind(
        () => chatService.setOwnStatus(auth.sessionId, change),
        () => findStatus(auth.sessionId, change, status.own),
      );
      if (!stillSignedIn()) return false;
      const hasOtherChanges = generation !== before;
      // A running request may still return the old status, so its response is ignored.
      generation += 1;
      dispatch(taken(toOwnStatus(response?.status)));
      dispatch(sweepStatuses());
      // The status was also changed in another way meanwhile, for example on another device. Only the server knows which
      // change came last.
      if (hasOtherChanges) void dispatch(loadOwnStatus());
      return true;
    } catch (failure) {
      if (stillSignedIn()) refused(failure);
      return false;
    }
  };

const saveStatus =
  (change: NewStatus): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    dispatch(actions.statusSaveStarted());
    const { dialog } = getState().status;
    // If the user has opened the dialog again while the status was being saved, the dialog must stay open.
    const isSameDialog = () => getState().status.dialog === dialog;
    const refused = (failure: unknown) => {
      if (isSameDialog()) dispatch(actions.statusSaveFailed(failureWords(failure)));
    };
    const isTaken = await dispatch(writeStatus(change, { taken: actions.ownStatusLoaded, refused }));
    if (isTaken && isSameDialog()) dispatch(closeStatusDialog());
    return isTaken;
  };

export const setOwnStatusAsync = ({ emoji, text, clearAfter }: Record<'emoji' | 'text' | 'clearAfter', string>) =>
  saveStatus({ emoji: emoji.trim(), text: text.trim(), clearAfter });

/** Sets a status with its own end time, and optionally pauses notifications. Times are ISO strings. */
export const setOwnStatusUntilAsync = (
  status: Record<'emoji' | 'text' | 'expiresAt', string> & { dndUntil?: string },
) => saveStatus(status);

export const clearOwnStatusAsync = () => saveStatus({ emoji: '', text: '' });

export const pauseNotificationsAsync =
  (choice: PauseChoice | 'off'): AppThunk<Promise<boolean>> =>
  (dispatch) => {
    dispatch(actions.pauseStarted());
    const refused = (failure: unknown) => {
      dispatch(actions.pauseFinished(null));
      showToast(failureWords(failure), 'error');
    };
    return dispatch(writeStatus({ dndFor: choice }, { taken: actions.pauseFinished, refused }));
  };

export const resumeNotificationsAsync = () => pauseNotificationsAsync('off');
