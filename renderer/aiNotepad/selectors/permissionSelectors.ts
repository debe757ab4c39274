/*
 * Decides what the user may do with a note, from the flags on the note and the account state in
 * the store. Rules built with `ofLive` share one check for unknown and deleted notes, while the
 * selectors for editing and deleting are written out because they answer differently in those
 * cases. A missing flag is read differently per right: editing and deleting are allowed unless the
 * flag is false, but leaving and logging an activity need an explicit true.
 */
import type { RootState } from '../../foundation/store/store';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { NotebookReader, NotepadMember } from '../records/sharingRecords';
import { selectMeetingById } from './meetingSelectors';
import { entryOf, type MaybeId, NOTHING, notepadOf } from './readers';

export const selectZedavCs = (state: RootState) => notepadOf(state).zedavCs;

/** Creates a selector that applies `rule` to a note. False for unknown notes and for notes in the trash. */
const ofLive =
  (rule: (meeting: NotepadMeeting, state: RootState) => boolean) =>
  (state: RootState, id: MaybeId): boolean => {
    const meeting = selectMeetingById(state, id);
    // `rule` runs last, so it can read the fields of the note without checking for null or the
    // trash itself.
    return meeting !== null && !meeting.deleted_at && rule(meeting, state);
  };

/** Older servers don't send sharing permissions. Users who can edit a note can then share it too. */
const hasSharingRights = ({ can_manage_sharing: manage, can_view_sharing: view }: NotepadMeeting) =>
  typeof manage === 'boolean' || typeof view === 'boolean';
const canEdit = ({ can_edit }: NotepadMeeting) => can_edit !== false;

/** Also true for a note that hasn't been loaded yet. */
export const selectCanEditMeeting = (state: RootState, id: MaybeId): boolean => {
  const meeting = selectMeetingById(state, id);
  return !meeting || (!meeting.deleted_at && canEdit(meeting));
};

/**
 * As soon as either sharing flag is a boolean, the right to edit no longer counts. A note with
 * just `can_view_sharing: true` can be edited, but its sharing can't be managed.
 */
export const selectCanManageSharing = ofLive((meeting) =>
  hasSharingRights(meeting) ? meeting.can_manage_sharing === true : canEdit(meeting),
);
export const selectCanViewSharing = ofLive((meeting) =>
  hasSharingRights(meeting)
    ? meeting.can_manage_sharing === true || meeting.can_view_sharing === true
    : canEdit(meeting),
);
/**
 * An explicit `can_remove_members` wins. Without it, the right to view sharing is enough:
 * `can_manage_sharing: false` with `can_view_sharing: true` gives true.
 */
export const selectCanRemoveMembers = ofLive(
  (meeting) =>
    meeting.can_remove_members ?? (hasSharingRights(meeting) ? meeting.can_view_sharing === true : canEdit(meeting)),
);
export const selectCanLeaveMeeting = ofLive(({ can_leave }) => can_leave === true);
/**
 * Ignores `deleted_at`, so it is also true for a note in the trash and for an unknown one, unless
 * `can_delete` is false.
 */
export const selectCanDeleteMeeting = (state: RootState, id: MaybeId): boolean =>
  selectMeetingById(state, id)?.can_delete !== false;

export const selectCanLinkAccount = ofLive(({ can_change_notebook }, state) => {
  const { status, accounts } = selectZedavCs(state);
  return status === 'available' && accounts.length > 0 && can_change_notebook !== false;
});
export const selectCanUnlinkAccount = ofLive(
  (meeting, state) => Boolean(meeting.account) && selectZedavCs(state).status === 'available' && canEdit(meeting),
);
export const selectLoggedActivity = (state: RootState, id: MaybeId) => {
  const meeting = selectMeetingById(state, id);
  return meeting && !meeting.deleted_at ? (meeting.logged_activity ?? null) : null;
};
export const selectCanLogActivity = ofLive(
  ({ logged_activity, can_log_activity }) => !logged_activity && can_log_activity === true,
);

export const selectMeetingMembers = (state: RootState, id: MaybeId): readonly NotepadMember[] =>
  entryOf(notepadOf(state).membersByMeeting, id) ?? NOTHING;
export const selectNotebookReaders = (state: RootState, id: MaybeId): readonly NotebookReader[] =>
  entryOf(notepadOf(state).notebookReadersByMeeting, id) ?? NOTHING;
/**
 * `selectNotebookReaders` returns an empty array both for a missing entry and for a stored empty
 * list. This selector tells them apart, because a stored empty list isn't undefined.
 */
export const selectNotebookReadersLoaded = (state: RootState, id: MaybeId): boolean =>
  entryOf(notepadOf(state).notebookReadersByMeeting, id) !== undefined;
