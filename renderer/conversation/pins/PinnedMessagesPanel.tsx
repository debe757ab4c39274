import { useLayoutEffect, useRef } from 'react';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { translator } from '../../foundation/text/translator';
import { SidePanel } from '../../threads/SidePanel';
import panelStyles from '../../threads/ThreadPanel.module.css';
import { PinnedMessageRow, type PinnedRowContext } from './PinnedMessageRow';
import styles from './PinnedMessagesPanel.module.css';
import type { RoomPins } from './pinsSlice';

interface PinnedMessagesPanelProps extends PinnedRowContext {
  pins: RoomPins;
  /** Server IDs of messages that are being pinned or unpinned. */
  busy: readonly number[];
  onRetry: () => void;
  onClose: () => void;
}

function PinsPlaceholder({ pins, onRetry }: Pick<PinnedMessagesPanelProps, 'pins' | 'onRetry'>) {
  const { status, error, items, count } = pins;
  if (status === 'failed') {
    return <ListPlaceholder state="failed" text={error ?? translator.__('chat_pins_load_failed')} onRetry={onRetry} />;
  }
  if (items.length > 0) return null;
  // If `count` isn't 0, the room has pinned messages that are not loaded yet.
  if (status !== 'ready' || count > 0) return <ListPlaceholder state="loading" />;
  return (
    <div data-testid="pins-panel-empty">
      <ListPlaceholder state="empty" text={translator.__('chat_pins_empty')} />
    </div>
  );
}

/** Moves the focus to the next message when the focused one was unpinned. Returns the ref for the list. */
function useFocusAfterUnpin(serverIds: readonly number[]) {
  const list = useRef<HTMLUListElement>(null);
  const before = useRef({ serverIds, focused: -1 });
  useLayoutEffect(() => {
    const { serverIds: earlier, focused } = before.current;
    const isGone = focused >= 0 && !serverIds.includes(earlier[focused] as number);
    const isNowhere = () => !document.activeElement || document.activeElement === document.body;
    if (isGone && isNowhere()) {
      const rows = list.current?.querySelectorAll<HTMLElement>('[data-testid="pin-row-open"]') ?? [];
      const next = rows[Math.min(focused, rows.length - 1)] ?? list.current?.closest('section');
      next?.focus();
    }
    // While a message is being unpinned, its "Unpin" button is disabled and loses the focus. So the focused row is
    // remembered.
    const place = [...(list.current?.children ?? [])].indexOf(document.activeElement?.closest('li') as Element);
    const kept = serverIds.indexOf(earlier[focused] as number);
    before.current = { serverIds, focused: isNowhere() ? kept : place };
  });
  return list;
}

/** The pinned messages of a room, most recently pinned first. */
export function PinnedMessagesPanel({ pins, busy, onRetry, onClose, ...context }: PinnedMessagesPanelProps) {
  const label = translator.__('chat_pinned_messages');
  const list = useFocusAfterUnpin(pins.items.map(({ serverId }) => serverId));
  const heading = (
    <>
      {label}
      {pins.count > 0 && (
        <span className={styles.count} data-testid="pins-panel-count">
          {pins.count}
        </span>
      )}
    </>
  );
  return (
    <SidePanel label={label} heading={heading} testId="pins-panel" onClose={onClose}>
      <div className={panelStyles.body}>
        <PinsPlaceholder pins={pins} onRetry={onRetry} />
        <ul ref={list} className={styles.list}>
          {pins.items.map((item) => (
            <PinnedMessageRow key={item.serverId} {...context} item={item} isBusy={busy.includes(item.serverId)} />
          ))}
        </ul>
      </div>
    </SidePanel>
  );
}
