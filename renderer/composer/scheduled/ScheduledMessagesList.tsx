import { Clock } from 'lucide-react';
import { useRef } from 'react';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { useNewDay } from '../../foundation/dates/useNewDay';
import { translator } from '../../foundation/text/translator';
import { SidePanel } from '../../threads/SidePanel';
import { useRestoreFocus } from '../focus/useRestoreFocus';
import { type ScheduledActions, ScheduledMessageRow } from './ScheduledMessageRow';
import styles from './ScheduledMessages.module.css';
import type { ScheduledEdit, ScheduledRoom } from './scheduledSlice';

interface ScheduledMessagesListProps extends ScheduledActions {
  room: ScheduledRoom;
  busy: readonly number[];
  rowErrors: Readonly<Record<string, string>>;
  editing: ScheduledEdit | null;
  onRetry: () => void;
  onClose: () => void;
}

function ScheduledListPlaceholder({ room, onRetry }: Pick<ScheduledMessagesListProps, 'room' | 'onRetry'>) {
  const { status, error, items } = room;
  if (items.length > 0) return null;
  if (status === 'failed') {
    return (
      <ListPlaceholder state="failed" text={error ?? translator.__('chat_scheduled_load_failed')} onRetry={onRetry} />
    );
  }
  if (status !== 'ready') return <ListPlaceholder state="loading" />;
  return (
    <div data-testid="scheduled-panel-empty">
      <ListPlaceholder
        state="empty"
        icon={Clock}
        text={translator.__('chat_nothing_scheduled')}
        detail={translator.__('chat_nothing_scheduled_hint')}
      />
    </div>
  );
}

export function ScheduledMessagesList(props: ScheduledMessagesListProps) {
  const { room, busy, rowErrors, editing, onRetry, onClose, ...actions } = props;
  const label = translator.__('chat_scheduled_messages');
  const list = useRef<HTMLUListElement>(null);
  useNewDay();
  // When a message is sent or cancelled, its row disappears together with the focused button. Keyboard focus then moves
  // to the panel.
  useRestoreFocus(busy.length > 0, () => list.current?.closest('section'));
  return (
    <SidePanel
      label={label}
      heading={
        <>
          {label}
          <small>{translator.__('chat_scheduled_only_you')}</small>
        </>
      }
      closeLabel={translator.__('chat_close_scheduled')}
      testId="scheduled-panel"
      onClose={onClose}
    >
      <div className={styles.body}>
        <ScheduledListPlaceholder room={room} onRetry={onRetry} />
        <ul ref={list} className={styles.list}>
          {room.items.map((message) => (
            <ScheduledMessageRow
              key={message.id}
              {...actions}
              message={message}
              isBusy={busy.includes(message.id)}
              error={rowErrors[message.id] ?? null}
              edit={editing?.id === message.id ? editing : null}
            />
          ))}
        </ul>
        {room.hasMore && <p className={styles.more}>{translator.__('chat_scheduled_has_more')}</p>}
      </div>
    </SidePanel>
  );
}
