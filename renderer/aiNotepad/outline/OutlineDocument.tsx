/*
 * Shows a meeting's outline as one editable text, below a bar with the legend, the save state and
 * the history button, and below any errors, rewrite notices and instructions panel. Blocks become
 * editor lines on the way in, and changed lines become blocks again on the way out. Maps keyed by
 * block ID give the editor the transcript buttons and the rewrite menus. The component keeps no
 * state beyond memoized values, so the parent decides what can be edited and carries out the
 * actions.
 */
import { Alert } from '@mantine/core';
import { History } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { formatElapsed } from '../../../common/formatElapsed';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import { type RewriteChoice, SectionRewriteMenu } from '../detail/SectionRewriteMenu';
import { NoteSaveIndicator } from '../editor/NoteSaveIndicator';
import type { NotepadOutline, OutlineBlock } from '../records/artifactRecords';
import type { OutlineEditState } from '../state/editingState';
import { CustomRevisionPanel } from './CustomRevisionPanel';
import { OutlineEditor, type OutlineEditorProps } from './OutlineEditor';
import { blocksFromOutlineLines, outlineLinesFromBlocks } from './outlineBlocks';
import {
  blocksById,
  firstBlockAnchor,
  flattenOutlineBlocks,
  type OutlineSection,
  outlineSections,
} from './outlineTools';
import { RewriteNotice } from './RewriteNotice';
import { Rewriting } from './SectionActionsBar';
import styles from './sections.module.css';

export interface OutlineRewriting {
  /**
   * Controls the menus and the retry button. Notices can still be read and dismissed when it is
   * false.
   */
  canRewrite: boolean;
  /**
   * These blocks show progress instead of a menu, even when `canRewrite` is false.
   */
  rewritingIds: readonly string[];
  /**
   * The ID also serves as the React key, so a block can have only one notice at a time.
   */
  notices: readonly { id: string; kind: 'conflict' | 'failed'; message: string | null }[];
  /** The section for which the user is typing instructions to the AI. */
  custom: { id: string; value: string } | null;
  isOnline: boolean;
  onChoose: (id: string, choice: RewriteChoice) => void;
  onCustomChange: (value: string) => void;
  onCustomApply: () => void;
  onCustomCancel: () => void;
  onRetry: (id: string) => void;
  onDismiss: (id: string) => void;
}

interface OutlineDocumentProps extends Pick<OutlineEditorProps, 'isOffline' | 'place' | 'onLeft'> {
  meetingId: Id;
  outline: NotepadOutline;
  /**
   * Null counts as idle at revision 0, with the shown blocks as the confirmed ones.
   */
  edit: OutlineEditState | null;
  canEdit: boolean;
  onChange: (blocks: OutlineBlock[]) => void;
  onOpenAnchor?: (block: OutlineBlock) => void;
  /**
   * Null removes the menus, the notices and the instructions panel together.
   */
  rewrite: OutlineRewriting | null;
  /**
   * Without it, the history button disappears, and the notices can't open the history either.
   */
  onOpenHistory?: () => void;
}

const nameOf = ({ kind, text }: OutlineSection) =>
  kind === 'summary' ? translator.__('ai_notepad_tab_summary') : text;

/**
 * Returns a button that opens the part of the transcript on which a block is based. Null when this part is unknown, and
 * for text that the user has added.
 */
function chipOf(block: OutlineBlock, open: (block: OutlineBlock) => void) {
  const anchor = firstBlockAnchor(block);
  if (!anchor || block.source === 'user') return null;
  const onClick = () => open(block);
  if (anchor.start_ms === null) {
    const line = String(anchor.seq);
    const label = translateFormat('ai_notepad_anchor_line', { line });
    return { label, title: translateFormat('ai_notepad_anchor_open_line', { line }), onClick };
  }
  const time = formatElapsed(anchor.start_ms);
  return { label: time, title: translateFormat('ai_notepad_anchor_open_at', { time }), onClick };
}

/**
 * Checks for a running rewrite first, so that the menu can't start a second one for the same
 * section. A section gets no entry if it has no `hasAi`, or if rewriting isn't possible and none
 * is running.
 */
function toolsOf(sections: readonly OutlineSection[], rewrite: OutlineRewriting): Map<string, ReactNode> {
  const tools = new Map<string, ReactNode>();
  for (const section of sections) {
    const { id, hasAi } = section;
    if (rewrite.rewritingIds.includes(id)) tools.set(id, <Rewriting />);
    else if (rewrite.canRewrite && hasAi) {
      const choose = (choice: RewriteChoice) => rewrite.onChoose(id, choice);
      tools.set(id, <SectionRewriteMenu sectionLabel={nameOf(section)} busy={false} onChoose={choose} />);
    }
  }
  return tools;
}

