/*
 * Changes the password on the server, then puts the returned configuration in the store and moves
 * to the next page of the sign-in. A failure is shown in a dialogue and reported through
 * `onFailure`. Neither outcome has an effect if the session ended while the request was running.
 */
import { noticeActions } from '../../foundation/dialogs/noticeActions';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { failureWords } from '../../server/chatAdapters/failures';
import { handleCommonErr } from '../../server/handleCommonErr';
import { configSuccess } from '../authCreators';
import { updatePassword as requestUpdate } from '../session/olderEndpoints';
import { navigateAfterLogin } from './navigateAfterLogin';

export const updatePassword =
  (oldPassword: string, newPassword: string, onFailure: () => void): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      const { conf } = await requestUpdate(oldPassword, newPassword, getState().auth.sessionId);
      if (!stillSignedIn()) return;
      dispatch(configSuccess(conf));
      // Uses the `conf` of the response, so `/changepassword` opens again if `MustChangePassword`
      // is still set there.
      dispatch(navigateAfterLogin(conf));
    } catch (failure) {
      if (!stillSignedIn()) return;
      // A failure that is a plain string counts as no response, and the string itself is
      // translated for the dialogue.
      const hasNoResponse = typeof failure === 'string';
      const message = hasNoResponse ? translator.__(failure) : failureWords(failure);
      dispatch(noticeActions.dialogue({ title: translator.__('error_word'), message }));
      // When there was no response, `handleCommonErr` would sign the user out, and the typed passwords would be lost.
      if (!hasNoResponse) dispatch(handleCommonErr(failure, '[auth action updatePassword]'));
      // Not reached when the session has ended, because of the return above.
      onFailure();
    }
  };
