import { AppNav } from '../../foundation/session/AppNav';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { selectFeatureEnabled } from '../selectors/captureSelectors';

/**
 * Opens the note to which a link leads. Shows a message if the note doesn't exist or isn't shared with the user. False
 * if the notepad can't be used or loading failed: the link then opens in the browser.
 */
export const openNoteInApp =
  (noteId: Id): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (!AppNav.Get().useAiNotepad || selectFeatureEnabled(getState()) === false) return false;
    const { openNoteLink } = await import('./noteLinks');
    return dispatch(openNoteLink(noteId));
  };