/** Shows the AI's notes of a meeting as one text, which the user can edit. */
export function OutlineDocument(props: OutlineDocumentProps) {
  const { meetingId, outline, edit, canEdit, onChange, onOpenAnchor, rewrite, onOpenHistory } = props;
  const { blocks } = outline;
  // Keeps the same array until `blocks` changes. A render for another reason, such as a keystroke
  // in the instructions panel, therefore doesn't hand new lines to the editor.
  const lines = useMemo(() => outlineLinesFromBlocks(blocks), [blocks]);
  const confirmed = edit?.confirmed ?? blocks;
  const known = useMemo(() => blocksById(confirmed), [confirmed]);
  const sections = outlineSections(blocks);
  const all = flattenOutlineBlocks(blocks);
  // A single block from another source than the user, at any depth, is enough to show the legend.
  const hasAi = all.some(({ source }) => source !== 'user');
  const status = edit?.status ?? 'idle';
  // This number is part of `seedKey`, and the editor takes over new text when that key changes,
  // for example from `7:0` to `7:1` for meeting 7. The seed can be undone only if `ownRevision` is
  // the same number. Without an edit state, `ownRevision` is undefined and the revision is 0, so
  // it can't.
  const revision = edit?.revision ?? 0;
  // Returns null when no section has this ID any more, for example after the user has deleted it
  // during a rewrite. The notice receives that null, while the panel's label gets an empty name.
  const sectionName = (id: string) => {
    const section = sections.find((each) => each.id === id);
    return section ? nameOf(section) : null;
  };
  // `flatMap` drops the blocks for which `chipOf` returns null. If `onOpenAnchor` is missing, the
  // map is empty.
  const chips = new Map(
    onOpenAnchor
      ? all.flatMap((block) => {
          const chip = chipOf(block, onOpenAnchor);
          return chip ? [[block.id, chip] as const] : [];
        })
      : [],
  );
  const history = translator.__('ai_notepad_section_history');
  return (
    <div>
      {(hasAi || onOpenHistory || status !== 'idle') && (
        <div className={styles.outlineBar}>
          {hasAi && (
            <span className={styles.legend}>
              <span className={styles.swatch} />
              <span className={styles.swatch} data-source="ai" />
              {translator.__('ai_notepad_outline_legend')}
            </span>
          )}
          {status !== 'failed' && <NoteSaveIndicator status={status} />}
          {onOpenHistory && (
            <button
              type="button"
              className={controls.iconButton}
              title={history}
              aria-label={history}
              onClick={onOpenHistory}
            >
              <Icon icon={History} size={16} />
            </button>
          )}
        </div>
      )}
      {status === 'failed' && edit?.error && <Alert color="red">{edit.error}</Alert>}
      {rewrite?.notices.map(({ id, kind, message }) => (
        <RewriteNotice
          key={id}
          kind={kind}
          message={message}
          sectionName={sectionName(id)}
          isOnline={rewrite.isOnline}
          onOpenHistory={onOpenHistory}
          onRetry={rewrite.canRewrite ? () => rewrite.onRetry(id) : undefined}
          onDismiss={() => rewrite.onDismiss(id)}
        />
      ))}
      {rewrite?.custom && (
        <div className={styles.inSight}>
          <CustomRevisionPanel
            section="outline"
            idSuffix={rewrite.custom.id}
            label={translateFormat('ai_notepad_custom_revision_label_named', {
              section: sectionName(rewrite.custom.id) ?? '',
            })}
            value={rewrite.custom.value}
            status="idle"
            error={null}
            onChange={rewrite.onCustomChange}
            onApply={rewrite.onCustomApply}
            onCancel={rewrite.onCustomCancel}
          />
        </div>
      )}
      <OutlineEditor
        key={meetingId}
        lines={lines}
        seedKey={`${meetingId}:${revision}`}
        canUndoSeed={edit?.ownRevision === revision}
        canEdit={canEdit}
        isOffline={props.isOffline}
        known={known}
        chips={chips}
        lineTools={rewrite ? toolsOf(sections, rewrite) : undefined}
        ariaLabel={translator.__('ai_notepad_outline_aria')}
        placeholder={translator.__('ai_notepad_outline_placeholder')}
        place={props.place}
        onLeft={props.onLeft}
        onChange={(changed) => onChange(blocksFromOutlineLines(changed, blocks))}
      />
    </div>
  );
}
