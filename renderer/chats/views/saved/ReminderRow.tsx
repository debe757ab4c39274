import { Bell } from 'lucide-react';
import { memo, useId } from 'react';
import { Icon } from '../../../foundation/controls/Icon';
import { useNewDay } from '../../../foundation/dates/useNewDay';
import { translator } from '../../../foundation/text/translator';
import type { ReminderRow as Reminder } from '../../../server/chatAdapters/records';
import { useRoomName } from '../../store/chatDisplayName';
import { reminderWhenLabel } from '../../wording/reminderLabels';
import { MentionText } from '../shared/MentionText';
import { RowAction } from '../shared/RowAction';
import { ViewRow } from '../shared/ViewRow';
import { savedRowWords } from './SavedMessageRow';
import styles from './SavedView.module.css';

interface ReminderRowProps {
  row: Reminder;
  isBusy: boolean;
  onOpen: (row: Reminder) => void;
  onCancel: (row: Reminder) => void;
}

export const ReminderRow = memo(function ReminderRow({ row, isBusy, onOpen, onCancel }: ReminderRowProps) {
  const { remindAt, available, text, hasAttachments } = row;
  const id = useId();
  const conversation = useRoomName(row.roomId);
  useNewDay();
  return (
    <ViewRow
      id={id}
      picture={
        <span className={styles.bell}>
          <Icon icon={Bell} size={16} />
        </span>
      }
      name={reminderWhenLabel(remindAt)}
      meta={available ? conversation : undefined}
      isLeaving={isBusy}
      onOpen={available ? () => onOpen(row) : undefined}
      actions={
        <RowAction disabled={isBusy} aria-describedby={id} onClick={() => onCancel(row)}>
          {translator.__('cancel_word')}
        </RowAction>
      }
    >
      <MentionText text={available ? savedRowWords(text, hasAttachments) : translator.__('chat_saved_unavailable')} />
    </ViewRow>
  );
});
