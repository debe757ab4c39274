/*
 * Keeps two tables for the sections of a meeting's notes: the user's edits, and the rewrites that
 * the AI makes. An edit is opened and changed, then saved; a failed save keeps the draft, while a
 * successful one clears it and replaces the meeting's artifacts. A rewrite is requested, gets its
 * ID once it is accepted, and is then settled, which removes it or leaves it with a failure to
 * show. The helpers hand out entries of the state itself, so the reducers change them in place.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import type { RequestNumber } from '../../foundation/session/ChangeLog';
import type { Id } from '../../server/endpoints/pathParts';
import type { NotepadActionItem } from '../records/actionItemRecords';
import type { NotepadArtifacts } from '../records/artifactRecords';
import { parseOutline } from '../records/parseOutline';
import type { RevisionAction, SectionName, SectionVersion } from '../records/sectionRecords';
import type { NotepadDraft } from './aiNotepadState';
import type { MeetingArtifacts } from './contentState';
import type { SectionEditState, SectionRevision } from './editingState';
import { keyed } from './meetingContentReducers';
import { confirmOutline, forgetOlderOutlines, isOutlineUnsettled, outlineEditOf } from './outlineEdit';
import { sectionEditKey, sectionRevisionKey } from './sectionKeys';
import { summaryArtifactOf } from './summaryArtifactOf';

interface OfSection {
  meetingId: Id;
  section: SectionName;
}
interface OfResponse extends OfSection {
  /**
   * A number taken when the response to the save arrived. Outlines that were requested earlier may lack the saved text,
   * so they are ignored.
   */
  asked?: RequestNumber;
}
/**
 * The block matters only for the outline. For any other section, sectionRevisionKey ignores it.
 */
interface OfRevision extends OfSection {
  blockId?: string | null;
}
/**
 * The outcomes that leave a rewrite in the table. An applied one is removed instead.
 */
type Outcome = 'failed' | 'conflict';

/**
 * Builds a new object for each call, so that no two sections share a versions array. An omitted
 * base becomes null.
 */
const freshEdit = (draft: unknown = null, base: string | null = null): SectionEditState => ({
  draft,
  base,
  status: 'idle',
  error: null,
  versions: [],
  versionsLoading: false,
  versionsOpen: false,
});

/**
 * Creates the entry if the section has none, then reads it from the table, so that changes to the
 * returned object end up in the state.
 */
function editOf({ sectionEditByKey }: NotepadDraft, { meetingId, section }: OfSection): SectionEditState {
  const key = sectionEditKey(meetingId, section);
  sectionEditByKey[key] ??= freshEdit();
  return sectionEditByKey[key] as SectionEditState;
}

/**
 * Unlike editOf, this creates nothing, so cancelling or closing a section that was never opened
 * leaves no empty entry behind.
 */
const knownEdit = ({ sectionEditByKey }: NotepadDraft, { meetingId, section }: OfSection) =>
  sectionEditByKey[sectionEditKey(meetingId, section)];

/**
 * For block "b7" of the outline, this looks under "outline:b7". The result is undefined if the
 * meeting has no rewrites at all.
 */
const revisionOf = ({ sectionRevisionsByMeeting }: NotepadDraft, { meetingId, section, blockId }: OfRevision) =>
  sectionRevisionsByMeeting[String(meetingId)]?.[sectionRevisionKey(section, blockId)];

function putRevision(
  state: NotepadDraft,
  { meetingId, section, blockId }: OfRevision,
  revision: SectionRevision,
): void {
  const key = String(meetingId);
  state.sectionRevisionsByMeeting[key] ??= {};
  (state.sectionRevisionsByMeeting[key] as Record<string, SectionRevision>)[sectionRevisionKey(section, blockId)] =
    revision;
}

function dropRevision(state: NotepadDraft, { meetingId, section, blockId }: OfRevision): void {
  const key = String(meetingId);
  const revisions = state.sectionRevisionsByMeeting[key];
  if (!revisions) return;
  delete revisions[sectionRevisionKey(section, blockId)];
  // Removes the meeting's table together with its last rewrite. putRevision creates it again when
  // needed.
  if (!Object.keys(revisions).length) delete state.sectionRevisionsByMeeting[key];
}

