/*
 * Drives the modal that lists a room's unread important messages: opening it, loading the list and
 * confirming entries. The thunks share the modal's slice of the store, and the room must be set
 * before a fetch or a confirmation, because both read `roomId` from there. Confirming goes through
 * `acknowledge`, which removes an entry only after `confirmMessageAsync` has resolved. Each thunk
 * that waits for the server checks afterwards that the session in which it began still lasts, so
 * late answers don't change the state of a later session.
 */
import { clearRoomImportantCount } from '../../chats/store/importantAcks';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { confirmMessageAsync } from '../changes/confirmMessageAsync';
import { readImportantMessages } from './readImportantMessages';
import { unreadImportantTypes as types } from './unreadImportantTypes';

type Id = string | number;

const TAG = '[UnreadImportantMessagesModal/actions]';

const initUnreadImportantMessagesModal =
  (roomId: Id | null): AppThunk =>
  (dispatch) => {
    dispatch({ type: types.TOGGLE, toggle: true });
    dispatch({ type: types.SET_ROOM, roomId });
  };

const toggle =
  (isOpen?: boolean): AppThunk =>
  (dispatch, getState) => {
    // Without an argument the current state is flipped. An explicit `false` still closes the
    // modal, because `??` falls back only on null or undefined.
    const isOpenNow = getState().modals.unreadImportantMessagesModal.isOpenUnreadImportantMessagesModal;
    dispatch({ type: types.TOGGLE, toggle: isOpen ?? !isOpenNow });
  };

const fetchAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { roomId } = getState().modals.unreadImportantMessagesModal;
  if (!roomId) {
    dispatch({ type: types.SET_ERROR, error: true });
    return;
  }
  const stillSignedIn = whileSignedIn(getState);
  // The modal may have been switched to another room while the request was running. Then neither
  // the messages nor the error of the old room may be shown.
  const isCurrent = () => stillSignedIn() && getState().modals.unreadImportantMessagesModal.roomId === roomId;
  dispatch({ type: types.SET_LOADING, loading: true });
  try {
    const messages = await readImportantMessages(getState().auth.sessionId, roomId);
    if (!isCurrent()) return;
    dispatch({ type: types.SET_MESSAGES, messages });
    // An empty answer shows that nothing is left to confirm, so the room's count of important
    // messages is cleared too.
    if (messages.length === 0) dispatch(clearRoomImportantCount({ roomId }));
  } catch (failure) {
    log.error(`${TAG} fetchAsync `, (failure as Error)?.message);
    if (isCurrent()) dispatch({ type: types.SET_ERROR, error: true });
  }
};

/**
 * Errors aren't caught here. A rejected confirmation skips the removal and reaches the caller,
 * which logs it and tells the user.
 */
const acknowledge =
  (roomId: Id, messageId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    await dispatch(confirmMessageAsync(roomId, messageId));
    if (stillSignedIn()) dispatch({ type: types.REMOVE_MESSAGE, messageId });
  };

const acknowledgeOneAsync =
  (serverId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { roomId } = getState().modals.unreadImportantMessagesModal;
    if (!roomId) return;
    const stillSignedIn = whileSignedIn(getState);
    try {
      await dispatch(acknowledge(roomId, serverId));
    } catch (failure) {
      log.error(`${TAG} acknowledgeOneAsync `, (failure as Error)?.message);
      if (stillSignedIn()) showToast('something_went_wrong', 'error');
    }
  };

/** Confirms all messages in the list, one after the other. A message stays in the list if its confirmation fails. */
const acknowledgeAllAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { roomId, messages } = getState().modals.unreadImportantMessagesModal;
  if (!roomId || messages.length === 0) return;
  const stillSignedIn = whileSignedIn(getState);
  dispatch({ type: types.SET_ACKING, acking: true });
  let hasFailed = false;
  // The loop runs over the list as it was at the start, while entries are removed from the store.
  // An error doesn't end it: if the second of three confirmations fails, the third is still tried,
  // and one toast appears at the end.
  for (const { id } of messages) {
    try {
      if (stillSignedIn()) await dispatch(acknowledge(roomId, id));
    } catch (failure) {
      log.error(`${TAG} acknowledgeAllAsync `, (failure as Error)?.message);
      hasFailed = true;
    }
  }
  if (!stillSignedIn()) return;
  dispatch({ type: types.SET_ACKING, acking: false });
  if (hasFailed) showToast('something_went_wrong', 'error');
};

/**
 * Called when the user has confirmed a message in the conversation or on another device. Removes the message from the
 * open list of important messages.
 */
const removeMessageForAck =
  (acked: { roomId: Id; messageId: Id }): AppThunk =>
  (dispatch, getState) => {
    const { isOpenUnreadImportantMessagesModal, roomId, messages } = getState().modals.unreadImportantMessagesModal;
    if (!isOpenUnreadImportantMessagesModal || String(roomId) !== String(acked.roomId)) return;
    // IDs are compared as numbers, so "17" matches 17. The removal then uses the ID in the form
    // that the list holds.
    const listed = messages.find(({ id }) => Number(id) === Number(acked.messageId));
    if (listed) dispatch({ type: types.REMOVE_MESSAGE, messageId: listed.id });
  };

export const unreadImportantMessagesActions = {
  initUnreadImportantMessagesModal,
  toggle,
  fetchAsync,
  acknowledgeOneAsync,
  acknowledgeAllAsync,
  removeMessageForAck,
};
