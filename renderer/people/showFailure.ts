import { noticeActions } from '../foundation/dialogs/noticeActions';
import type { AppThunk } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { failureWords } from '../server/chatAdapters/failures';
import { handleCommonErr } from '../server/handleCommonErr';

/** Shows an error dialog when an action of the user has failed. */
export const showFailure =
  (failure: unknown, tag: string): AppThunk =>
  (dispatch) => {
    dispatch(noticeActions.dialogue({ title: translator.__('error_word'), message: failureWords(failure) }));
    dispatch(handleCommonErr(failure, tag));
  };
