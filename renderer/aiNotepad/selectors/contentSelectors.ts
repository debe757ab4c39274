/*
 * Reads the content of notes from the notepad state: transcript, audio, artifacts, text, section
 * edits, action items and chat. Data kept per note is looked up by the note's id, and a missing
 * entry becomes null, undefined or a plain default, so callers can ask before anything has loaded.
 * The text selectors build on each other: an unsaved draft wins over the stored HTML, and the
 * checks for text and content run on that result. Action item lists are memoized, because building
 * them creates a new array.
 */
import { createSelector } from '@reduxjs/toolkit';
import { selectIsReachable } from '../../foundation/session/useIsReachable';
import type { RootState } from '../../foundation/store/store';
import { isNoteTextLoaded } from '../notesCache/noteInMemory';
import { hasPictures } from '../noteText/unsupportedParts';
import type { NotepadActionItem } from '../records/actionItemRecords';
import type { SectionName } from '../records/sectionRecords';
import type { AiNotepadState } from '../state/aiNotepadState';
import type { MeetingActionItems, MeetingTranscriptSegment } from '../state/contentState';
import type { SectionRevision } from '../state/editingState';
import { sectionEditKey, sectionRevisionKey } from '../state/sectionKeys';
import { selectMeetingById } from './meetingSelectors';
import { selectCanEditMeeting } from './permissionSelectors';
import { entryOf, type MaybeId, NOTHING, notepadOf } from './readers';

/**
 * One shared object, so that selectors falling back to it return the same reference on each call.
 * A new object each time would look like a change to code that compares by reference. It is frozen
 * because notes without an entry share it.
 */
const NO_FIELDS = Object.freeze({});

export const selectTranscript = (state: RootState, id: MaybeId) =>
  entryOf(notepadOf(state).transcriptByMeeting, id) ?? null;
/**
 * Gives an empty list both for a missing transcript and for one without segments. Use
 * selectTranscript, which returns null when there is no entry, to tell them apart.
 */
export const selectTranscriptSegments = (state: RootState, id: MaybeId): readonly MeetingTranscriptSegment[] =>
  selectTranscript(state, id)?.segments ?? NOTHING;
export const selectTranscriptDrawer = (state: RootState) => notepadOf(state).transcriptDrawer;
export const selectSeekTarget = (state: RootState) => notepadOf(state).seekTarget;
export const selectActiveTranscriptSegmentId = (state: RootState) => notepadOf(state).activeTranscriptSegmentId;

const audioOf = (state: RootState, id: MaybeId) => entryOf(notepadOf(state).audioByMeeting, id);
export const selectMeetingAudioUrl = (state: RootState, id: MaybeId) => audioOf(state, id)?.url ?? null;
/**
 * False is also the answer when the note has no audio entry, so it doesn't prove that audio
 * exists.
 */
export const selectMeetingAudioPurged = (state: RootState, id: MaybeId) => audioOf(state, id)?.isPurged ?? false;
export const selectMeetingAudioFailed = (state: RootState, id: MaybeId) => audioOf(state, id)?.failed === true;

const overviewOf = (state: RootState, id: MaybeId) => entryOf(notepadOf(state).audioOverviewByMeeting, id);
export const selectAudioOverviewStatus = (state: RootState, id: MaybeId) => overviewOf(state, id)?.status ?? 'idle';
/**
 * The URL is only given out in the "ready" state. In other states, or without an entry, the result
 * is undefined.
 */
export function selectAudioOverviewUrl(state: RootState, id: MaybeId): string | undefined {
  const overview = overviewOf(state, id);
  return overview?.status === 'ready' ? overview.url : undefined;
}
export function selectAudioOverviewDuration(state: RootState, id: MaybeId): number | undefined {
  const overview = overviewOf(state, id);
  return overview?.status === 'ready' ? overview.duration : undefined;
}
export function selectAudioOverviewError(state: RootState, id: MaybeId): string | undefined {
  const overview = overviewOf(state, id);
  return overview?.status === 'error' ? overview.error : undefined;
}

export const selectMeetingArtifacts = (state: RootState, id: MaybeId) =>
  entryOf(notepadOf(state).artifactsByMeeting, id) ?? null;
export const selectRealtimeArtifactStatuses = (
  state: RootState,
  id: MaybeId,
): AiNotepadState['realtimeArtifactStatusesByMeeting'][string] =>
  entryOf(notepadOf(state).realtimeArtifactStatusesByMeeting, id) ?? NO_FIELDS;

export const selectNoteEditor = (state: RootState, id: MaybeId) =>
  entryOf(notepadOf(state).noteEditorByMeeting, id) ?? null;

/** Text of the note as the user sees it, including unsaved changes. */
export const selectNoteHtml = (state: RootState, id: MaybeId): string =>
  selectNoteEditor(state, id)?.draft ?? selectMeetingById(state, id)?.notes_html ?? '';

/**
 * Finds out whether HTML contains any visible text. This runs at every change of a note, so it stops at the first
 * letter.
 */
const TEXT = /(?:^|>)(?:\s|&nbsp;)*(?!&nbsp;)[^<\s]/i;

/**
 * TEXT has no global flag, so test() keeps no position between calls and one pattern can serve all
 * notes. '<p>&nbsp;</p>' gives false, because a non-breaking space can't count as the first
 * visible character; '<p>&nbsp;a</p>' gives true.
 */
