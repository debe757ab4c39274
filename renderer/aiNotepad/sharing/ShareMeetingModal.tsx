/*
 * Connects the sharing dialog of one note to the Redux store, the people search and the member
 * thunks. Selectors supply the members, notebook readers and permissions, and `ShareDialog` gets
 * them as props. Adding a person, changing a role, removing someone and sharing with the attendees
 * all go through `run`, which shares one busy flag and one error between them. The thunks write
 * their results to the store, so the list changes through the selectors and not through local
 * state.
 */
import { useEffect, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import { selectMeetingById } from '../selectors/meetingSelectors';
import {
  selectCanManageSharing,
  selectCanRemoveMembers,
  selectMeetingMembers,
  selectNotebookReaders,
  selectNotebookReadersLoaded,
} from '../selectors/permissionSelectors';
import { aiNotepadService } from '../service/aiNotepadService';
import {
  addMeetingMember,
  loadMeetingMembers,
  removeMeetingMember,
  shareWithAttendeesAsync,
  updateMeetingMemberRole,
} from './meetingMembers';
import { ShareDialog } from './ShareDialog';
import { useMemberAction } from './useMemberAction';
import { usePeopleSearch } from './usePeopleSearch';
import { useRosterLoader } from './useRosterLoader';

interface ShareMeetingModalProps {
  /**
   * Can change while the dialog stays open, for example from 'local-1' to 5 when a new note gets
   * its ID from the server.
   */
  meetingId: Id;
  isOpen: boolean;
  onClose: () => void;
  onCopyNotes?: () => void;
}

export function ShareMeetingModal({ meetingId, isOpen, onClose, onCopyNotes }: ShareMeetingModalProps) {
  const dispatch: AppDispatch = useDispatch();
  const meeting = useSelector((state: RootState) => selectMeetingById(state, meetingId));
  const members = useSelector((state: RootState) => selectMeetingMembers(state, meetingId));
  // Someone who is both a reader and a member is listed once, as a member: with readers '7' and
  // '9' and member '9', the dialog gets only '7' as a notebook reader.
  const readers = useSelector((state: RootState) => selectNotebookReaders(state, meetingId));
  // While this is false, `onAddAttendees` below is undefined, so the dialog has no handler for
  // sharing with the attendees.
  const hasReaders = useSelector((state: RootState) => selectNotebookReadersLoaded(state, meetingId));
  const canGrant = useSelector((state: RootState) => selectCanManageSharing(state, meetingId));
  const canRemove = useSelector((state: RootState) => selectCanRemoveMembers(state, meetingId));
  const sessionId = useSelector(({ auth }: RootState) => auth.sessionId);
  const [notice, setNotice] = useState<string | null>(null);
  const { isBusy, error, setError, run } = useMemberAction(isOpen);

  const search = (query: string) => aiNotepadService.searchShareCandidates(sessionId, query);
  const people = usePeopleSearch(search, () => members.map(({ user_id }) => user_id));

  // The loader resolves to false after a failed load instead of rejecting, so the hook must read
  // the result to notice a failure.
  const roster = useRosterLoader(isOpen ? meetingId : null, () => dispatch(loadMeetingMembers(meetingId)));
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs each time the dialog opens
  useEffect(() => {
    // The effect also runs when the dialog closes, and then leaves everything as it is. Because it
    // depends on `isOpen` alone, a new `meetingId` doesn't clear a name that is being typed.
    if (!isOpen) return;
    setError(null);
    setNotice(null);
    people.setQuery('');
  }, [isOpen]);

  async function addAttendees(): Promise<void> {
    // Removes the result of an earlier attempt, so that it can't stand next to a new error.
    setNotice(null);
    // `run` reports only whether the action succeeded, so the closure carries the server's message
    // out to this variable.
    let message: string | null = null;
    const share = async () => {
      message = await dispatch(shareWithAttendeesAsync(meetingId));
    };
    // No success key is passed, because the text to show is known only after the server has
    // answered.
    const isDone = await run(share, 'ai_notepad_share_attendees_failed');
    // `||` also replaces an empty message with the translated default, which `??` would not do.
    if (isDone) setNotice(message || translator.__('ai_notepad_share_attendees_done'));
  }

  return (
    <ShareDialog
      isOpen={isOpen}
      members={members}
      roster={roster}
      notebookReaders={readers.filter(({ user_id }) => !members.some((member) => member.user_id === user_id))}
      notebookName={meeting?.notebook?.name}
      canGrant={canGrant}
      canRemove={canRemove}
      onCopyNotes={onCopyNotes}
      attendeeCount={meeting?.invitees?.length ?? 0}
      onAddAttendees={hasReaders ? () => void addAttendees() : undefined}
      notice={notice}
      searchQuery={people.query}
      searchResults={people.results}
      onSearchQueryChange={people.setQuery}
      isMembersBusy={isBusy}
      error={error}
      onAddMember={({ user_id: userId, name, email }, role) =>
        void run(
          () => dispatch(addMeetingMember(meetingId, { userId, role, ...(name && { name }), ...(email && { email }) })),
          'ai_notepad_share_add_failed',
          'ai_notepad_share_added',
        )
      }
      onChangeMemberRole={(userId, role) =>
        void run(
          () => dispatch(updateMeetingMemberRole(meetingId, userId, role)),
          'ai_notepad_share_role_failed',
          'ai_notepad_share_role_updated',
        )
      }
      onRemoveMember={(userId) =>
        void run(
          () => dispatch(removeMeetingMember(meetingId, userId)),
          'ai_notepad_share_remove_failed',
          'ai_notepad_share_removed',
        )
      }
      onClose={onClose}
    />
  );
}
