/*
 * Draws one line with the state of an escalation and, while the record allows it, two buttons to
 * change the person who is notified or to drop the notification. Both buttons only call the
 * parent, which passes in the new note and the busy flag.
 */
import { ShieldUser } from 'lucide-react';
import { dontTellLabel, escalationStatusLabel } from '../../../chats/wording/escalationStatusLabel';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import type { Escalation } from '../../../server/chatAdapters/records';
import styles from './rowParts.module.css';

interface EscalationNoteProps {
  note: Escalation;
  /**
   * Disables the buttons but leaves them in place, unlike `canCancel`, which removes them.
   */
  busy: boolean;
  align?: 'start' | 'end';
  onChange: () => void;
  onRemove: () => void;
}

/** Tells the sender of an important message who is notified if it isn't confirmed in time. */
export function EscalationNote({ note, busy, align = 'start', onChange, onRemove }: EscalationNoteProps) {
  return (
    <div className={`${styles.strip} ${align === 'end' ? styles.atEnd : ''}`}>
      <span className={styles.mark}>
        <Icon icon={ShieldUser} size={14} />
        {escalationStatusLabel(note)}
      </span>
      {note.canCancel && (
        <>
          <button type="button" className={controls.link} disabled={busy} onClick={onChange}>
            {translator.__('chat_backup_change')}
          </button>
          <button type="button" className={controls.link} disabled={busy} onClick={onRemove}>
            {dontTellLabel(note.backupName)}
          </button>
        </>
      )}
    </div>
  );
}
