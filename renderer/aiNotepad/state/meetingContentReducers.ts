/*
 * Stores the content that belongs to a meeting: transcript, action items, recording and audio
 * overview. Entries are found by the ID as a string, so 5 and '5' lead to the same one. An action
 * item can be held twice, in the list of its meeting and in the user's own list, and toggling,
 * updating or removing it deals with both copies. Transcript and audio entries are created when
 * the first result for them arrives, whereas renaming speakers and retrying the audio do nothing
 * if there is no entry.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadActionItem } from '../records/actionItemRecords';
import type { TranscriptSpeaker } from '../records/transcriptRecords';
import type { NotepadDraft } from './aiNotepadState';
import {
  emptyTranscript,
  type MeetingActionItems,
  type MeetingAudio,
  type MeetingTranscript,
  type MeetingTranscriptSegment,
  type MyActionItemsFilter,
} from './contentState';
import { listBeforeAction } from './listBeforeAction';

interface OfMeeting {
  meetingId: Id;
}

/**
 * `allIds` keeps the order of the items, which `byId` can't do: an object lists keys such as '10'
 * and '9' in ascending numeric order. The IDs in `items` must be unique.
 */
export const keyed = (items: readonly NotepadActionItem[]): MeetingActionItems => ({
  byId: Object.fromEntries(items.map((item) => [String(item.id), item])),
  allIds: items.map(({ id }) => String(id)),
});

function put(items: MeetingActionItems, item: NotepadActionItem): void {
  const key = String(item.id);
  // Must come before the assignment below, after which the key would always be found. A known item
  // keeps its place in the list, and a new one goes to the end.
  if (!(key in items.byId)) items.allIds.push(key);
  items.byId[key] = item;
}

function take(items: MeetingActionItems, itemId: Id): void {
  delete items.byId[String(itemId)];
  items.allIds = items.allIds.filter((id) => id !== String(itemId));
}

function transcriptOf({ transcriptByMeeting }: NotepadDraft, meetingId: Id): MeetingTranscript {
  const key = String(meetingId);
  transcriptByMeeting[key] ??= emptyTranscript();
  return transcriptByMeeting[key] as MeetingTranscript;
}

function audioOf({ audioByMeeting }: NotepadDraft, meetingId: Id): MeetingAudio {
  const key = String(meetingId);
  audioByMeeting[key] ??= { url: null, isPurged: false };
  return audioByMeeting[key] as MeetingAudio;
}

/** Updates an action item both in its note and in the user's own list. */
function setDone(
  { actionItemsByMeeting, myActionItems }: NotepadDraft,
  { payload: { meetingId, actionItemId, done } }: PayloadAction<OfMeeting & { actionItemId: Id; done: boolean }>,
): void {
  // Either list may lack the item, and the list of the meeting may not be loaded at all. `done`
  // and `status` describe the same fact, so they are set together. Undoing a toggle is the same
  // call with the opposite `done`.
  for (const items of [actionItemsByMeeting[String(meetingId)], myActionItems]) {
    const item = items?.byId[String(actionItemId)];
    if (item) Object.assign(item, { done, status: done ? 'completed' : 'pending' });
  }
}

