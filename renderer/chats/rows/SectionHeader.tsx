/*
 * Draws the heading of a chat section in one of two forms. During a search it is plain text;
 * otherwise the title is a button that reports clicks through `onToggle`. The component keeps no
 * state of its own: the parent owns `isCollapsed` and must pass the new value back.
 */
import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import styles from './SectionHeader.module.css';

interface SectionHeaderProps {
  title: string;
  isCollapsed: boolean;
  /** During a search, sections can't be collapsed. */
  isSearching: boolean;
  /** False when the section contains only the open chat, which stays visible even in a collapsed section. */
  canToggle: boolean;
  onToggle: () => void;
  /**
   * Has a visible effect only while the section is collapsed.
   */
  hasUnread: boolean;
  /** Number of chats in a collapsed group. */
  count?: number;
  /**
   * Rendered next to the heading and outside the toggle button, so a click on it doesn't collapse
   * the section, and no button is nested in another.
   */
  action?: ReactNode;
}

export function SectionHeader(props: SectionHeaderProps) {
  const { title, isCollapsed, isSearching, canToggle, onToggle, hasUnread, count = 0, action } = props;
  // Returning here also leaves out the count, the unread badge and `action`.
  if (isSearching) {
    return (
      <div className={`${styles.header} ${styles.fixed}`}>
        <h3 className={`${controls.panelHeading} ${styles.heading} ${styles.title}`}>{title}</h3>
      </div>
    );
  }
  return (
    <div className={styles.header}>
      <h3 className={styles.heading}>
        <button
          type="button"
          className={styles.toggle}
          aria-expanded={!isCollapsed}
          disabled={!canToggle}
          onClick={onToggle}
        >
          <Icon icon={ChevronDown} size={14} className={`${styles.caret} ${isCollapsed ? styles.folded : ''}`} />
          <span className={`${controls.panelHeading} ${styles.title}`} dir="auto" title={title}>
            {title}
          </span>
          {count > 0 && (
            <span className={styles.count} role="img" aria-label={fillTemplate('chat_room_group_count', { count })}>
              {count}
            </span>
          )}
          {isCollapsed && hasUnread && <span className={styles.badge}>{translator.__('new_word')}</span>}
        </button>
      </h3>
      {action}
    </div>
  );
}