export const selectNoteHasText = (state: RootState, id: MaybeId): boolean => TEXT.test(selectNoteHtml(state, id));

/**
 * True for a note with text or an image. Also true for an empty quick note that the user can edit, so that they can type
 * into it.
 */
export const selectNoteHasContent = (state: RootState, id: MaybeId): boolean => {
  const meeting = selectMeetingById(state, id);
  // Without a meeting record the answer is false, even if an editor draft exists for this id.
  if (!meeting) return false;
  return (
    selectNoteHasText(state, id) ||
    hasPictures(selectNoteHtml(state, id)) ||
    (meeting.source === 'quick_note' && selectCanEditMeeting(state, id))
  );
};

/**
 * True while the user's text waits on this device because the server is unreachable. The text is then shown in addition
 * to the outline, which doesn't contain it yet.
 */
export const selectHasUnsentText = (state: RootState, id: MaybeId): boolean =>
  !selectIsReachable(state) &&
  notepadOf(state).outbox.entries.some(
    ({ kind, meetingId }) => kind === 'note_save' && String(meetingId) === String(id),
  );

/**
 * True when a part of a note is missing: the text of a typed note isn't loaded yet, or loading the AI-written parts of a
 * meeting has failed.
 */
export const selectIsNoteUnloaded = (state: RootState, id: MaybeId): boolean => {
  const meeting = selectMeetingById(state, id);
  if (!meeting) return false;
  // Only an explicit false marks a typed note; a missing value takes the artifact path below. A
  // draft of '' still counts as present, because the check is for null or undefined, so a note
  // that the user has emptied isn't reported as unloaded.
  if (meeting.has_ai_lifecycle === false)
    return !isNoteTextLoaded(meeting) && selectNoteEditor(state, id)?.draft == null;
  const artifacts = selectMeetingArtifacts(state, id);
  // A failed read doesn't count while the artifacts are "ready", since there is then something to
  // show. Meetings that aren't completed never count as unloaded here.
  return meeting.status === 'completed' && artifacts?.readFailed === true && artifacts.status !== 'ready';
};

/**
 * A missing id returns null before a key is built, so no lookup is made for a note that doesn't
 * exist.
 */
export const selectSectionEdit = (state: RootState, id: MaybeId, section: SectionName) =>
  id == null ? null : (notepadOf(state).sectionEditByKey[sectionEditKey(id, section)] ?? null);
export const selectSectionRevisions = (state: RootState, id: MaybeId): Readonly<Record<string, SectionRevision>> =>
  entryOf(notepadOf(state).sectionRevisionsByMeeting, id) ?? NO_FIELDS;
export const selectSectionRevision = (
  state: RootState,
  id: MaybeId,
  section: SectionName,
  blockId?: string | null,
): SectionRevision | null => selectSectionRevisions(state, id)[sectionRevisionKey(section, blockId)] ?? null;
export const selectContentRevisionEnabled = (state: RootState): boolean =>
  notepadOf(state).config?.content_revision_enabled === true;

/**
 * The order comes from allIds, and ids without a record are dropped: with allIds b, a, c and
 * records for only a and b, the result is b, a.
 */
const inOrder = ({ byId, allIds }: MeetingActionItems): NotepadActionItem[] =>
  allIds.map((id) => byId[id]).filter((item) => item !== undefined);

/**
 * The input selector picks out this note's entry, so the array is built from that entry alone and
 * can be reused while the entry stays the same object, even if other state changes.
 */
export const selectMeetingActionItems = createSelector(
  [(state: RootState, id: MaybeId) => entryOf(notepadOf(state).actionItemsByMeeting, id)],
  (items): readonly NotepadActionItem[] => (items ? inOrder(items) : NOTHING),
);
/**
 * Takes byId and allIds as separate inputs, so a change to the loading flag, error or filter
 * beside them doesn't build a new list.
 */
export const selectMyActionItems = createSelector(
  [
    (state: RootState) => notepadOf(state).myActionItems.byId,
    (state: RootState) => notepadOf(state).myActionItems.allIds,
  ],
  (byId, allIds): readonly NotepadActionItem[] => inOrder({ byId, allIds }),
);
export const selectMyActionItemsLoading = (state: RootState) => notepadOf(state).myActionItems.isLoading;
export const selectMyActionItemsLoaded = (state: RootState) => notepadOf(state).myActionItems.loaded;
export const selectMyActionItemsError = (state: RootState) => notepadOf(state).myActionItems.error;
export const selectMyActionItemsFilter = (state: RootState) => notepadOf(state).myActionItems.filter;

export const selectAiChatScope = (state: RootState) => notepadOf(state).aiChatScope;
export const selectAiChatStatus = (state: RootState) => notepadOf(state).aiChat.status;
export const selectAiChatMessages = (state: RootState) => notepadOf(state).aiChat.messages;
export const selectAiChatError = (state: RootState) => notepadOf(state).aiChat.error;
/**
 * The id in the scope only counts in "meeting" mode. In other modes the result is null, whatever
 * meetingId holds.
 */
export const selectAiChatMeetingId = (state: RootState): string | null => {
  const { mode, meetingId } = selectAiChatScope(state);
  return mode === 'meeting' ? meetingId : null;
};
