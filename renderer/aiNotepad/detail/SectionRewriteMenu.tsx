/*
 * Menu with which the user asks the AI to rewrite one section of a note. The items come from a
 * table, and the chosen one is reported to the parent. For the choices that need no further input,
 * a second table gives the matching server action.
 */
import { Button, Menu } from '@mantine/core';
import {
  ChevronDown,
  FoldVertical,
  Lightbulb,
  type LucideIcon,
  MessageSquareText,
  UnfoldVertical,
  WandSparkles,
} from 'lucide-react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { LazyMenu } from '../../foundation/controls/LazyMenu';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { RevisionAction } from '../records/sectionRecords';
import styles from './SectionRewriteMenu.module.css';

/**
 * These are the menu's own names. They differ from the server's, for example `shorter` here and
 * `shorten` there.
 */
export type RewriteChoice = 'shorter' | 'longer' | 'simpler' | 'instructions';

/**
 * The order here is the order in the menu. A new `RewriteChoice` must be added by hand, because
 * the compiler doesn't notice when an entry is missing from this list.
 */
const rewriteChoices: ReadonlyArray<{ choice: RewriteChoice; label: string; icon: LucideIcon }> = [
  { choice: 'shorter', label: 'ai_notepad_rewrite_shorter', icon: FoldVertical },
  { choice: 'longer', label: 'ai_notepad_rewrite_longer', icon: UnfoldVertical },
  { choice: 'simpler', label: 'ai_notepad_rewrite_simpler', icon: Lightbulb },
  { choice: 'instructions', label: 'ai_notepad_rewrite_instructions', icon: MessageSquareText },
];

/** Server action for each menu item. `instructions` is missing, because it opens a text field instead. */
export const rewriteActionByChoice: Record<Exclude<RewriteChoice, 'instructions'>, RevisionAction> = {
  shorter: 'shorten',
  longer: 'expand',
  simpler: 'simplify',
};

interface SectionRewriteMenuProps {
  /**
   * Goes into the button's `aria-label`, so that screen readers can tell apart the menus of
   * several sections.
   */
  sectionLabel: string;
  busy: boolean;
  disabled?: boolean;
  /**
   * Shown as the tooltip instead of the usual text. It has no influence on whether the button is
   * disabled.
   */
  disabledReason?: string;
  /**
   * Gets the menu's choice, not the server action. The caller has to treat `instructions`
   * separately before looking up `rewriteActionByChoice`.
   */
  onChoose: (choice: RewriteChoice) => void;
}

export function SectionRewriteMenu({
  sectionLabel,
  busy,
  disabled = false,
  disabledReason,
  onChoose,
}: SectionRewriteMenuProps) {
  // The tooltip is on the outer span, so it can appear even while the button is disabled. The
  // button contains both words and a glyph, each with its own class for the stylesheet.
  return (
    <span title={disabledReason ?? translator.__('ai_notepad_rewrite')}>
      <LazyMenu
        position="bottom-end"
        button={
          <Button
            size="compact-xs"
            variant="default"
            disabled={busy || disabled}
            aria-label={translateFormat('ai_notepad_rewrite_aria', { section: sectionLabel })}
            classNames={{ root: styles.button, section: styles.mark }}
            rightSection={<Icon icon={ChevronDown} size={14} />}
          >
            <span className={styles.words}>{translator.__('ai_notepad_rewrite')}</span>
            <Icon icon={WandSparkles} size={14} className={styles.glyph} />
          </Button>
        }
      >
        <Menu.Dropdown>
          {rewriteChoices.map(({ choice, label, icon }) => (
            <Menu.Item
              key={choice}
              leftSection={<Icon icon={icon} size={16} />}
              onClick={onSingleClick(() => onChoose(choice))}
            >
              <span className={controls.menuLabel}>{translator.__(label)}</span>
            </Menu.Item>
          ))}
        </Menu.Dropdown>
      </LazyMenu>
    </span>
  );
}
