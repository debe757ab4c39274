/*
 * Keeps the AI's results for each note, together with their loading state, the processing progress
 * and the status of single outputs. A load begins with `artifactsLoadStarted` and ends with
 * `artifactsReady`, `artifactsPartial` or `artifactStatus`. Partial results are accepted only
 * while the note's own record says "processing", so `meetingStatusUpdated` has to come before
 * them. Outlines that arrive from the server pass through `confirmOutline` before they are stored.
 * Copies from this device only fill what the server hasn't sent yet. The maps are keyed by the ID
 * as a string, while `meetings.byId` takes the ID as it is.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import type { RequestNumber } from '../../foundation/session/ChangeLog';
import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadActionItem } from '../records/actionItemRecords';
import type { ArtifactsReadyEvent } from '../records/channelEvents';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { NotepadDraft } from './aiNotepadState';
import {
  type ArtifactContent,
  type ArtifactOutputType,
  emptyTranscript,
  type MeetingArtifacts,
  type MeetingTranscriptSegment,
  pendingArtifacts,
  type RealtimeArtifactStatus,
} from './contentState';
import { keyed } from './meetingContentReducers';
import { patchMeeting, putMeeting } from './mergeMeetingRecord';
import { confirmOutline } from './outlineEdit';

interface OfMeeting {
  meetingId: Id;
}

/** Drops undefined fields, so that a field missing in a response doesn't overwrite the known value. */
function given<Fields extends object>(fields: Fields): Partial<Fields> {
  // Null is kept, so a response can still clear a field: { a: null, b: undefined } becomes { a:
  // null }.
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Partial<Fields>;
}

/**
 * Creates the note's entry on first use. The returned object is part of the state, so callers can
 * write into it directly.
 */
function statusesOf({ realtimeArtifactStatusesByMeeting }: NotepadDraft, meetingId: Id) {
  const key = String(meetingId);
  realtimeArtifactStatusesByMeeting[key] ??= {};
  return realtimeArtifactStatusesByMeeting[key] as Partial<Record<ArtifactOutputType, RealtimeArtifactStatus>>;
}

/** The copy of an opened note that is stored on this device. */
interface NoteCopy extends OfMeeting {
  /**
   * Each part is optional. `noteCopyHydrated` leaves the state of a missing part unchanged.
   */
  detail?: NotepadMeeting;
  artifacts?: MeetingArtifacts;
  actionItems?: NotepadActionItem[];
  transcript?: { segments: MeetingTranscriptSegment[]; ready: boolean };
}

function hydrateDetail(state: NotepadDraft, meetingId: Id, detail: NotepadMeeting): void {
  const known = state.meetings.byId.get(meetingId);
  // Once the text is known, the note has been loaded in full, and nothing from the stored record
  // is used.
  if (typeof known?.notes_html === 'string') return;
  // URLs of sound files expire soon, so stored ones aren't used.
  const { recording, audio_overview, ...kept } = detail;
  // Later spreads win, so known fields replace stored ones. `notes_html` is the exception: a known
  // null would otherwise hide the stored text. With a known { title: 'B', notes_html: null } and a
  // stored { title: 'A', notes_html: 'x' }, the result has title 'B' and text 'x'.
  putMeeting(state, {
    ...kept,
    ...given(known ?? {}),
    notes_html: kept.notes_html ?? known?.notes_html,
    id: known?.id ?? detail.id,
  });
}

function hydrateArtifacts(state: NotepadDraft, meetingId: Id, copy: MeetingArtifacts): void {
  const known = state.artifactsByMeeting[String(meetingId)];
  // The copy may fill an entry that doesn't exist or is still waiting for its first result. An
  // entry with status 'pending' and `loading` true is replaced. With `loading` false it stays,
  // because that load has already ended.
  if (copy.status !== 'ready' || (known && (known.status === 'ready' || !known.loading))) return;
  // If this page already shows an outline, it is newer than the stored copy, because it contains the user's unsent
  // changes.
  const outline = known?.outline ?? confirmOutline(state, meetingId, copy.outline);
  // A load that is still running stays marked as running, so showing the copy doesn't look like
  // the end of it.
  state.artifactsByMeeting[String(meetingId)] = { ...copy, outline, loading: Boolean(known?.loading) };
}

