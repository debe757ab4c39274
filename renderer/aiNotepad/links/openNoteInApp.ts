import { AppNav } from '../../foundation/session/AppNav';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { selectFeatureEnabled } from '../selectors/captureSelectors';

/** Opens a note that a link leads to. False for people without the notepad. */
export const openNoteInApp =
  (noteId: Id): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (!AppNav.Get().useAiNotepad || selectFeatureEnabled(getState()) === false) return false;
    const { openNoteLink } = await import('./noteLinks');
    return dispatch(openNoteLink(noteId));
  };
