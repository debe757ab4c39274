/*
 * Changes the list of notebooks, the notes that point to them, and the list view in a draft of the
 * state. A note holds its notebook twice, as an ID and as a small object with a name, so moving,
 * removing or restoring must set both. Removing a notebook and restoring it work as a pair: the
 * first clears the links of the notes, and the second sets them again from the IDs that the action
 * brings. Notes are written through the helpers for meeting records and not changed in place.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import { compareNames } from '../../foundation/text/compareNames';
import type { Id } from '../../server/endpoints/pathParts';
import { defaultListView, type ListView } from '../list/listViewStorage';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { NotepadNotebook } from '../records/notebookRecords';
import type { NotepadDraft } from './aiNotepadState';
import { patchMeeting, putMeeting } from './mergeMeetingRecord';

/**
 * Compares IDs as text, so that 7 and "7" are the same. Null and undefined both become an empty
 * text, so two missing IDs are equal.
 */
const idText = (id: Id | null | undefined) => String(id ?? '');

/**
 * The plain ID wins over the one in the nested object. Null means that the note has neither.
 */
export const notebookIdOf = ({ notebook_id, notebook }: NotepadMeeting) => notebook_id ?? notebook?.id ?? null;

/** Returns a notebook's ID as a number, because the server uses numbers. */
const toNotebookNumber = (id: Id | null) =>
  id === null ? null : Number.isFinite(Number(id)) ? Number(id) : (id as never);

function findNotebook({ notebooks }: NotepadDraft, id: Id | null) {
  return notebooks.items.find((notebook) => idText(notebook.id) === idText(id));
}

function takeOutNotebook(state: NotepadDraft, notebookId: Id): void {
  const { notebooks, listView } = state;
  notebooks.items = notebooks.items.filter(({ id }) => idText(id) !== idText(notebookId));
  // If the removed notebook was selected, the list falls back to the default selection. The spread
  // makes a copy, so later changes can't reach the shared default.
  if (listView.selection.kind === 'notebook' && idText(listView.selection.id) === idText(notebookId))
    listView.selection = { ...defaultListView.selection };
}

function changeMeetings(
  state: NotepadDraft,
  isMeant: (meeting: NotepadMeeting) => boolean,
  fields: Partial<NotepadMeeting>,
): void {
  // The given fields overwrite those of the note, and the other fields stay.
  for (const meeting of state.meetings.byId.rows()) if (isMeant(meeting)) putMeeting(state, { ...meeting, ...fields });
}

