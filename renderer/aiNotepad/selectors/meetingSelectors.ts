/*
 * Reads meetings and notebooks from the notepad's part of the store. Plain selectors return stored
 * values directly, while the ones that build arrays are memoized with `createSelector`, so
 * unchanged inputs give the same array again. They form a chain: the ID list and the map of
 * records become the meeting list, and from that list come the pinned-first order and the
 * notebooks of the listed notes.
 */
import { createSelector } from '@reduxjs/toolkit';
import type { RootState } from '../../foundation/store/store';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { NotepadMember } from '../records/sharingRecords';
import { entryOf, type MaybeId, NOTHING, notepadOf } from './readers';

export const selectMeetingIds = (state: RootState) => notepadOf(state).meetings.allIds;
export const selectMeetingsLoading = (state: RootState) => notepadOf(state).meetings.isLoading;
export const selectMeetingsError = (state: RootState) => notepadOf(state).meetings.error;
export const selectMeetingsHasMore = (state: RootState) => notepadOf(state).meetings.hasMore;
export const selectMeetingsPage = (state: RootState) => notepadOf(state).meetings.page;
export const selectMeetingById = (state: RootState, id: MaybeId): NotepadMeeting | null =>
  notepadOf(state).meetings.byId.get(id) ?? null;
export const selectShownMeeting = (state: RootState) => selectMeetingById(state, notepadOf(state).shownMeetingId);
export const selectDetailTab = (state: RootState) => notepadOf(state).detailTab;

/**
 * A boolean `pinned` wins over the timestamp, so `pinned: false` with `pinned_at: 'x'` isn't
 * pinned. The timestamp decides when `pinned` is null or undefined.
 */
export const isMeetingPinned = ({ pinned, pinned_at }: Pick<NotepadMeeting, 'pinned' | 'pinned_at'>): boolean =>
  pinned ?? Boolean(pinned_at);

/**
 * Keeps the order of the IDs and drops an ID that has no record in the map.
 */
export const selectMeetingList = createSelector(
  [selectMeetingIds, (state: RootState) => notepadOf(state).meetings.byId],
  (ids, byId): NotepadMeeting[] => ids.map((id) => byId.get(id)).filter((meeting) => meeting !== undefined),
);

export const selectMeetingListPinnedFirst = createSelector([selectMeetingList], (meetings) => {
  const pinned = meetings.filter(isMeetingPinned);
  // If no note or every note is pinned, the order can't change and the input array itself is
  // returned. Otherwise both groups keep their inner order: 1, 2 (pinned), 3 (pinned) becomes 2,
  // 3, 1.
  return pinned.length === 0 || pinned.length === meetings.length
    ? meetings
    : [...pinned, ...meetings.filter((meeting) => !isMeetingPinned(meeting))];
});

export const selectNotebooks = (state: RootState) => notepadOf(state).notebooks;
export const selectNotebookMembers = (state: RootState, notebookId: MaybeId): readonly NotepadMember[] =>
  entryOf(notepadOf(state).membersByNotebook, notebookId) ?? NOTHING;

/** The notebooks to which the listed notes belong. Used until the server has sent the full list of notebooks. */
export const selectNotebooksOfMeetings = createSelector([selectMeetingList], (meetings) => {
  const names = new Map<string, string>();
  for (const { notebook } of meetings) {
    const id = notebook?.id == null ? '' : String(notebook.id);
    // The first listed note of a notebook decides its name, and later notes don't replace it. The
    // ID stands in for a missing or empty name.
    if (id && !names.has(id)) names.set(id, notebook?.name || id);
  }
  return [...names].map(([id, name]) => ({ id, name })).sort((one, other) => one.name.localeCompare(other.name));
});

/** True while the notebooks are being loaded for the first time. */
export const selectNotebooksPending = (state: RootState): boolean => {
  const { loaded, unavailable, items } = selectNotebooks(state);
  return !loaded && !unavailable && !items.length;
};
