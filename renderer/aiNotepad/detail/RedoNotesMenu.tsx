/*
 * Menu with one or two ways to redo a note. It does no work itself: the chosen item is reported to
 * the parent through `onChoose`, which gets either `template` or `start_over`.
 */
import { Button, Menu } from '@mantine/core';
import { ChevronDown, LayoutTemplate, RefreshCw, RotateCcw } from 'lucide-react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { translator } from '../../foundation/text/translator';
import styles from './MeetingSections.module.css';

export type RedoChoice = 'template' | 'start_over';

interface RedoNotesMenuProps {
  /**
   * Disables the button just as `disabled` does, without showing a spinner.
   */
  busy?: boolean;
  disabled?: boolean;
  /**
   * Replaces the usual tooltip. It doesn't disable the button by itself, so `disabled` must be set
   * as well.
   */
  disabledReason?: string;
  /**
   * When false, the template item is left out instead of being shown as disabled, and only
   * starting over remains.
   */
  canUseTemplate: boolean;
  onChoose: (choice: RedoChoice) => void;
}

/** Menu for letting the AI rewrite the whole note. */
export function RedoNotesMenu({
  busy = false,
  disabled = false,
  disabledReason,
  canUseTemplate,
  onChoose,
}: RedoNotesMenuProps) {
  // The tooltip is on the span around the button, because a disabled button may not show its own.
  // The `aria-label` gives the button its name independently of how the stylesheet treats the
  // visible words.
  return (
    <Menu position="bottom-end">
      <span title={disabledReason ?? translator.__('ai_notepad_redo_notes')}>
        <Menu.Target>
          <Button
            size="compact-sm"
            variant="subtle"
            color="gray"
            disabled={busy || disabled}
            leftSection={<Icon icon={RefreshCw} size={14} />}
            rightSection={<Icon icon={ChevronDown} size={14} />}
            aria-label={translator.__('ai_notepad_redo_notes')}
            data-testid="notepad-redo"
          >
            <span className={styles.redoWords}>{translator.__('ai_notepad_redo_notes')}</span>
          </Button>
        </Menu.Target>
      </span>
      <Menu.Dropdown>
        {canUseTemplate && (
          <Menu.Item
            leftSection={<Icon icon={LayoutTemplate} size={16} />}
            onClick={onSingleClick(() => onChoose('template'))}
          >
            <span className={controls.menuLabel}>{translator.__('ai_notepad_redo_template')}</span>
          </Menu.Item>
        )}
        <Menu.Item
          leftSection={<Icon icon={RotateCcw} size={16} />}
          onClick={onSingleClick(() => onChoose('start_over'))}
        >
          <span className={controls.menuLabel}>{translator.__('ai_notepad_redo_start_over')}</span>
        </Menu.Item>
      </Menu.Dropdown>
    </Menu>
  );
}
