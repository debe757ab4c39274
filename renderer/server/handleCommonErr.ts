/*
 * Gives a failed request the effect that its `errorType` calls for, such as a sign-out, a message
 * or marking the server as down. `handleCommonErr` logs the error, takes the server's text from it
 * and looks up the matching entry in `reactions`. Each reaction gets the same three arguments, so
 * the table can mix plain reactions with those that `wipeOut` and `explain` build from a
 * parameter.
 */
import { authActionTypes } from '../foundation/authActionTypes';
import { noticeActions } from '../foundation/dialogs/noticeActions';
import { UNKNOWN_ERROR } from '../foundation/errors/parseApiError';
import { isLoggedOut } from '../foundation/errors/sessionErrors';
import { KV } from '../foundation/KV';
import { lateBound } from '../foundation/lateBound';
import { log } from '../foundation/log/log';
import { navigationActionTypes } from '../foundation/navigationActionTypes';
import type { AppDispatch, AppThunk, RootState } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { showToast, TOAST_MS } from '../foundation/utils/showToast';
import { commonActions } from './connectivity/commonActions';

type Reaction = (text: string, dispatch: AppDispatch, state: RootState) => void;

/** The sign-in actions are looked up at run time, because this layer can't import them. */
const auth = () => lateBound.getAuthActions();

/**
 * Several requests can fail because of the same expired session. Once the state counts as logged
 * out, later failures do nothing, so the user isn't notified again.
 */
const endSession: Reaction = (text, dispatch, state) => {
  if (isLoggedOut(state)) return;
  dispatch(auth().notifySessionExpired(text));
  dispatch(auth().logout());
};

/** Signs out and deletes the cached data and the downloads. The sign-in page then shows the server's message. */
const clearDevice: Reaction = (text, dispatch) => {
  dispatch(auth().logout(true));
  KV.showAlert = text;
};

const wipeOut =
  (errorType: string): Reaction =>
  (text, dispatch, state) => {
    // The result isn't awaited, so the sign-out below doesn't depend on how long the confirmation
    // takes.
    void dispatch(auth().confirmWipeOutAsync(errorType));
    clearDevice(text, dispatch, state);
  };

const wordsOr = (text: string) => text || translator.__('something_went_wrong');

/**
 * A signed-in user gets a toast that closes by itself. Without a session, the message appears in a
 * dialog instead.
 */
const tell: Reaction = (text, dispatch, state) => {
  if (state.auth?.isLoggedIn) showToast(wordsOr(text), 'error', { autoClose: TOAST_MS });
  else dispatch(noticeActions.dialogue({ title: translator.__('error_word'), message: wordsOr(text) }));
};

/**
 * The table stores the key of the title, not its translation. The text is looked up when the error
 * occurs, not when the module loads.
 */
const explain =
  (titleKey: string): Reaction =>
  (text, dispatch) =>
    dispatch(noticeActions.dialogue({ title: translator.__(titleKey), message: wordsOr(text), error_icon: true }));

/**
 * An `errorType` without an entry here is logged, but causes no reaction.
 */
const reactions: Record<string, Reaction> = {
  [authActionTypes.AUTHENTICATION_ERROR]: endSession,
  [authActionTypes.WIPEOUT_ERROR]: wipeOut(authActionTypes.WIPEOUT_ERROR),
  [authActionTypes.DEACTIVATE_ERROR]: wipeOut(authActionTypes.DEACTIVATE_ERROR),
  [authActionTypes.DISABLED_ERROR]: clearDevice,
  [authActionTypes.NO_PERMISSION_ERRORR]: tell,
  [authActionTypes.INAPPROPRIATE_USER]: tell,
  [navigationActionTypes.GENERIC_ERROR]: tell,
  // Ignores the server's text, because the action needs nothing but the fact that the server is
  // down.
  [authActionTypes.SERVER_DOWN_ERROR]: (_text, dispatch) => dispatch(commonActions.setServerDownEnable()),
  [navigationActionTypes.ADHOC_CHAT_CREATOR]: explain('adHoc_chat_unavailable'),
  [navigationActionTypes.PEOPLE_CHAT_CREATOR]: explain('unable_to_start_chat'),
};

/**
 * Handles errors that have the same effect everywhere, for example an expired session. Logs every error and never
 * throws.
 */
export const handleCommonErr =
  (error: unknown, tag: string): AppThunk =>
  (dispatch, getState) => {
    try {
      // Anything can be thrown, including null or a string. An empty record lets the code below
      // read fields without checking each time. Errors that are plain strings are handled
      // separately further down.
      const record = (typeof error === 'object' && error ? error : {}) as Record<string, unknown>;
      // `UNKNOWN_ERROR` is an internal code, not a message for users.
      const text = typeof record.error === 'string' && record.error !== UNKNOWN_ERROR ? record.error : '';
      // Logged before the reaction runs, so that the error is on record even if the reaction
      // itself throws.
      log.error(`${tag} = [handleCommonErr]`, ...(text ? [text] : []));
      const errorType = String(record.errorType ?? '');
      // The table is a plain object. Without the check for an own key, an `errorType` such as
      // `toString` would find an inherited function and call it.
      if (Object.hasOwn(reactions, errorType)) reactions[errorType]?.(text, dispatch, getState());
      if (typeof error === 'string') {
        log.error(error);
        if (error === translator.__('GenericSigninError')) dispatch(auth().logout());
      }
      if (typeof record.message === 'string') log.error('[handleCommonErr] message', record.message);
      if (record.stack) log.error('[handleCommonErr] stack', record.stack);
      // The error's own stack shows where it arose. This one shows where it was handled.
      log.error('[handleCommonErr] call stack', new Error().stack);
    } catch (failure) {
      log.error('[handleCommonErr]', (failure as Error)?.stack);
    }
  };
