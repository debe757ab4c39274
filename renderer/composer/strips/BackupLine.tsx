import { Shield } from 'lucide-react';
import type { ReactNode } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { lastPress } from '../../foundation/inputGuard/pointerActivity';
import { translator } from '../../foundation/text/translator';
import { BackupWaitSelect } from '../backup/BackupWaitSelect';
import styles from './ComposerStrips.module.css';

interface BackupLineProps {
  roomId: number;
  minutes: number;
  /** The control for choosing the backup person, who is notified unless everybody confirms the message in time. */
  picker: ReactNode;
  hasChoice: boolean;
  onWait: (minutes: number) => void;
  onClear: () => void;
}

/** Lets the user choose who is notified if not everybody confirms the next important message in time. */
export function BackupLine({ roomId, minutes, picker, hasChoice, onWait, onClear }: BackupLineProps) {
  const selectId = `composer-backup-wait-${roomId}`;
  const chooseWait = (chosen: number) => {
    onWait(chosen);
    // After a choice with the mouse, the next keys are meant for the message. The select would react to them.
    const isClicked = lastPress()?.target === document.getElementById(selectId);
    if (isClicked) document.getElementById('editableDiv')?.focus();
  };
  return (
    <div className={styles.strip} data-testid="backup-line">
      <Icon icon={Shield} size={16} />
      <label htmlFor={selectId}>{translator.__('chat_backup_if_not_confirmed')}</label>
      <BackupWaitSelect id={selectId} testId="backup-wait" minutes={minutes} onChange={chooseWait} />
      <span>{translator.__('chat_backup_tell')}</span>
      {picker}
      {hasChoice && (
        <button type="button" className={controls.link} data-testid="backup-clear" onClick={onClear}>
          {translator.__('chat_clear')}
        </button>
      )}
    </div>
  );
}
