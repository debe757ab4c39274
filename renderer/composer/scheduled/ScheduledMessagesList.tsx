import { Clock, X } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { ListFace } from '../../foundation/controls/ListFace';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { translator } from '../../foundation/text/translator';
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

const TYPED_IN = 'input, textarea, select, [contenteditable="true"]';

function Face({ room, onRetry }: Pick<ScheduledMessagesListProps, 'room' | 'onRetry'>) {
  const { status, error, items } = room;
  if (items.length > 0) return null;
  if (status === 'failed') {
    return <ListFace state="failed" text={error ?? translator.__('chat_scheduled_load_failed')} onRetry={onRetry} />;
  }
  if (status !== 'ready') return <ListFace state="loading" />;
  return (
    <div data-testid="scheduled-panel-empty">
      <ListFace
        state="empty"
        icon={Clock}
        text={translator.__('chat_nothing_scheduled')}
        detail={translator.__('chat_nothing_scheduled_hint')}
      />
    </div>
  );
}

/** The scheduled messages of a room, the next one first. */
export function ScheduledMessagesList(props: ScheduledMessagesListProps) {
  const { room, busy, rowErrors, editing, onRetry, onClose, ...actions } = props;
  const element = useRef<HTMLElement>(null);
  useReturnFocus();
  useEffect(() => element.current?.focus({ preventScroll: true }), []);
  const closeByKey = (event: KeyboardEvent<HTMLElement>) => {
    const target = event.target as HTMLElement;
    // Dialogs and popovers hang on the panel, but don't lie in it.
    const isInside = event.currentTarget.contains(target) && !target.closest(TYPED_IN);
    if (event.key === 'Escape' && isInside && !event.defaultPrevented) onClose();
  };
  return (
    <section
      ref={element}
      className={`thread-panel scheduled-panel ${styles.panel}`}
      aria-label={translator.__('chat_scheduled_messages')}
      tabIndex={-1}
      data-testid="scheduled-panel"
      onKeyDown={closeByKey}
    >
      <header className={styles.head}>
        <h2>
          {translator.__('chat_scheduled_messages')}
          <small>{translator.__('chat_scheduled_only_you')}</small>
        </h2>
        <button
          type="button"
          className={controls.iconButton}
          title={translator.__('close_word')}
          aria-label={translator.__('chat_close_scheduled')}
          data-testid="scheduled-panel-close"
          onClick={onClose}
        >
          <Icon icon={X} />
        </button>
      </header>
      <div className={styles.body}>
        <Face room={room} onRetry={onRetry} />
        <ul className={styles.list}>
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
    </section>
  );
}
