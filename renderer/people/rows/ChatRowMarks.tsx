/*
 * Draws the icons for a chat's notification level and for a mention of the user. `ChatRowMarks`
 * decides which of them apply and draws each with `RowMark`, which `RowEnd` also uses for its own
 * icons.
 */
import { AtSign, BellOff, type LucideIcon } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { NotifyLevel } from '../../server/chatAdapters/records';
import styles from './row.module.css';

interface RowMarkProps {
  icon: LucideIcon;
  label: string;
  className?: string;
}

/** A small icon at the end of a row. Its label is the tooltip and the screen reader text. */
export function RowMark({ icon, label, className = '' }: RowMarkProps) {
  return (
    <span className={`${styles.mark} ${className}`} role="img" aria-label={label} title={label}>
      <Icon icon={icon} size={14} />
    </span>
  );
}

interface ChatRowMarksProps {
  hasSelfMention?: boolean;
  notifyLevel?: NotifyLevel | null;
}

/**
 * Both marks can appear together, the bell first. Missing values and null draw nothing, so rows
 * for people without a chat need no special case.
 */
export function ChatRowMarks({ hasSelfMention = false, notifyLevel = null }: ChatRowMarksProps) {
  return (
    <>
      {notifyLevel === 'none' && <RowMark icon={BellOff} label={translator.__('chat_notifications_nothing')} />}
      {hasSelfMention && (
        <RowMark icon={AtSign} label={translator.__('chat_you_were_mentioned')} className={styles.mention} />
      )}
    </>
  );
}