export const meetingContentReducers = {
  noteReadingSettled(
    { incompleteNotes }: NotepadDraft,
    { payload: { meetingId, isUnread } }: PayloadAction<OfMeeting & { isUnread: boolean }>,
  ) {
    incompleteNotes[String(meetingId)] = isUnread;
  },

  transcriptSegmentsLoaded(
    state: NotepadDraft,
    {
      payload: { meetingId, segments, cursor, replace },
    }: PayloadAction<OfMeeting & { segments: MeetingTranscriptSegment[]; cursor: number | null; replace?: boolean }>,
  ) {
    const transcript = transcriptOf(state, meetingId);
    // This is the list from before the action, so it has to be read before `segments` is assigned.
    const known = replace ? [] : listBeforeAction(transcript.segments);
    // New segments go after the known ones without comparing IDs: 200 known and 100 loaded give
    // 300. A caller that loads from the beginning must set `replace`, or the segments would appear
    // twice.
    Object.assign(transcript, { segments: [...known, ...segments], cursor, isLoading: false, ready: true });
  },
  transcriptNotReady(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<OfMeeting>) {
    // Segments that were loaded earlier stay, because only the two flags change.
    Object.assign(transcriptOf(state, meetingId), { isLoading: false, ready: false });
  },
  transcriptSpeakersRenamed(
    { transcriptByMeeting }: NotepadDraft,
    { payload: { meetingId, speakers } }: PayloadAction<OfMeeting & { speakers: readonly TranscriptSpeaker[] }>,
  ) {
    const transcript = transcriptByMeeting[String(meetingId)];
    if (!transcript) return;
    // The keys are strings, so that a speaker is found whether the ID arrives as a number or as a
    // string.
    const names = new Map(speakers.map(({ id, name }) => [String(id), name]));
    transcript.segments = listBeforeAction(transcript.segments).map((segment) => {
      const name = segment.speaker && names.get(String(segment.speaker.id));
      // Only segments whose name really changes are copied. The others remain the same objects, so
      // code that compares by reference sees no change in them. A missing name leaves the old one
      // in place.
      return segment.speaker && name !== null && name !== undefined && name !== segment.speaker.name
        ? { ...segment, speaker: { ...segment.speaker, name } }
        : segment;
    });
  },

  actionItemsLoaded(
    { actionItemsByMeeting }: NotepadDraft,
    { payload: { meetingId, items } }: PayloadAction<OfMeeting & { items: readonly NotepadActionItem[] }>,
  ) {
    actionItemsByMeeting[String(meetingId)] = keyed(items);
  },
  actionItemUpserted(
    { actionItemsByMeeting, myActionItems }: NotepadDraft,
    { payload: { meetingId, item } }: PayloadAction<OfMeeting & { item: NotepadActionItem }>,
  ) {
    const key = String(meetingId);
    // If the meeting's items haven't been loaded, the list starts with this item alone, until
    // actionItemsLoaded replaces it.
    actionItemsByMeeting[key] ??= { byId: {}, allIds: [] };
    put(actionItemsByMeeting[key] as MeetingActionItems, item);
    const mine = myActionItems.byId[String(item.id)];
    // The user's own list is only updated, never extended, here. The new item replaces the old
    // one, except for `meeting`, which is taken from the entry already in that list.
    if (mine) myActionItems.byId[String(item.id)] = { ...item, meeting: mine.meeting };
  },
  actionItemRemoved(
    { actionItemsByMeeting, myActionItems }: NotepadDraft,
    { payload: { meetingId, itemId } }: PayloadAction<OfMeeting & { itemId: Id }>,
  ) {
    const items = actionItemsByMeeting[String(meetingId)];
    if (!items) return;
    take(items, itemId);
    take(myActionItems, itemId);
  },
  actionItemToggled: setDone,
  actionItemToggleReverted: setDone,

  myActionItemsLoading({ myActionItems }: NotepadDraft) {
    Object.assign(myActionItems, { isLoading: true, error: null });
  },
  myActionItemsLoaded(
    { myActionItems }: NotepadDraft,
    { payload: { items } }: PayloadAction<{ items: readonly NotepadActionItem[] }>,
  ) {
    // Replaces the items but leaves the chosen filter as it is.
    Object.assign(myActionItems, keyed(items), { isLoading: false, error: null, loaded: true });
  },
  myActionItemsLoadFailed({ myActionItems }: NotepadDraft, { payload: error }: PayloadAction<string>) {
    // Items from an earlier load stay in the list, and `loaded` doesn't change.
    Object.assign(myActionItems, { isLoading: false, error });
  },
  myActionItemsFilterChanged({ myActionItems }: NotepadDraft, { payload }: PayloadAction<MyActionItemsFilter>) {
    myActionItems.filter = payload;
  },
  myActionItemReceived(
    { myActionItems }: NotepadDraft,
    { payload: { item } }: PayloadAction<{ item: NotepadActionItem }>,
  ) {
    put(myActionItems, item);
  },

  setMeetingAudioUrl(
    state: NotepadDraft,
    { payload: { meetingId, url } }: PayloadAction<OfMeeting & { url: string | null }>,
  ) {
    // A new URL also clears an earlier failure, but doesn't change `isPurged`.
    Object.assign(audioOf(state, meetingId), { url, failed: false });
  },
  setMeetingAudioPurged(state: NotepadDraft, { payload: meetingId }: PayloadAction<Id>) {
    Object.assign(audioOf(state, meetingId), { isPurged: true, failed: false });
  },
  meetingAudioLoadFailed(state: NotepadDraft, { payload: meetingId }: PayloadAction<Id>) {
    audioOf(state, meetingId).failed = true;
  },
  meetingAudioLoadRetried({ audioByMeeting }: NotepadDraft, { payload: meetingId }: PayloadAction<Id>) {
    const audio = audioByMeeting[String(meetingId)];
    if (audio) audio.failed = false;
  },

  audioOverviewGenerateStarted(
    { audioOverviewByMeeting }: NotepadDraft,
    { payload: { meetingId } }: PayloadAction<OfMeeting>,
  ) {
    // Replaces the whole entry, so that no URL or error of an earlier attempt is left beside the
    // new status.
    audioOverviewByMeeting[String(meetingId)] = { status: 'generating' };
  },
  audioOverviewReady(
    { audioOverviewByMeeting }: NotepadDraft,
    { payload: { meetingId, url, duration } }: PayloadAction<OfMeeting & { url: string; duration?: number | null }>,
  ) {
    // The key is left out when the duration is null or undefined, because spreading false adds
    // nothing. A duration of 0 is kept.
    audioOverviewByMeeting[String(meetingId)] = { status: 'ready', url, ...(duration != null && { duration }) };
  },
  audioOverviewFailed(
    { audioOverviewByMeeting }: NotepadDraft,
    { payload: { meetingId, message } }: PayloadAction<OfMeeting & { message: string }>,
  ) {
    audioOverviewByMeeting[String(meetingId)] = { status: 'error', error: message };
  },
};
