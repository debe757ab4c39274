/*
 * Connects one section of a meeting's notes with the store and hands the resulting buttons,
 * editor, panel and notice to a render function. The store's edit entry supplies the draft,
 * status, error and versions, and a separate revision entry tells how the last rewrite went. A
 * draft in the store is what puts the section into editing: opening creates it, and each change in
 * the editor replaces it. Rewrites chosen in the menu or the instructions panel pass through
 * `guardEdits`, while cancelling an edit or restoring a version passes through the discard guard.
 */
import { type ReactNode, useMemo, useRef, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { useUnfinishedEntry } from '../../composer/unsent/useUnfinishedEntry';
import { DiscardChangesDialog } from '../../foundation/controls/DiscardChangesDialog';
import { useDiscardGuard } from '../../foundation/controls/useDiscardGuard';
import { log } from '../../foundation/log/log';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { selectIsOnline } from '../../navigation/selectIsOnline';
import type { Id } from '../../server/endpoints/pathParts';
import {
  sectionDraftChanged,
  sectionEditCancelled,
  sectionEditOpened,
  sectionRevisionDismissed,
  sectionVersionsClosed,
} from '../aiNotepadSlice';
import { OverwriteEditsDialog } from '../detail/OverwriteEditsDialog';
import { type RewriteChoice, rewriteActionByChoice } from '../detail/SectionRewriteMenu';
import {
  selectCanEditMeeting,
  selectContentRevisionEnabled,
  selectSectionEdit,
  selectSectionRevision,
} from '../notepadSelectors';
import { retryRevision, reviseSection } from '../revisions/reviseSection';
import { saveSection, sectionNameByArtifact } from '../saving/saveSection';
import { editedSections, loadSectionVersions, restoreSectionVersionAsync } from '../saving/sectionVersions';
import { CustomRevisionPanel } from './CustomRevisionPanel';
import { RewriteNotice } from './RewriteNotice';
import { rewriteInstructions } from './rewriteInstructions';
import { SectionActionsBar } from './SectionActionsBar';
import { SectionEditor } from './SectionEditor';
import { SectionHistoryDialog } from './SectionHistoryDialog';
import {
  groupsDraftFromLines,
  type SectionContent,
  sectionDraftFromContent,
  sectionLinesFromDraft,
  summaryMarkdownFromLines,
} from './sectionDrafts';

/**
 * Taken from the keys of `sectionNameByArtifact`, so an artifact added there doesn't compile until
 * `labelKeys` has a label for it.
 */
type EditableArtifact = keyof typeof sectionNameByArtifact;

const labelKeys: Record<EditableArtifact, string> = {
  summary: 'ai_notepad_tab_summary',
  key_insights: 'ai_notepad_tab_key_insights',
  action_items: 'ai_notepad_tab_action_items',
};

/**
 * A piece is null when it doesn't apply, so the caller can test it before drawing anything around
 * it.
 */
interface Pieces {
  bar: ReactNode;
  /** Shown instead of the section's text while the user edits the section. */
  editor: ReactNode;
  panel: ReactNode;
  /**
   * Tells the outcome of a rewrite. It is null while the rewrite is pending, because the bar shows
   * the progress.
   */
  notice: ReactNode;
}

interface SectionEditControlsProps {
  meetingId: Id;
  artifactType: EditableArtifact;
  /**
   * A string is edited as rich text. Anything else is treated as groups, whose draft is JSON text.
   */
  content: SectionContent;
  /**
   * False hides the bar, the editor and the panel, but not the notice.
   */
  hasContent: boolean;
  children: (pieces: Pieces) => ReactNode;
}

/**
 * Lets the user edit a section, have the AI rewrite it, or restore an earlier version. The caller decides where the
 * buttons, the editor and the messages appear.
 */
export function SectionEditControls(props: SectionEditControlsProps) {
  const { meetingId, artifactType, content, hasContent, children } = props;
  const dispatch = useDispatch<AppDispatch>();
  const section = sectionNameByArtifact[artifactType];
  const label = translator.__(labelKeys[artifactType]);
  const edit = useSelector((state: RootState) => selectSectionEdit(state, meetingId, section));
  const revision = useSelector((state: RootState) => selectSectionRevision(state, meetingId, section, null));
  const mayEdit = useSelector((state: RootState) => selectCanEditMeeting(state, meetingId));
  const canRevise = useSelector(selectContentRevisionEnabled);
  const isOnline = useSelector(selectIsOnline);
  // The rewrite that waits until the user agrees to overwrite edited text. The dialog is open as
  // long as this isn't null.
  const [waiting, setWaiting] = useState<(() => void) | null>(null);
  // A ref takes effect at once, so it also stops a second click that comes before the next render.
  const isAsking = useRef(false);
  // Null means that the instructions panel is closed. An entry with an empty `value` means that it
  // is open and blank.
  const [instructions, setInstructions] = useUnfinishedEntry(rewriteInstructions, `${meetingId}:${section}`);

  const status = edit?.status ?? 'idle';
  const error = edit?.error ?? null;
  // An empty string is a valid draft, because the user may delete all the text. Code that asks
  // whether the section is being edited must therefore compare with null and not test for truth.
  const draft = typeof edit?.draft === 'string' ? edit.draft : null;
  const isLive = mayEdit && hasContent;
  // Also serves as the format switch below: null means that the draft is plain Markdown, otherwise
  // it is JSON.
  const groups = typeof content === 'string' ? null : content;

  const isEditing = draft !== null;
  // Contains the unsaved text when the user reopens the editor, even after a restart of the app.
  // biome-ignore lint/correctness/useExhaustiveDependencies: computed once each time editing begins
  const initialLines = useMemo(() => (draft === null ? [] : sectionLinesFromDraft(draft, groups)), [isEditing]);
  // Compares with the text from the start of the edit, so that newer `content` from elsewhere
  // doesn't count as a change by the user. If `base` and `draft` are both "A" and `content` has
  // become "B", the result is false. The current content is used only if the edit has no `base`.
  const hasChanges = isEditing && draft !== (edit?.base ?? sectionDraftFromContent(content));
  const { requestDiscard, discardDialogProps } = useDiscardGuard(hasChanges, { resetKey: `${meetingId}:${section}` });
  // Makes the editor take the keyboard focus only after the user has clicked the edit button here.
  // A draft that was already in the store when this component appeared opens without moving the
  // focus.
  const isOpenedHere = useRef(false);

  // Drops the draft without asking. The edit button and the editor's cancel button therefore call
  // it through `requestDiscard`. The choice of custom instructions can call it directly, because
  // the rewrite menu is disabled during editing.
  const cancelEdit = () => dispatch(sectionEditCancelled({ meetingId, section }));
  const toggleEdit = () => {
    if (isEditing) return requestDiscard(cancelEdit);
    // The editor and the instructions panel exclude each other: opening either one closes the
    // other.
    setInstructions(null);
    isOpenedHere.current = true;
    // The same text becomes `draft` and `base`, so `hasChanges` starts as false and closing the
    // untouched editor needs no question.
    const begun = sectionDraftFromContent(content);
    dispatch(sectionEditOpened({ meetingId, section, draft: begun, base: begun }));
  };

  /**
   * Asks the user before the AI replaces text that was written by hand. Ignores a second click until the server has
   * responded. The buttons aren't disabled meanwhile, because the keyboard focus would be lost.
   */
  const guardEdits = async (rewrite: () => void) => {
    if (isAsking.current) return;
    isAsking.current = true;
    const edited = await dispatch(editedSections(meetingId, [section]));
    isAsking.current = false;
    // React calls a function that is passed to a state setter and stores its result. The extra
    // arrow function makes it store `rewrite` itself instead of running it before the user has
    // agreed.
    if (edited.includes(section)) setWaiting(() => rewrite);
    else rewrite();
  };
  const rewrite = (choice: RewriteChoice) => {
    if (choice === 'instructions') {
      // Also clears the error of an earlier rewrite.
      cancelEdit();
      // The empty value opens the panel. The rewrite starts only when the user applies the
      // instructions.
      setInstructions({ id: section, value: '' });
    } else {
      void guardEdits(() => void dispatch(reviseSection(meetingId, section, rewriteActionByChoice[choice])));
    }
  };
  const applyInstructions = () =>
    guardEdits(async () => {
      // Uses the text from the moment the user clicked, even if a confirmation came in between. If
      // only spaces were typed, nothing is sent and the panel stays open. It also stays open, with
      // the text intact, when `reviseSection` yields a falsy result.
      const text = instructions?.value.trim();
      if (text && (await dispatch(reviseSection(meetingId, section, 'custom', text)))) setInstructions(null);
    });

  const save = () => {
    if (draft === null) return;
    try {
      // A draft of groups is turned back into objects, while Markdown is passed on as it is.
      // Parsing comes before the dispatch, so an unreadable draft is only logged: nothing is sent,
      // and the draft remains in the store.
      void dispatch(saveSection(meetingId, section, groups ? JSON.parse(draft) : draft));
    } catch (failure) {
      log.error('[SectionEditControls/save] unparsable JSON draft reached save', failure);
    }
  };

  const bar = isLive && (
    <SectionActionsBar
      status={status}
      isEditing={draft !== null}
      canRevise={canRevise}
      sectionLabel={label}
      isOnline={isOnline}
      rewriting={revision?.status === 'pending'}
      onToggleEdit={toggleEdit}
      onRewrite={rewrite}
      onOpenHistory={() => dispatch(loadSectionVersions(meetingId, section))}
    />
  );
  // Text flows one way here. `initialLines` is computed when editing begins and `seedKey` stays
  // the same while the user types, so the drafts stored by `onChange` don't come back and reload
  // the editor under the cursor.
  const editor = isLive && draft !== null && (
    <SectionEditor
      initialLines={initialLines}
      seedKey={`${meetingId}:${section}`}
      autoFocus={isOpenedHere.current}
      rich={!groups}
      status={status}
      error={error}
      label={label}
      onChange={(lines) => {
        // Must produce the same format as `sectionDraftFromContent`, because `hasChanges` compares
        // the two as strings and `save` parses a draft of groups as JSON.
        const changed = groups ? groupsDraftFromLines(lines, groups) : summaryMarkdownFromLines(lines);
        dispatch(sectionDraftChanged({ meetingId, section, draft: changed }));
      }}
      onSave={save}
      onCancel={() => requestDiscard(cancelEdit)}
    />
  );
  const panel = isLive && canRevise && instructions !== null && (
    <CustomRevisionPanel
      section={section}
      value={instructions.value}
      status={status}
      error={error}
      onChange={(value) => setInstructions({ id: section, value })}
      onApply={applyInstructions}
      onCancel={() => setInstructions(null)}
    />
  );
  // Doesn't depend on `isLive`, so a user who may not edit can still read and dismiss the notice.
  // Such a user gets neither the history nor the retry button.
  const notice = revision && revision.status !== 'pending' && (
    <RewriteNotice
      kind={revision.status}
      message={revision.error}
      isOnline={isOnline}
      onOpenHistory={mayEdit ? () => dispatch(loadSectionVersions(meetingId, section)) : undefined}
      onRetry={mayEdit && canRevise ? () => dispatch(retryRevision(meetingId, section)) : undefined}
      onDismiss={() => dispatch(sectionRevisionDismissed({ meetingId, section }))}
    />
  );
  return (
    <>
      {children({ bar: bar || null, editor: editor || null, panel: panel || null, notice: notice || null })}
      <OverwriteEditsDialog
        isOpen={waiting !== null}
        message={translateFormat('ai_notepad_overwrite_section', { section: label })}
        confirmLabel={translator.__('ai_notepad_overwrite_rewrite')}
        onCancel={() => setWaiting(null)}
        onConfirm={() => {
          // Closes the dialog before the rewrite starts. The next line can still call `waiting`,
          // because the new state becomes visible only in the next render.
          setWaiting(null);
          waiting?.();
        }}
      />
      <DiscardChangesDialog {...discardDialogProps} />
      <SectionHistoryDialog
        isOpen={mayEdit && edit?.versionsOpen === true}
        sectionLabel={label}
        versions={edit ? edit.versions : []}
        isLoading={edit?.versionsLoading === true}
        isRestoring={status === 'saving'}
        onRestore={(versionId) =>
          requestDiscard(() => void dispatch(restoreSectionVersionAsync(meetingId, section, versionId)))
        }
        onReload={() => dispatch(loadSectionVersions(meetingId, section))}
        onClose={() => dispatch(sectionVersionsClosed({ meetingId, section }))}
      />
    </>
  );
}
