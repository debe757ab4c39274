import type { PayloadAction } from '@reduxjs/toolkit';
import type { Id } from '../../server/endpoints/pathParts';
import type { ListSort } from '../list/listViewStorage';
import { isLocalNoteId } from '../notesCache/noteKeys';
import type { OutboxEntry } from '../outbox/outbox';
import type { NotepadMeeting } from '../records/meetingRecords';
import { sameId } from '../records/sameId';
import { isMeetingPinned } from '../selectors/meetingSelectors';
import type { NotepadDraft, PlaceInNote } from './aiNotepadState';
import { listBeforeAction } from './listBeforeAction';
import { sameListScope, shouldAddToList, shouldStayInList } from './listScope';
import type { ListScope } from './listState';
import { type MeetingFields, mergeMeetingRecord, patchMeeting, putMeeting } from './mergeMeetingRecord';
import { sortMeetingIds } from './sortMeetingIds';
import { timed } from './timed';

const idsOf = ({ meetings }: NotepadDraft): readonly Id[] => listBeforeAction(meetings.allIds);
const isListed = (state: NotepadDraft, id: Id) => idsOf(state).some((listed) => sameId(listed, id));

interface HydratedNotes {
  meetings: NotepadMeeting[];
  dropped?: number;
  nextCursor?: number | null;
  hasMore?: boolean;
  page?: number;
  featureEnabled?: boolean | null;
  scope?: ListScope | null;
  /** IDs of the listed notes. The device also stores other notes, for example from the trash. */
  order?: readonly string[];
}

interface LoadedPage {
  meetings: NotepadMeeting[];
  /** IDs of notes that were created during the request. */
  created?: readonly Id[];
  /** IDs of listed notes that are no longer in this notebook. */
  moved?: readonly Id[];
  page: number;
  hasMore: boolean;
  nextCursor?: number | null;
  scope?: ListScope | null;
}

/** Keeps the visible rows in their places. Each new row goes below the row that precedes it in the server's list. */
function mergePageOrder(state: NotepadDraft, rows: readonly NotepadMeeting[], scope: ListScope): Id[] {
  const { byId } = state.meetings;
  const inPage = new Set(rows.map(({ id }) => String(id)));
  const kept = idsOf(state).filter(
    (id) => inPage.has(String(id)) || isLocalNoteId(id) || shouldStayInList(byId.get(id), scope),
  );
  const places = new Map(kept.map((id, place) => [String(id), place]));
  const before = new Map<number, Id[]>();
  const added = new Set<string>();
  let cursor = 0;
  for (const { id } of rows) {
    const place = places.get(String(id));
    if (place !== undefined) cursor = place + 1;
    else if (!added.has(String(id))) {
      before.set(cursor, [...(before.get(cursor) ?? []), id]);
      added.add(String(id));
    }
  }
  return [...kept.flatMap((id, place) => [...(before.get(place) ?? []), id]), ...(before.get(kept.length) ?? [])];
}

function appendIds({ meetings }: NotepadDraft, before: readonly Id[], ids: readonly Id[]): void {
  const listed = new Set(before.map(String));
  const added = ids.filter((id) => !listed.has(String(id)) && listed.add(String(id)));
  meetings.allIds = [...before, ...added];
}

function forgetMeeting(state: NotepadDraft, id: Id): void {
  const { meetings } = state;
  meetings.byId = meetings.byId.without(id);
  meetings.allIds = idsOf(state).filter((listed) => !sameId(listed, id));
  if (sameId(state.selectedMeetingId, id)) {
    state.selectedMeetingId = null;
    state.detailTab = 'note';
  }
  if (sameId(state.shownMeetingId, id)) state.shownMeetingId = null;
}

const areasByMeeting = [
  'actionItemsByMeeting',
  'artifactsByMeeting',
  'audioByMeeting',
  'audioOverviewByMeeting',
  'membersByMeeting',
  'notebookReadersByMeeting',
  'noteEditorByMeeting',
  'outlineEditByMeeting',
  'processingProgressByMeeting',
  'realtimeArtifactStatusesByMeeting',
  'sectionRevisionsByMeeting',
  'suggestedChatByMeeting',
  'transcriptByMeeting',
] as const;

