import { X } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import type { RoomPins } from '../conversation/pins/pinsSlice';
import controls from '../foundation/controls/controls.module.css';
import { Icon } from '../foundation/controls/Icon';
import { ListFace } from '../foundation/controls/ListFace';
import { useReturnFocus } from '../foundation/controls/useReturnFocus';
import { translator } from '../foundation/text/translator';
import { PinnedMessageRow, type PinnedRowContext } from './PinnedMessageRow';
import styles from './PinnedMessagesPanel.module.css';
import panelStyles from './ThreadPanel.module.css';

interface PinnedMessagesPanelProps extends PinnedRowContext {
  pins: RoomPins;
  /** Messages whose pin is being changed. */
  busy: readonly number[];
  onRetry: () => void;
  onClose: () => void;
}

function Face({ pins, onRetry }: Pick<PinnedMessagesPanelProps, 'pins' | 'onRetry'>) {
  const { status, error, items } = pins;
  if (status === 'failed') {
    return <ListFace state="failed" text={error ?? translator.__('chat_pins_load_failed')} onRetry={onRetry} />;
  }
  if (items.length > 0) return null;
  if (status !== 'ready') return <ListFace state="loading" />;
  return (
    <div data-testid="pins-panel-empty">
      <ListFace state="empty" text={translator.__('chat_pins_empty')} />
    </div>
  );
}

/** The pinned messages of a room, the newest pin first. */
export function PinnedMessagesPanel({ pins, busy, onRetry, onClose, ...context }: PinnedMessagesPanelProps) {
  const element = useRef<HTMLElement>(null);
  useReturnFocus();
  useEffect(() => element.current?.focus({ preventScroll: true }), []);
  const closeByKey = (event: KeyboardEvent<HTMLElement>) => {
    const isInside = event.currentTarget.contains(event.target as Node);
    if (event.key === 'Escape' && isInside && !event.defaultPrevented) onClose();
  };
  return (
    <section
      ref={element}
      className={`thread-panel pins-panel ${panelStyles.panel}`}
      aria-label={translator.__('chat_pinned_messages')}
      tabIndex={-1}
      data-testid="pins-panel"
      onKeyDown={closeByKey}
    >
      <header className={panelStyles.head}>
        <h2>
          {translator.__('chat_pinned_messages')}
          {pins.count > 0 && (
            <span className={styles.count} data-testid="pins-panel-count">
              {pins.count}
            </span>
          )}
        </h2>
        <button
          type="button"
          className={controls.iconButton}
          title={translator.__('close_word')}
          data-testid="pins-panel-close"
          onClick={onClose}
        >
          <Icon icon={X} />
        </button>
      </header>
      <div className={panelStyles.body}>
        <Face pins={pins} onRetry={onRetry} />
        <ul className={styles.list}>
          {pins.items.map((item) => (
            <PinnedMessageRow key={item.serverId} {...context} item={item} isBusy={busy.includes(item.serverId)} />
          ))}
        </ul>
      </div>
    </section>
  );
}
