/*
 * Connects the general share dialog to one notebook: it reads the members from the store, and
 * turns each change in the dialog into a dispatched action for that notebook. The dialog is open
 * as long as `notebook` isn't null. Changes go through `run`, which receives the action, the text
 * key for failure and the text key for success, in that order.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { useLast } from '../../foundation/controls/useLast';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { NotepadNotebook } from '../records/notebookRecords';
import { selectNotebookMembers } from '../selectors/meetingSelectors';
import { aiNotepadService } from '../service/aiNotepadService';
import {
  addNotebookMember,
  loadNotebookMembers,
  removeNotebookMember,
  updateNotebookMemberRole,
} from '../sharing/notebookMembers';
import { ShareDialog } from '../sharing/ShareDialog';
import { useMemberAction } from '../sharing/useMemberAction';
import { usePeopleSearch } from '../sharing/usePeopleSearch';
import { useRosterLoader } from '../sharing/useRosterLoader';

interface ShareNotebookModalProps {
  /** Null while the dialog is closed. */
  notebook: NotepadNotebook | null;
  onClose: () => void;
}

export function ShareNotebookModal({ notebook, onClose }: ShareNotebookModalProps) {
  const dispatch: AppDispatch = useDispatch();
  const shown = useLast(notebook);
  // Becomes undefined as soon as the dialog closes, whereas `shown` still supplies the members and
  // rights to draw. Loading and resetting depend on this ID, drawing on `shown`.
  const id = notebook?.id;
  const members = useSelector((state: RootState) => selectNotebookMembers(state, shown?.id));
  const sessionId = useSelector(({ auth }: RootState) => auth.sessionId);
  const { isBusy, error, setError, run } = useMemberAction(notebook !== null);

  const search = (query: string) => aiNotepadService.searchShareCandidates(sessionId, query);
  const people = usePeopleSearch(search, () => members.map(({ user_id }) => user_id));

  // Without an ID, the callback yields false and dispatches nothing, so a closed dialog loads no
  // members.
  const roster = useRosterLoader(id, async () => id !== undefined && dispatch(loadNotebookMembers(id)));
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs each time the dialog opens
  useEffect(() => {
    // Closing resets nothing. The old error and search text are cleared at the next opening, or
    // when the ID changes to another notebook.
    if (id === undefined) return;
    setError(null);
    people.setQuery('');
  }, [dispatch, id]);

  // Nothing has been shown yet. This return has to stay below the hooks, because React needs the
  // same hooks in the same order on every render.
  if (!shown) return null;
  // A right that is absent counts as granted, as only an explicit false withdraws it. When a
  // member is added, an empty name or email is left out of the request instead of being sent as an
  // empty value.
  return (
    <ShareDialog
      isOpen={notebook !== null}
      kind="notebook"
      members={members}
      roster={roster}
      canGrant={shown.canManageSharing !== false}
      canRemove={shown.canRemoveMembers !== false}
      searchQuery={people.query}
      searchResults={people.results}
      onSearchQueryChange={people.setQuery}
      isMembersBusy={isBusy}
      error={error}
      onAddMember={({ user_id: userId, name, email }, role) =>
        void run(
          () => dispatch(addNotebookMember(shown.id, { userId, role, ...(name && { name }), ...(email && { email }) })),
          'ai_notepad_share_add_failed',
          'ai_notepad_share_added_notebook',
        )
      }
      onChangeMemberRole={(userId, role) =>
        void run(
          () => dispatch(updateNotebookMemberRole(shown.id, userId, role)),
          'ai_notepad_share_role_failed',
          'ai_notepad_share_role_updated',
        )
      }
      onRemoveMember={(userId) =>
        void run(
          () => dispatch(removeNotebookMember(shown.id, userId)),
          'ai_notepad_share_remove_failed',
          'ai_notepad_share_removed',
        )
      }
      onClose={onClose}
    />
  );
}