function moveKey(area: Record<string, unknown>, from: string, to: string): void {
  if (!(from in area)) return;
  area[to] = area[from];
  delete area[from];
}

function recordUnderServerId(
  local: NotepadMeeting | undefined,
  serverId: Id,
  given: NotepadMeeting | null | undefined,
): NotepadMeeting | null | undefined {
  if (!local) return given;
  if (!given) return { ...local, id: serverId };
  return {
    ...local,
    ...given,
    ...(local.title?.trim() && { title: local.title }),
    ...(local.excerpt?.trim() && { excerpt: local.excerpt }),
  };
}

export const meetingListReducers = {
  /** Until the server has responded, shows the notes that are stored on this device. */
  notesHydrated: timed<HydratedNotes>((state, payload, now) => {
    const { meetings } = state;
    let { byId } = meetings;
    for (const meeting of payload.meetings) if (!byId.has(meeting.id)) byId = byId.with(meeting.id, meeting);
    meetings.byId = byId;
    const scope = payload.scope ?? {};
    const shown = new Set(payload.order);
    const listed = payload.meetings.filter((meeting) =>
      shown.has(String(meeting.id)) ? shouldStayInList(meeting, scope) : shouldAddToList(scope, meeting),
    );
    const ids = listed.map(({ id }) => id);
    // The stored order lacks the notes that were written after the list was last loaded.
    appendIds(state, idsOf(state), sortMeetingIds(ids, byId, scope.sort as ListSort) ?? ids);
    if (payload.nextCursor !== undefined) meetings.nextCursor = payload.nextCursor;
    if (payload.hasMore !== undefined) meetings.hasMore = payload.hasMore;
    if (payload.page !== undefined) meetings.page = payload.page;
    state.featureEnabled ??= payload.featureEnabled ?? null;
    if (payload.scope && payload.meetings.length) meetings.scope ??= payload.scope;
    state.cache = { hydrated: true, hydratedAt: now, dropped: payload.dropped ?? 0 };
    if (meetings.allIds.length) meetings.isLoading = false;
  }),
  meetingsLoadStarted({ meetings }: NotepadDraft, { payload: { page } }: PayloadAction<{ page: number }>) {
    meetings.isLoading = page > 1 || !meetings.allIds.length;
    meetings.error = null;
  },
  meetingsLoaded(state: NotepadDraft, { payload }: PayloadAction<LoadedPage>) {
    const { meetings } = state;
    const isFirst = payload.page <= 1;
    const isRefresh = isFirst && payload.scope && meetings.scope && sameListScope(payload.scope, meetings.scope);
    const merged = payload.meetings.map((meeting) => mergeMeetingRecord(state, meeting));
    for (const meeting of merged) putMeeting(state, meeting);
    if (isRefresh) {
      meetings.allIds = mergePageOrder(state, payload.meetings, payload.scope as ListScope);
      meetings.page = Math.max(meetings.page, payload.page);
    } else {
      // A pinned note is shown at the top, but the server may list it on a later page.
      const isPinnedHere = (note: NotepadMeeting) => isMeetingPinned(note) && shouldAddToList(payload.scope, note);
      const rows = isFirst && payload.hasMore ? meetings.byId.rows().filter(isPinnedHere) : [];
      const pinned = rows.map(({ id }) => id);
      appendIds(
        state,
        isFirst ? idsOf(state).filter((id) => isLocalNoteId(id) || payload.created?.includes(id)) : idsOf(state),
        [
          ...merged.map(({ id }) => id),
          ...(sortMeetingIds(pinned, meetings.byId, payload.scope?.sort as ListSort) ?? pinned),
        ],
      );
      meetings.page = payload.page;
    }
    if (payload.moved?.length) meetings.allIds = meetings.allIds.filter((id) => !payload.moved?.includes(id));
    if (isFirst && 'scope' in payload) meetings.scope = payload.scope;
    meetings.hasMore = payload.hasMore;
    if (payload.nextCursor !== undefined) meetings.nextCursor = payload.nextCursor;
    meetings.isLoading = false;
    meetings.error = null;
  },
  /** Called when the list of notes couldn't be loaded. While offline, the error is shown only if the list is empty. */
  meetingsLoadFailed(
    { meetings }: NotepadDraft,
    { payload: { error, offline } }: PayloadAction<{ error: string; offline?: boolean }>,
  ) {
    meetings.isLoading = false;
    if (!offline || !meetings.allIds.length) meetings.error = error;
  },
  meetingsSortedForDisplay(state: NotepadDraft, { payload: { sort } }: PayloadAction<{ sort: ListSort }>) {
    const listed = idsOf(state);
    const sorted = sortMeetingIds(listed, state.meetings.byId, sort);
    if (sorted?.some((id, place) => id !== listed[place])) state.meetings.allIds = sorted;
  },
  meetingUpserted(state: NotepadDraft, { payload }: PayloadAction<MeetingFields>) {
    putMeeting(state, mergeMeetingRecord(state, payload));
    if (!isListed(state, payload.id)) state.meetings.allIds = [payload.id, ...idsOf(state)];
  },
  /**
   * Updates a note. If `created` is true, also adds the note to the list, provided that it matches the list's filters.
   */
  meetingPushed(
    state: NotepadDraft,
    { payload: { meeting, created } }: PayloadAction<{ meeting: MeetingFields; created?: boolean }>,
  ) {
    const { meetings } = state;
    const merged = mergeMeetingRecord(state, meeting);
    putMeeting(state, merged);
    if (created && !isListed(state, meeting.id) && shouldAddToList(meetings.scope, merged))
      meetings.allIds = [meeting.id, ...idsOf(state)];
  },
  meetingRenamed(
    state: NotepadDraft,
    { payload: { meetingId, title } }: PayloadAction<{ meetingId: Id; title: string | null | undefined }>,
  ) {
    patchMeeting(state, meetingId, { title: title ?? undefined });
  },
  meetingRemoved(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<{ meetingId: Id }>) {
    forgetMeeting(state, meetingId);
  },
  meetingDeleted(state: NotepadDraft, { payload: meetingId }: PayloadAction<Id>) {
    forgetMeeting(state, meetingId);
  },
  noteLeavingChanged(
    state: NotepadDraft,
    { payload: { meetingId, isLeaving } }: PayloadAction<{ meetingId: Id; isLeaving: boolean }>,
  ) {
    const others = state.leavingNotes.filter((id) => id !== String(meetingId));
    state.leavingNotes = isLeaving ? [...others, String(meetingId)] : others;
  },
  meetingReturnedToList(
    state: NotepadDraft,
    { payload: { meetingId, at } }: PayloadAction<{ meetingId: Id; at: number }>,
  ) {
    if (!isListed(state, meetingId) && state.meetings.byId.has(meetingId))
      state.meetings.allIds = idsOf(state).toSpliced(Math.max(0, at), 0, meetingId);
  },
  /**
   * Called when the server has given an ID to a note that was created on this device. Moves all data of the note to the
   * new ID.
   */
  meetingIdReconciled(
    state: NotepadDraft,
    {
      payload: { localId, serverId, meeting },
    }: PayloadAction<{ localId: Id; serverId: Id; meeting?: NotepadMeeting | null }>,
  ) {
    const [from, to] = [String(localId), String(serverId)];
    if (from === to) return;
    const { meetings } = state;
    const record = recordUnderServerId(meetings.byId.get(from), serverId, meeting);
    meetings.byId = meetings.byId.without(from);
    if (record) putMeeting(state, record);
    if (isListed(state, from))
      meetings.allIds = idsOf(state)
        .filter((id) => !sameId(id, to))
        .map((id) => (sameId(id, from) ? serverId : id));

    // After a lost response, the user may have edited the note under both its local ID and its server ID. The text
    // under the server ID then takes precedence.
    if (state.noteEditorByMeeting[to]?.dirty) delete state.noteEditorByMeeting[from];
    for (const area of areasByMeeting) moveKey(state[area], from, to);
    for (const key of Object.keys(state.sectionEditByKey))
      if (key.startsWith(`${from}:`)) moveKey(state.sectionEditByKey, key, `${to}${key.slice(from.length)}`);

    for (const pointer of ['selectedMeetingId', 'shownMeetingId', 'noteEditorFocusFor'] as const)
      if (sameId(state[pointer], from)) state[pointer] = serverId;
    if (sameId(state.aiChatScope.meetingId, from)) state.aiChatScope.meetingId = to;
    for (const entry of state.outbox.entries) if (sameId(entry.meetingId, from)) entry.meetingId = serverId;
    state.leavingNotes = state.leavingNotes.map((id) => (id === from ? to : id));
  },

  outboxSynced({ outbox }: NotepadDraft, { payload: { entries } }: PayloadAction<{ entries: OutboxEntry[] }>) {
    outbox.entries = entries;
  },
  outboxDrainStarted({ outbox }: NotepadDraft) {
    outbox.draining = true;
  },
  outboxDrainFinished: timed<{ ok: boolean }>(({ outbox }, { ok }, now) => {
    Object.assign(outbox, { draining: false, lastDrainAt: now, failedPasses: ok ? 0 : outbox.failedPasses + 1 });
  }),

  /**
   * Selects a note. With `holdForCopy` or `holdUntilLoaded`, the previous note stays visible until `meetingShown` is
   * called.
   */
  meetingSelected(
    state: NotepadDraft,
    {
      payload: { meetingId, outsideList, focusNote, holdForCopy, holdUntilLoaded },
    }: PayloadAction<{
      meetingId: Id;
      outsideList?: boolean;
      focusNote?: boolean;
      /** True while the note is being read from its copy on this device. */
      holdForCopy?: boolean;
      /**
       * True to keep the previous note visible until the text of this note has been loaded. Has no effect on notes
       * written by the AI.
       */
      holdUntilLoaded?: boolean;
    }>,
  ) {
    if (!sameId(state.selectedMeetingId, meetingId)) state.placeInNote = state.placeInOutline = null;
    state.selectedMeetingId = meetingId;
    state.selectedOutsideList = outsideList === true;
    state.noteEditorFocusFor = focusNote ? meetingId : null;
    // Cancels requests to scroll the transcript and to move the player, because they were meant for the previous note.
    state.transcriptFocus = null;
    state.seekTarget = null;
    const meeting = state.meetings.byId.get(meetingId);
    const isTextMissing = meeting?.has_ai_lifecycle === false && typeof meeting.notes_html !== 'string';
    if (!holdForCopy && !(holdUntilLoaded && isTextMissing)) state.shownMeetingId = meetingId;
  },
  meetingShown(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<{ meetingId: Id }>) {
    if (sameId(state.selectedMeetingId, meetingId)) state.shownMeetingId = meetingId;
  },
  meetingDeselected(state: NotepadDraft) {
    state.selectedMeetingId = null;
    state.shownMeetingId = null;
    state.selectedOutsideList = false;
    state.detailTab = 'note';
  },
  noteEditorFocused(state: NotepadDraft) {
    state.noteEditorFocusFor = null;
    state.placeInNote = null;
  },
  /**
   * Called when the editor closes. Remembers the user's position if the note stays open, for example when a recording
   * ends or the user switches to a chat.
   */
  noteEditorLeft(state: NotepadDraft, { payload }: PayloadAction<{ meetingId: Id; place: PlaceInNote }>) {
    const { meetingId, place } = payload;
    // Once a note has an outline, its text editor is normally hidden, so no position is remembered.
    const isWrittenUp = Boolean(state.artifactsByMeeting[String(meetingId)]?.outline);
    if (!sameId(state.selectedMeetingId, meetingId) || isWrittenUp) return;
    state.placeInNote = place;
    if (place.caret !== null) state.noteEditorFocusFor = meetingId;
  },
  /** Like `noteEditorLeft`, but forgets the position while the AI writes the notes again, because it will be wrong. */
  outlineEditorLeft(state: NotepadDraft, { payload }: PayloadAction<{ meetingId: Id; place: PlaceInNote }>) {
    const { meetingId, place } = payload;
    const isKept =
      sameId(state.selectedMeetingId, meetingId) && state.meetings.byId.get(meetingId)?.status !== 'processing';
    state.placeInOutline = isKept ? place : null;
  },
};
