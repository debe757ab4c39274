import { backupWaitLabel } from '../../chats/wording/escalationStatusLabel';
import { BACKUP_WAIT_CHOICES } from '../composerSlice';
import styles from './BackupPerson.module.css';

interface BackupWaitSelectProps {
  id: string;
  testId: string;
  minutes: number;
  disabled?: boolean;
  onChange: (minutes: number) => void;
}

/** Lets the user select how long a message may stay unconfirmed before the backup person is notified. */
export function BackupWaitSelect({ id, testId, minutes, disabled, onChange }: BackupWaitSelectProps) {
  return (
    <select
      id={id}
      data-testid={testId}
      className={styles.wait}
      disabled={disabled}
      value={minutes}
      onChange={({ currentTarget }) => onChange(Number(currentTarget.value))}
    >
      {BACKUP_WAIT_CHOICES.map((choice) => (
        <option key={choice} value={choice}>
          {backupWaitLabel(choice)}
        </option>
      ))}
    </select>
  );
}