interface RequestedRevision extends OfRevision {
  action: RevisionAction;
  instructions?: string | null;
  startedAt: number;
}

/**
 * Every rewrite starts without an error. The caller supplies the status and ID, because a new
 * request is pending without an ID, while a reopened one has already ended.
 */
const toRevision = (
  { section, blockId, action, instructions, startedAt }: RequestedRevision,
  rest: Pick<SectionRevision, 'status' | 'revisionId'>,
): SectionRevision => ({
  section,
  blockId: section === 'outline' ? (blockId ?? null) : null,
  action,
  instructions: instructions ?? null,
  error: null,
  startedAt,
  ...rest,
});

/**
 * Returns the outline to show after a section was saved. If another section was saved, an outline with unsent changes
 * stays as it is. Otherwise, it is merged with the server's outline.
 */
function savedOutline(state: NotepadDraft, { meetingId, section, asked }: OfResponse, outline: unknown) {
  const shown = state.artifactsByMeeting[String(meetingId)]?.outline;
  const edit = outlineEditOf(state, meetingId);
  // Undefined means that the response carried no outline, so the shown one is kept. A null outline
  // passes this check and goes through parseOutline.
  if (outline === undefined || (section !== 'outline' && isOutlineUnsettled(state, meetingId))) return shown;
  // The user may have just restored an earlier outline. Text from the replaced outline must not be merged into it.
  if (section === 'outline') forgetOlderOutlines(edit);
  const merged = confirmOutline(state, meetingId, parseOutline(outline), { asked });
  // Copied after confirmOutline has run, so that it includes any revision which the merge has set
  // on this edit.
  if (section === 'outline') edit.ownRevision = edit.revision;
  return merged;
}

