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
  /** For the list, in case the server answers without them. */
  name?: string;
  email?: string;
  idempotencyKey?: string;
}

/** Who reads and writes it; null when that can't be learnt, or the session has ended. */
export const readRoster =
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

/** Changes who has access, then tells the store. The dialog that asked says why it failed. */
export const changeAccess =
  <Answer>(
    tag: string,
    request: (token: string | null) => Promise<Answer>,
    toChange: (answer: Answer) => Action,
  ): AppThunk<Promise<Answer>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      const answer = await request(getState().auth.sessionId);
      if (stillSignedIn()) dispatch(toChange(answer));
      return answer;
    } catch (failure) {
      log.error(tag, failure);
      throw failure;
    }
  };

/** The new row, also when the server's answer names nobody. */
export const addedMember = ({ userId, role, name, email }: NewMember, answer: NotepadMember): NotepadMember => ({
  ...(name && { name }),
  ...(email && { email }),
  ...answer,
  ...(!answer.user_id && { user_id: String(userId), role }),
});
