/*
 * Draws the buttons of a section: edit, rewrite by the AI, and a menu that leads to the history.
 * Nothing is stored here. `status` and `rewriting` decide which buttons can be used, and every
 * click goes to a callback of the caller. The section editor uses `isSectionBusy` too, so that the
 * buttons and the text are locked by the same rule.
 */
import { Menu } from '@mantine/core';
import { Ellipsis, History, Pencil } from 'lucide-react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { LazyMenu } from '../../foundation/controls/LazyMenu';
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import { offlineHint } from '../detail/offlineHint';
import { type RewriteChoice, SectionRewriteMenu } from '../detail/SectionRewriteMenu';
import type { SectionEditState } from '../state/editingState';
import styles from './sections.module.css';

/** True when the section must not be changed, because it is being saved or rewritten. */
export const isSectionBusy = (status: SectionEditState['status']): boolean =>
  status === 'saving' || status === 'revising';

/**
 * The role `status` lets screen readers announce the progress without interrupting the user.
 */
export const Rewriting = () => (
  <span role="status" className={styles.rewriting}>
    <Spinner size={14} />
    {translator.__('ai_notepad_revising')}
  </span>
);

interface SectionActionsBarProps {
  status: SectionEditState['status'];
  isEditing: boolean;
  /**
   * False removes the rewrite menu altogether, whereas being offline or editing only disables it.
   */
  canRevise: boolean;
  sectionLabel?: string;
  onToggleEdit: () => void;
  onOpenHistory: () => void;
  onRewrite: (choice: RewriteChoice) => void;
  /**
   * Being offline affects only the rewrite menu. Editing and the history remain available.
   */
  isOnline?: boolean;
  /**
   * Shows the progress label and marks the rewrite menu as busy. Unlike a busy `status`, it leaves
   * the edit button and the history usable.
   */
  rewriting?: boolean;
}

export function SectionActionsBar(props: SectionActionsBarProps) {
  const { status, isEditing, canRevise, sectionLabel = '', onToggleEdit, onOpenHistory, onRewrite } = props;
  const { isOnline = true, rewriting = false } = props;
  const isBusy = isSectionBusy(status);
  const edit = translator.__('ai_notepad_section_edit');
  const more = translator.__('ai_notepad_section_more');
  return (
    <span className={styles.actions}>
      {(rewriting || status === 'revising') && <Rewriting />}
      <button
        type="button"
        className={controls.iconButton}
        title={edit}
        aria-label={edit}
        aria-pressed={isEditing}
        disabled={isBusy}
        onClick={onToggleEdit}
      >
        <Icon icon={Pencil} size={16} />
      </button>
      {canRevise && (
        <SectionRewriteMenu
          sectionLabel={sectionLabel}
          busy={isBusy || rewriting}
          disabled={!isOnline || isEditing}
          disabledReason={offlineHint(isOnline)}
          onChoose={onRewrite}
        />
      )}
      <LazyMenu
        position="bottom-end"
        button={
          <button type="button" className={controls.iconButton} title={more} aria-label={more} disabled={isBusy}>
            <Icon icon={Ellipsis} size={16} />
          </button>
        }
      >
        <Menu.Dropdown>
          <Menu.Item leftSection={<Icon icon={History} size={16} />} onClick={onOpenHistory}>
            {translator.__('ai_notepad_section_history')}
          </Menu.Item>
        </Menu.Dropdown>
      </LazyMenu>
    </span>
  );
}
