import type { Action } from '@reduxjs/toolkit';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import type { GrantedRole, MemberRoster, NotepadMember, ShareTarget } from '../records/sharingRecords';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';

export interface NewMember {
  userId: Id;
  role: GrantedRole;
  /** `name` and `email` are shown in the list of members if the server's response doesn't contain them. */
  name?: string;
  email?: string;
  idempotencyKey?: string;
}

/** Loads the members of a note or a notebook. Null after a failure or a sign-out. */
export const loadRoster =
  (tag: string, target: ShareTarget): AppThunk<Promise<MemberRoster | null>> =>
  async (_dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      const roster = await aiNotepadService.getMemberRoster(getState().auth.sessionId, target);
      return stillSignedIn() ? roster : null;
    } catch (failure) {
      log.error(tag, failure);
      const isOff = failure instanceof AiNotepadApiError && failure.code === 'sharing_disabled';
      if (isOff && stillSignedIn()) showToast('ai_notepad_sharing_disabled', 'error');
      return null;
    }
  };

/**
 * Changes who has access to a note or notebook, and then updates the Redux store. Rejects on failure, so that the
 * dialog can show the error.
 */
export const changeAccess =
  <Result>(
    tag: string,
    request: (token: string | null) => Promise<Result>,
    toChange: (response: Result) => Action,
  ): AppThunk<Promise<Result>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      const response = await request(getState().auth.sessionId);
      if (stillSignedIn()) dispatch(toChange(response));
      return response;
    } catch (failure) {
      log.error(tag, failure);
      throw failure;
    }
  };

/** Returns the new member. If the server's response contains no user ID, uses the one from the request. */
export const addedMember = ({ userId, role, name, email }: NewMember, response: NotepadMember): NotepadMember => ({
  ...(name && { name }),
  ...(email && { email }),
  ...response,
  ...(!response.user_id && { user_id: String(userId), role }),
});