export const notebookReducers = {
  notebooksLoaded(state: NotepadDraft, { payload: { notebooks } }: PayloadAction<{ notebooks: NotepadNotebook[] }>) {
    // Replaces the whole object, so an earlier `unavailable` flag disappears too.
    state.notebooks = { items: notebooks, loaded: true };
  },
  notebooksHydrated({ notebooks }: NotepadDraft, { payload }: PayloadAction<{ notebooks: NotepadNotebook[] }>) {
    // Fills only an empty list that hasn't been loaded, and leaves `loaded` false. A loaded list
    // is therefore not overwritten by this one.
    if (!notebooks.loaded && !notebooks.items.length) notebooks.items = payload.notebooks;
  },
  notebooksUnavailable({ notebooks }: NotepadDraft) {
    if (!notebooks.loaded) notebooks.unavailable = true;
  },
  notebookCreated(
    { notebooks: { items } }: NotepadDraft,
    { payload: { notebook } }: PayloadAction<{ notebook: NotepadNotebook }>,
  ) {
    const known = items.findIndex(({ id }) => idText(id) === idText(notebook.id));
    // Finds the first title that sorts after the new one. With "Alpha" and "Delta", a new "Beta"
    // gets index 1. Without such a title the result is -1, and the notebook goes to the end.
    const next = items.findIndex(({ title }) => compareNames(title, notebook.title) > 0);
    // A notebook that is already listed is replaced where it stands, so receiving it twice adds no
    // duplicate.
    if (known >= 0) items[known] = notebook;
    else items.splice(next < 0 ? items.length : next, 0, notebook);
  },
  notebookRenamed(
    state: NotepadDraft,
    { payload: { notebookId, title } }: PayloadAction<{ notebookId: Id; title: string }>,
  ) {
    const notebook = findNotebook(state, notebookId);
    if (notebook) notebook.title = title;
    for (const meeting of state.meetings.byId.rows())
      if (meeting.notebook && idText(meeting.notebook.id) === idText(notebookId))
        putMeeting(state, { ...meeting, notebook: { ...meeting.notebook, name: title } });
  },
  notebookRemoved(state: NotepadDraft, { payload: { notebookId } }: PayloadAction<{ notebookId: Id }>) {
    takeOutNotebook(state, notebookId);
    // Both fields must be cleared, because `notebookIdOf` would otherwise fall back to the nested
    // object and still find the old notebook.
    changeMeetings(state, (meeting) => idText(notebookIdOf(meeting)) === idText(notebookId), {
      notebook_id: null,
      notebook: null,
    });
  },
  /** Called when a notebook couldn't be deleted. Shows the notebook again, with its notes. */
  notebookRestored(
    state: NotepadDraft,
    {
      payload: { notebook, at, meetingIds },
    }: PayloadAction<{ notebook: NotepadNotebook; at: number; meetingIds: readonly Id[] }>,
  ) {
    // A negative position would make `splice` count from the end, so it becomes 0. A position
    // beyond the end appends.
    if (!findNotebook(state, notebook.id)) state.notebooks.items.splice(Math.max(0, at), 0, notebook);
    for (const id of meetingIds)
      patchMeeting(state, id, {
        notebook_id: toNotebookNumber(notebook.id),
        notebook: { id: notebook.id, name: notebook.title },
      });
  },
  // Unlike `notebookRemoved`, this leaves the notebook fields of the notes as they are, but drops
  // the stored members.
  notebookLeft(state: NotepadDraft, { payload: { notebookId } }: PayloadAction<{ notebookId: Id }>) {
    takeOutNotebook(state, notebookId);
    delete state.membersByNotebook[idText(notebookId)];
  },
  /** Moves a note to another notebook. The note disappears from the list of its old notebook, but stays open. */
  meetingNotebookChanged(
    state: NotepadDraft,
    {
      payload: { meetingId, notebookId, notebookName },
    }: PayloadAction<{ meetingId: Id; notebookId: Id | null; notebookName?: string | null }>,
  ) {
    const { meetings } = state;
    const meeting = meetings.byId.get(meetingId);
    // Stops when the note is already there, so that a repeated action doesn't change the counts
    // twice.
    if (!meeting || idText(notebookIdOf(meeting)) === idText(notebookId)) return;
    const left = findNotebook(state, notebookIdOf(meeting));
    const joined = notebookId === null ? undefined : findNotebook(state, notebookId);
    // Only a known count is adjusted, and it doesn't drop below 0. A missing count stays missing.
    if (typeof left?.noteCount === 'number') left.noteCount = Math.max(0, left.noteCount - 1);
    if (typeof joined?.noteCount === 'number') joined.noteCount += 1;
    const name = notebookName ?? joined?.title;
    putMeeting(state, {
      ...meeting,
      notebook_id: toNotebookNumber(notebookId),
      notebook: notebookId === null ? null : { id: notebookId, ...(name && { name }) },
    });
    const shown = meetings.scope?.notebookId;
    // Without a notebook as scope, or when the note moves into the shown one, the list keeps its
    // current IDs.
    if (!shown || idText(shown) === idText(notebookId)) return;
    meetings.allIds = meetings.allIds.filter((id) => idText(id) !== idText(meetingId));
    if (idText(state.selectedMeetingId) === idText(meetingId)) state.selectedOutsideList = true;
  },
  listViewChanged({ listView }: NotepadDraft, { payload }: PayloadAction<Partial<ListView>>) {
    Object.assign(listView, payload);
  },
  listViewRestored({ listView }: NotepadDraft, { payload }: PayloadAction<ListView | null>) {
    // `Object.assign` skips a null payload, so null keeps the current view and only marks it as
    // restored.
    Object.assign(listView, payload, { restored: true });
  },
  captureNotebookChosen(state: NotepadDraft, { payload }: PayloadAction<Id | null>) {
    state.captureNotebookId = payload;
  },
};