export const artifactReducers = {
  artifactsLoadStarted({ artifactsByMeeting }: NotepadDraft, { payload: { meetingId } }: PayloadAction<OfMeeting>) {
    const key = String(meetingId);
    // Content that is already known stays in the entry, so it remains visible while it is loaded
    // again.
    artifactsByMeeting[key] = { ...(artifactsByMeeting[key] ?? pendingArtifacts()), loading: true };
  },
  artifactsReady(
    state: NotepadDraft,
    { payload }: PayloadAction<OfMeeting & ArtifactContent & { asked?: RequestNumber }>,
  ) {
    // The new entry replaces the old one completely, including earlier `partsReady` and
    // `readFailed` values. `asked` is taken out here because it is only meant for `confirmOutline`
    // and must not be stored.
    const { meetingId, outline, asked, ...content } = payload;
    const shown = outline === undefined ? undefined : confirmOutline(state, meetingId, outline, { asked });
    state.artifactsByMeeting[String(meetingId)] = {
      ...(given(content) as ArtifactContent),
      ...(shown !== undefined && { outline: shown }),
      status: 'ready',
      loading: false,
    };
  },
  /**
   * Notes that the AI has finished stay visible when loading them again fails, or when the AI has begun to rewrite
   * them.
   */
  artifactStatus(
    { artifactsByMeeting }: NotepadDraft,
    {
      payload: { meetingId, status, stuck, readFailed },
    }: PayloadAction<OfMeeting & { status: MeetingArtifacts['status']; stuck?: boolean; readFailed?: boolean }>,
  ) {
    const key = String(meetingId);
    const known = artifactsByMeeting[key];
    // If the known status is 'ready', a failed read leaves it 'ready' and only sets `readFailed`.
    // A status of 'failed' without `readFailed` does replace it.
    const isKept = known?.status === 'ready' && (readFailed || status === 'pending');
    artifactsByMeeting[key] = {
      ...(known ?? pendingArtifacts()),
      ...given({ stuck }),
      status: isKept ? 'ready' : status,
      loading: false,
      readFailed: readFailed === true,
    };
  },
  artifactsPartial(
    state: NotepadDraft,
    { payload }: PayloadAction<OfMeeting & ArtifactContent & { partsReady: string[]; asked?: RequestNumber }>,
  ) {
    const { meetingId, partsReady, summary, decisions, risks, themes, sections, meetingType, outline, stuck } = payload;
    const { asked } = payload;
    const key = String(meetingId);
    const known = state.artifactsByMeeting[key];
    const artifacts: MeetingArtifacts = { ...(known ?? pendingArtifacts()), ...given({ stuck }), loading: false };
    // Outside of processing, the parts in the payload are ignored, also when the note isn't in the
    // list at all. The load still ends, and finished artifacts stay 'ready'.
    if (state.meetings.byId.get(meetingId)?.status !== 'processing') {
      if (artifacts.status !== 'ready') artifacts.status = 'pending';
      state.artifactsByMeeting[key] = artifacts;
      return;
    }
    artifacts.partsReady = [...partsReady];
    if (partsReady.includes('summary')) artifacts.summary = summary;
    // Decisions, risks and themes are overwritten even when they are undefined, whereas sections
    // and meeting type keep their known value in that case.
    if (partsReady.includes('insights'))
      Object.assign(artifacts, { decisions, risks, themes }, given({ sections, meetingType }));
    if (partsReady.includes('outline') && outline)
      artifacts.outline = confirmOutline(state, meetingId, outline, { asked });
    state.artifactsByMeeting[key] = artifacts;
  },
  meetingStatusUpdated(
    state: NotepadDraft,
    {
      payload: { meetingId, status, failureReason, processingStage },
    }: PayloadAction<OfMeeting & { status: string; failureReason?: string | null; processingStage?: string | null }>,
  ) {
    const key = String(meetingId);
    const meeting = state.meetings.byId.get(meetingId);
    const artifacts = state.artifactsByMeeting[key];
    // When processing begins again, no part counts as ready any more, but the old content stays.
    // This compares with the previous status, so it has to run before `patchMeeting` writes the
    // new one.
    if (status === 'processing' && meeting?.status !== 'processing' && artifacts?.partsReady) artifacts.partsReady = [];
    // An undefined failure reason keeps the known one, and null clears it. The stage is reset
    // last, so a status of 'completed' clears it even if the event names a stage.
    patchMeeting(state, meetingId, {
      status: status as NotepadMeeting['status'],
      ...(given({ failure_reason: failureReason, processing_stage: processingStage }) as Partial<NotepadMeeting>),
      ...(meeting?.stuck && { stuck: false }),
      ...(status !== 'processing' && { processing_stage: null }),
    });
    if (artifacts?.stuck) artifacts.stuck = false;
    if (status === 'completed' || status === 'failed') state.processingProgressByMeeting[key] = null;
    if (status === 'failed') delete state.realtimeArtifactStatusesByMeeting[key];
  },
  processingProgressUpdated(
    state: NotepadDraft,
    { payload: { meetingId, percent } }: PayloadAction<OfMeeting & { percent: number }>,
  ) {
    state.processingProgressByMeeting[String(meetingId)] = percent;
  },
  meetingChannelUnsubscribed(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<OfMeeting>) {
    state.processingProgressByMeeting[String(meetingId)] = null;
  },

  meetingArtifactsReady(
    state: NotepadDraft,
    {
      payload: { meetingId, artifacts },
    }: PayloadAction<OfMeeting & { artifacts: NonNullable<ArtifactsReadyEvent['artifacts']> }>,
  ) {
    const statuses = statusesOf(state, meetingId);
    // Any status other than 'ok' is stored as 'failed'. Each named output gets a new entry, so an
    // old reason disappears, while outputs that aren't named keep theirs.
    for (const { type, status, reason } of artifacts)
      statuses[type] = { status: status === 'ok' ? 'ok' : 'failed', ...given({ reason }), regenerating: false };
  },
  artifactStatusesCleared(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<OfMeeting>) {
    delete state.realtimeArtifactStatusesByMeeting[String(meetingId)];
  },
  artifactRegenerationStarted(
    state: NotepadDraft,
    { payload: { meetingId, artifactType } }: PayloadAction<OfMeeting & { artifactType: ArtifactOutputType }>,
  ) {
    const statuses = statusesOf(state, meetingId);
    // The 'failed' at the start applies only to an output without an entry. An entry with status
    // 'ok' keeps it and only changes `regenerating` to true.
    statuses[artifactType] = { status: 'failed', ...statuses[artifactType], regenerating: true };
  },
  artifactRegenerationFailed(
    state: NotepadDraft,
    {
      payload: { meetingId, artifactType, reason },
    }: PayloadAction<OfMeeting & { artifactType: ArtifactOutputType; reason: string }>,
  ) {
    statusesOf(state, meetingId)[artifactType] = { status: 'failed', reason, regenerating: false };
  },

  /**
   * Shows the copy of a note that is stored on this device. Parts that the server has already sent are newer, so they
   * stay.
   */
  noteCopyHydrated(
    state: NotepadDraft,
    { payload: { meetingId, detail, artifacts, actionItems, transcript } }: PayloadAction<NoteCopy>,
  ) {
    const key = String(meetingId);
    if (detail) hydrateDetail(state, meetingId, detail);
    if (artifacts) hydrateArtifacts(state, meetingId, artifacts);
    // The stored items are used only if the note has no entry yet. An entry with no items in it
    // also counts as known.
    if (actionItems) state.actionItemsByMeeting[key] ??= keyed(actionItems);
    if (transcript) state.transcriptByMeeting[key] ??= { ...emptyTranscript(), ...transcript };
  },
};
