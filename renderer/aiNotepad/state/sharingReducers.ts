/*
 * Keeps the members of meetings and of notebooks in two tables of the same shape, and the
 * suggested chat of each meeting. The reducers for both kinds of members pass their table to the
 * same helpers, so adding, changing and removing work alike for them. Loading replaces a list as a
 * whole, and the other actions then adjust single people in it. A meeting may also have a list of
 * people who can read it through its notebook, which has to agree with its members.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import type { Id } from '../../server/endpoints/pathParts';
import type { MemberRole, NotebookReader, NotepadMember, SuggestedChat } from '../records/sharingRecords';
import type { NotepadDraft } from './aiNotepadState';
import type { SuggestedChatState } from './contentState';

interface OfMeeting {
  meetingId: Id;
}
interface OfNotebook {
  notebookId: Id;
}
type Rosters = Record<string, NotepadMember[]>;

/**
 * Compares IDs as text, so 12 and "12" are the same person. Returns a new array, which is empty if
 * there was no list.
 */
function without<Person extends { user_id: string }>(people: readonly Person[] | undefined, userId: Id): Person[] {
  return (people ?? []).filter(({ user_id }) => String(user_id) !== String(userId));
}

/**
 * Removes the person first, so adding someone twice gives one entry, with the newer data and at
 * the end of the list. Creates the list if it is missing.
 */
function addMember(rosters: Rosters, id: Id, member: NotepadMember): void {
  rosters[String(id)] = [...without(rosters[String(id)], member.user_id), member];
}

/**
 * Changes the entry in place, so the person keeps their position. Does nothing if the list or the
 * person is unknown.
 */
function changeRole(rosters: Rosters, id: Id, userId: Id, role: MemberRole): void {
  const member = rosters[String(id)]?.find(({ user_id }) => String(user_id) === String(userId));
  if (member) member.role = role;
}

function removeMember(rosters: Rosters, id: Id, userId: Id): void {
  // Without this check, removing someone from a list that was never loaded would store an empty
  // list, as if it had no members.
  if (rosters[String(id)]) rosters[String(id)] = without(rosters[String(id)], userId);
}

/**
 * Sets the chat that is suggested for posting a note. The previous suggestion stays visible while another is being
 * loaded.
 */
function suggest(
  { suggestedChatByMeeting }: NotepadDraft,
  meetingId: Id,
  status: SuggestedChatState['status'],
  chat: SuggestedChat | null = suggestedChatByMeeting[String(meetingId)]?.chat ?? null,
): void {
  // Callers that omit the chat keep the previous one through the default value. An explicit null
  // isn't replaced by the default, so it clears the suggestion.
  suggestedChatByMeeting[String(meetingId)] = { status, chat };
}

export const sharingReducers = {
  meetingMembersLoaded(
    state: NotepadDraft,
    {
      payload: { meetingId, members, notebookReaders },
    }: PayloadAction<OfMeeting & { members: NotepadMember[]; notebookReaders?: NotebookReader[] | null }>,
  ) {
    state.membersByMeeting[String(meetingId)] = members;
    // A response without readers leaves the earlier list in place, while an empty list replaces
    // it.
    if (notebookReaders) state.notebookReadersByMeeting[String(meetingId)] = notebookReaders;
  },
  meetingMemberAdded(
    { membersByMeeting, notebookReadersByMeeting }: NotepadDraft,
    { payload: { meetingId, member } }: PayloadAction<OfMeeting & { member: NotepadMember }>,
  ) {
    const key = String(meetingId);
    addMember(membersByMeeting, meetingId, member);
    // Someone who becomes a member is taken off the readers, so that they don't appear in both
    // lists. If no readers were loaded, none are created.
    if (notebookReadersByMeeting[key])
      notebookReadersByMeeting[key] = without(notebookReadersByMeeting[key], member.user_id);
  },
  meetingMemberRoleChanged(
    { membersByMeeting }: NotepadDraft,
    { payload: { meetingId, userId, role } }: PayloadAction<OfMeeting & { userId: Id; role: MemberRole }>,
  ) {
    changeRole(membersByMeeting, meetingId, userId, role);
  },
  meetingMemberRemoved(
    { membersByMeeting }: NotepadDraft,
    { payload: { meetingId, userId } }: PayloadAction<OfMeeting & { userId: Id }>,
  ) {
    removeMember(membersByMeeting, meetingId, userId);
  },
  notebookMembersLoaded(
    { membersByNotebook }: NotepadDraft,
    { payload: { notebookId, members } }: PayloadAction<OfNotebook & { members: NotepadMember[] }>,
  ) {
    membersByNotebook[String(notebookId)] = members;
  },
  notebookMemberAdded(
    { membersByNotebook }: NotepadDraft,
    { payload: { notebookId, member } }: PayloadAction<OfNotebook & { member: NotepadMember }>,
  ) {
    addMember(membersByNotebook, notebookId, member);
  },
  notebookMemberRoleChanged(
    { membersByNotebook }: NotepadDraft,
    { payload: { notebookId, userId, role } }: PayloadAction<OfNotebook & { userId: Id; role: MemberRole }>,
  ) {
    changeRole(membersByNotebook, notebookId, userId, role);
  },
  notebookMemberRemoved(
    { membersByNotebook }: NotepadDraft,
    { payload: { notebookId, userId } }: PayloadAction<OfNotebook & { userId: Id }>,
  ) {
    removeMember(membersByNotebook, notebookId, userId);
  },

  suggestedChatLoadStarted(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<OfMeeting>) {
    suggest(state, meetingId, 'loading');
  },
  suggestedChatLoaded(
    state: NotepadDraft,
    { payload: { meetingId, chat } }: PayloadAction<OfMeeting & { chat: SuggestedChat | null }>,
  ) {
    // Null is a valid result here: loading has finished, and there is no chat to suggest.
    suggest(state, meetingId, 'ready', chat);
  },
  suggestedChatLoadFailed(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<OfMeeting>) {
    // Keeps the chat from an earlier load, so a failed status can still come with a suggestion.
    suggest(state, meetingId, 'failed');
  },
};
