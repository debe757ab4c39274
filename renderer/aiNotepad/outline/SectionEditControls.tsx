import { type ReactNode, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { log } from '../../foundation/log/log';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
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
import type { OutlineLine } from './outlineLines';
import { RewriteNotice } from './RewriteNotice';
import { SectionActionsBar } from './SectionActionsBar';
import { SectionEditor } from './SectionEditor';
import { SectionHistoryDialog } from './SectionHistoryDialog';
import {
  groupsDraftFromLines,
  type SectionContent,
  sectionDraftFromContent,
  sectionLinesFromContent,
  summaryMarkdownFromLines,
} from './sectionDrafts';

type EditableArtifact = keyof typeof sectionNameByArtifact;

const labelKeys: Record<EditableArtifact, string> = {
  summary: 'ai_notepad_tab_summary',
  key_insights: 'ai_notepad_tab_key_insights',
  action_items: 'ai_notepad_tab_action_items',
};

interface Pieces {
  bar: ReactNode;
  /** In place of the section's text while it is edited. */
  editor: ReactNode;
  panel: ReactNode;
  notice: ReactNode;
}

interface SectionEditControlsProps {
  meetingId: Id;
  artifactType: EditableArtifact;
  content: SectionContent;
  hasContent: boolean;
  children: (pieces: Pieces) => ReactNode;
}

/** Lets a section be edited, written anew by the AI, and brought back as it was. The caller places the pieces. */
export function SectionEditControls(props: SectionEditControlsProps) {
  const { meetingId, artifactType, content, hasContent, children } = props;
  const dispatch = useDispatch<AppDispatch>();
  const section = sectionNameByArtifact[artifactType];
  const label = translator.__(labelKeys[artifactType]);
  const edit = useSelector((state: RootState) => selectSectionEdit(state, meetingId, section));
  const revision = useSelector((state: RootState) => selectSectionRevision(state, meetingId, section, null));
  const mayEdit = useSelector((state: RootState) => selectCanEditMeeting(state, meetingId));
  const canRevise = useSelector(selectContentRevisionEnabled);
  const isOnline = useSelector(({ navigation }: RootState) => navigation.isOnline !== false);
  const [seed, setSeed] = useState<{ lines: OutlineLine[]; count: number }>({ lines: [], count: 0 });
  const [waiting, setWaiting] = useState<(() => void) | null>(null);
  const [instructions, setInstructions] = useState<string | null>(null);

  const status = edit?.status ?? 'idle';
  const error = edit?.error ?? null;
  const draft = edit?.draft ?? null;
  const isLive = mayEdit && hasContent;
  const groups = typeof content === 'string' ? null : content;

  const cancelEdit = () => dispatch(sectionEditCancelled({ meetingId, section }));
  const toggleEdit = () => {
    if (draft !== null) return cancelEdit();
    setInstructions(null);
    setSeed(({ count }) => ({ lines: sectionLinesFromContent(content), count: count + 1 }));
    dispatch(sectionEditOpened({ meetingId, section, draft: sectionDraftFromContent(content) }));
  };

  /** What the person wrote by hand is replaced only after they were asked. */
  const guardEdits = async (rewrite: () => void) => {
    const edited = await dispatch(editedSections(meetingId, [section]));
    if (edited.includes(section)) setWaiting(() => rewrite);
    else rewrite();
  };
  const rewrite = (choice: RewriteChoice) => {
    if (choice === 'instructions') {
      if (draft !== null) cancelEdit();
      setInstructions('');
    } else {
      void guardEdits(() => void dispatch(reviseSection(meetingId, section, rewriteActionByChoice[choice])));
    }
  };
  const applyInstructions = () =>
    guardEdits(async () => {
      const text = instructions?.trim();
      if (text && (await dispatch(reviseSection(meetingId, section, 'custom', text)))) setInstructions(null);
    });

  const save = () => {
    if (typeof draft !== 'string') return;
    try {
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
  const editor = isLive && draft !== null && (
    <SectionEditor
      initialLines={seed.lines}
      seedKey={`${meetingId}:${section}:${seed.count}`}
      rich={!groups}
      status={status}
      error={error}
      label={label}
      onChange={(lines) => {
        const changed = groups ? groupsDraftFromLines(lines, groups) : summaryMarkdownFromLines(lines);
        dispatch(sectionDraftChanged({ meetingId, section, draft: changed }));
      }}
      onSave={save}
      onCancel={cancelEdit}
    />
  );
  const panel = isLive && canRevise && instructions !== null && (
    <CustomRevisionPanel
      section={section}
      value={instructions}
      status={status}
      error={error}
      onChange={setInstructions}
      onApply={applyInstructions}
      onCancel={() => setInstructions(null)}
    />
  );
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
          setWaiting(null);
          waiting?.();
        }}
      />
      <SectionHistoryDialog
        isOpen={mayEdit && edit?.versionsOpen === true}
        sectionLabel={label}
        versions={edit?.versions ?? []}
        isLoading={edit?.versionsLoading === true}
        isRestoring={status === 'saving'}
        onRestore={(versionId) => dispatch(restoreSectionVersionAsync(meetingId, section, versionId))}
        onClose={() => dispatch(sectionVersionsClosed({ meetingId, section }))}
      />
    </>
  );
}
