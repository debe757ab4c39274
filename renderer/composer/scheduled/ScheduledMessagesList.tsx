/*
 * Renders the side panel with the scheduled messages of one room. The visible rows come from
 * useStableRows and can differ for a moment from room.items, which holds the latest state. Each
 * row gets the shared actions, and its own progress, error and edit are looked up by message ID.
 * Since editing holds a single edit, at most one message is in the editor.
 */
import { Clock } from 'lucide-react';
import { useRef } from 'react';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { useNewDay } from '../../foundation/dates/useNewDay';
import { useStableRows } from '../../foundation/inputGuard/useStableRows';
import { translator } from '../../foundation/text/translator';
import type { ScheduledMessage } from '../../server/chatAdapters/records';
import { SidePanel } from '../../threads/SidePanel';
import { useRestoreFocus } from '../focus/useRestoreFocus';
import { type ScheduledActions, ScheduledMessageRow } from './ScheduledMessageRow';
import styles from './ScheduledMessages.module.css';
import type { ScheduledEdit, ScheduledRoom } from './scheduledSlice';

interface ScheduledMessagesListProps extends ScheduledActions {
  room: ScheduledRoom;
  busy: readonly number[];
  /**
   * Keyed by message ID. The numeric IDs become strings when they are used as keys.
   */
  rowErrors: Readonly<Record<string, string>>;
  editing: ScheduledEdit | null;
  onRetry: () => void;
  onClose: () => void;
}

/**
 * True if the latest list starts with the shown rows in the same order. [1, 2] still fits [1, 2,
 * 3], because a row added at the end moves nothing, but not [2], where row 2 would move up. Only
 * IDs are compared, so a changed text or status doesn't count as a move.
 */
const isStill = (shown: readonly ScheduledMessage[], latest: readonly ScheduledMessage[]) =>
  shown.every(({ id }, place) => latest[place]?.id === id);

/**
 * Rows take precedence over the status, so a reload that is running or has failed doesn't hide
 * messages that are already loaded.
 */
function ScheduledListPlaceholder({ room, onRetry }: Pick<ScheduledMessagesListProps, 'room' | 'onRetry'>) {
  const { status, error, items } = room;
  if (items.length > 0) return null;
  if (status === 'failed') {
    return (
      <ListPlaceholder state="failed" text={error ?? translator.__('chat_scheduled_load_failed')} onRetry={onRetry} />
    );
  }
  // Any status other than "failed" and "ready" counts as loading.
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
  // The rest is exactly what ScheduledActions declares. A new prop that only the list needs must
  // be taken out here, or it also goes to each row.
  const { room, busy, rowErrors, editing, onRetry, onClose, ...actions } = props;
  const label = translator.__('chat_scheduled_messages');
  // The list is rendered even without rows, so the panel can still be found from it after the last
  // message has gone.
  const list = useRef<HTMLUListElement>(null);
  // When a message is sent, the next row moves up. Otherwise, a second click on "Send now" at this moment would also send
  // the next message.
  const items = useStableRows({ latest: room.items, isStill });
  useNewDay();
  // When a message is sent or cancelled, its row disappears together with the focused button. Keyboard focus then moves
  // to the panel.
  useRestoreFocus(busy.length > 0, () => list.current?.closest('section'));
  // The placeholder gets the visible rows, so it can't say that nothing is scheduled while a row
  // is still shown. A row that has already left room.items is marked as busy, which disables its
  // "Send now" button.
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
        <ScheduledListPlaceholder room={{ ...room, items }} onRetry={onRetry} />
        <ul ref={list} className={styles.list} data-moving-rows="">
          {items.map((message) => (
            <ScheduledMessageRow
              key={message.id}
              {...actions}
              message={message}
              isBusy={busy.includes(message.id) || !room.items.some(({ id }) => id === message.id)}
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