export const sectionReducers = {
  sectionEditOpened(
    state: NotepadDraft,
    {
      payload: { meetingId, section, draft, base },
    }: PayloadAction<OfSection & { draft: unknown; base?: string | null }>,
  ) {
    // Replaces the whole entry, so an earlier draft, error and list of versions are gone when a
    // section is opened again.
    state.sectionEditByKey[sectionEditKey(meetingId, section)] = freshEdit(draft, base);
  },
  sectionDraftChanged(state: NotepadDraft, { payload }: PayloadAction<OfSection & { draft: unknown }>) {
    const edit = editOf(state, payload);
    edit.draft = payload.draft;
    // Typing after a failed save clears the error. A status of "saving" or "revising" stays,
    // because that request is still running.
    if (edit.status === 'failed') Object.assign(edit, { status: 'idle', error: null });
  },
  sectionEditCancelled(state: NotepadDraft, { payload }: PayloadAction<OfSection>) {
    const edit = knownEdit(state, payload);
    // Keeps the base and the loaded versions; only the draft and the state of the last request are
    // reset.
    if (edit) Object.assign(edit, { draft: null, status: 'idle', error: null });
  },
  sectionSaveStarted(state: NotepadDraft, { payload }: PayloadAction<OfSection & { revising?: boolean }>) {
    Object.assign(editOf(state, payload), { status: payload.revising ? 'revising' : 'saving', error: null });
  },
  sectionSaveFailed(state: NotepadDraft, { payload }: PayloadAction<OfSection & { error: string }>) {
    // The draft is left alone, so the user's text survives the failure.
    Object.assign(editOf(state, payload), { status: 'failed', error: payload.error });
  },
  sectionSaveSucceeded(
    state: NotepadDraft,
    {
      payload,
    }: PayloadAction<OfResponse & { artifacts: NotepadArtifacts; actionItems?: readonly NotepadActionItem[] }>,
  ) {
    const { meetingId, artifacts, actionItems } = payload;
    Object.assign(editOf(state, payload), { status: 'idle', error: null, draft: null, versions: [] });
    // Must come before the artifacts are replaced below, because savedOutline reads the shown
    // outline from the old ones.
    const outline = savedOutline(state, payload, artifacts.outline);
    // Built afresh instead of being merged into the old artifacts. The response therefore decides
    // every field except the outline, for which savedOutline may return the shown one.
    const saved: MeetingArtifacts = {
      summary: summaryArtifactOf(meetingId, artifacts.summary),
      decisions: artifacts.decisions,
      risks: artifacts.risks,
      themes: artifacts.themes,
      status: artifacts.status,
    };
    if (artifacts.sections) saved.sections = artifacts.sections;
    if (artifacts.meeting_type !== undefined) saved.meetingType = artifacts.meeting_type;
    if (outline) saved.outline = outline;
    state.artifactsByMeeting[String(meetingId)] = saved;
    // An empty list still replaces the stored items, whereas an omitted one leaves them as they
    // are.
    if (actionItems) state.actionItemsByMeeting[String(meetingId)] = keyed(actionItems);
  },
  /**
   * Called when the server has accepted a request to rewrite a section, or when the request has failed. The user can
   * then edit the section again, even while the AI is still rewriting it.
   */
  sectionReviseSent(state: NotepadDraft, { payload }: PayloadAction<OfSection>) {
    const edit = knownEdit(state, payload);
    if (!edit) return;
    // Only "revising" is reset. If a normal save has started in the meantime, its status stays.
    if (edit.status === 'revising') edit.status = 'idle';
    edit.error = null;
  },
  sectionVersionsRequested(state: NotepadDraft, { payload }: PayloadAction<OfSection>) {
    Object.assign(editOf(state, payload), { versionsLoading: true, versionsOpen: true });
  },
  sectionVersionsLoaded(
    state: NotepadDraft,
    { payload }: PayloadAction<OfSection & { versions: SectionVersion[] | null }>,
  ) {
    // Doesn't touch versionsOpen, so a response that arrives after the user has closed the list
    // doesn't open it again.
    Object.assign(editOf(state, payload), { versions: payload.versions, versionsLoading: false });
  },
  sectionVersionsClosed(state: NotepadDraft, { payload }: PayloadAction<OfSection>) {
    const edit = knownEdit(state, payload);
    if (edit) Object.assign(edit, { versionsLoading: false, versionsOpen: false });
  },

  sectionRevisionRequested(state: NotepadDraft, { payload }: PayloadAction<RequestedRevision>) {
    // Replaces an earlier rewrite of the same section or block, including a failed one. The ID
    // stays null until sectionRevisionAccepted.
    putRevision(state, payload, toRevision(payload, { status: 'pending', revisionId: null }));
  },
  sectionRevisionAccepted(state: NotepadDraft, { payload }: PayloadAction<OfRevision & { revisionId: string }>) {
    const revision = revisionOf(state, payload);
    // The rewrite may already have failed or been dismissed when the acceptance arrives. Neither
    // is changed then.
    if (revision?.status === 'pending') revision.revisionId = payload.revisionId;
  },
  /** Called when the AI has rewritten a section, or has failed to. A late response to an older request is ignored. */
  sectionRevisionSettled(
    state: NotepadDraft,
    {
      payload,
    }: PayloadAction<OfRevision & { revisionId?: string | null; outcome: 'applied' | Outcome; error?: string | null }>,
  ) {
    const { revisionId, outcome, error } = payload;
    const revision = revisionOf(state, payload);
    if (!revision) return;
    // If the stored ID is "8", a response for 7 is ignored, while 8 matches because both are
    // compared as text. If either ID is null, the check is skipped, so a result may arrive before
    // the acceptance.
    if (revisionId != null && revision.revisionId !== null && String(revisionId) !== String(revision.revisionId))
      return;
    if (outcome === 'applied') {
      dropRevision(state, payload);
      return;
    }
    // The entry stays after a failure, until it is dismissed or the rewrite is requested again.
    Object.assign(revision, { status: outcome, error: error ?? null });
    if (revisionId != null) revision.revisionId = revisionId;
  },
  /**
   * Called when the server reports that a rewrite by the AI has failed, although the app had assumed that it was
   * finished.
   */
  sectionRevisionReopened(
    state: NotepadDraft,
    { payload }: PayloadAction<RequestedRevision & { revisionId: string | null; outcome: Outcome }>,
  ) {
    const { outcome: status, revisionId } = payload;
    // A pending entry belongs to a request that is still running, so the reported failure must not
    // overwrite it.
    if (revisionOf(state, payload)?.status !== 'pending')
      putRevision(state, payload, toRevision(payload, { status, revisionId }));
  },
  sectionRevisionDismissed(state: NotepadDraft, { payload }: PayloadAction<OfRevision>) {
    dropRevision(state, payload);
  },
};
