/*
 * Thunks that read and change who has access to a notebook, using the same `roster` helpers as
 * those for notes but with a target of kind 'notebook'. The server is asked first, and the store
 * changes only after a success and while the user is still signed in. Leaving a notebook also
 * reloads the notes and notebooks, since it can affect notes that the user saw only through it.
 * Loading and leaving resolve to false on failure; the other thunks reject.
 */
import { log } from '../../foundation/log/log';
import { runOwnRemoval } from '../../foundation/session/runOwnRemoval';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import {
  notebookLeft,
  notebookMemberAdded,
  notebookMemberRemoved,
  notebookMemberRoleChanged,
  notebookMembersLoaded,
} from '../aiNotepadSlice';
import { currentListParams, loadMeetingsAsync } from '../list/loadMeetingsAsync';
import { loadNotebooksAsync } from '../notebooks/notebookThunks';
import type { GrantedRole, ShareTarget } from '../records/sharingRecords';
import { aiNotepadService } from '../service/aiNotepadService';
import { addedMember, changeAccess, loadRoster, type NewMember } from './roster';

const target = (id: Id): ShareTarget => ({ kind: 'notebook', id });

export const loadNotebookMembers =
  (notebookId: Id): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    const roster = await dispatch(loadRoster('[aiNotepad/loadNotebookMembers]', target(notebookId)));
    // Only `members` is taken from the roster, whereas the thunk for notes stores all of its
    // fields.
    if (roster) dispatch(notebookMembersLoaded({ notebookId, members: roster.members }));
    return roster !== null;
  };

/**
 * `addedMember` fills gaps in the response from the request: if the response has no name, the name
 * in `member` is shown.
 */
export const addNotebookMember = (notebookId: Id, member: NewMember) =>
  changeAccess(
    '[aiNotepad/addNotebookMember]',
    (token) => aiNotepadService.addTargetMember(token, target(notebookId), member),
    (response) => notebookMemberAdded({ notebookId, member: addedMember(member, response) }),
  );

export const updateNotebookMemberRole = (notebookId: Id, userId: Id, role: GrantedRole) =>
  changeAccess(
    '[aiNotepad/updateNotebookMemberRole]',
    (token) => aiNotepadService.updateTargetMemberRole(token, target(notebookId), userId, role),
    () => notebookMemberRoleChanged({ notebookId, userId, role }),
  );

export const removeNotebookMember = (notebookId: Id, userId: Id) =>
  changeAccess(
    '[aiNotepad/removeNotebookMember]',
    (token) => aiNotepadService.removeTargetMember(token, target(notebookId), userId),
    () => notebookMemberRemoved({ notebookId, userId }),
  );

/** Removes the user's own access to a notebook, and to notes that they could only see through it. */
export const leaveNotebook =
  (notebookId: Id): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { sessionId, currentUserId } = getState().auth;
    // Without a current user there is nobody to remove, so this ends before any request or toast.
    if (!currentUserId) return false;
    const stillSignedIn = whileSignedIn(getState);
    const { items } = getState().aiNotepad.notebooks;
    // The title is looked up before the notebook leaves the store, because the toast needs it
    // later. IDs can be numbers or strings, so both sides are converted: 5 matches '5'.
    const notebook = items.find(({ id }) => String(id) === String(notebookId))?.title ?? '';
    try {
      await runOwnRemoval(`notebook ${notebookId}`, () =>
        aiNotepadService.removeTargetMember(sessionId, target(notebookId), currentUserId),
      );
    } catch (failure) {
      log.error('[aiNotepad/leaveNotebook]', failure);
      if (stillSignedIn()) showToast('ai_notepad_leave_failed', 'error');
      return false;
    }
    // Leaving has succeeded on the server, so this is true, but the store now belongs to a session
    // that has ended.
    if (!stillSignedIn()) return true;
    // Updates the store at once, before the slower reloads below.
    dispatch(notebookLeft({ notebookId }));
    showToast(fillTemplate('ai_notepad_left_notebook', { notebook }), 'success');
    const parameters = currentListParams();
    // `allSettled` keeps a failed reload from turning a successful leave into a rejection. If
    // there are no list parameters, the first entry is just a falsy value, which counts as
    // settled, and the notebooks are still reloaded.
    await Promise.allSettled([
      parameters && dispatch(loadMeetingsAsync(sessionId, parameters)),
      dispatch(loadNotebooksAsync()),
    ]);
    return true;
  };
