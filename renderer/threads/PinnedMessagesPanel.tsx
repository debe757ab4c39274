/*
 * Shows the pinned messages in a side panel, with their number in the heading. `Face` adds a
 * message above the list when loading has failed, is still going on, or has found nothing. The
 * list is drawn in every state, so messages that are already loaded stay visible beside an error.
 */
import type { RoomPins } from '../conversation/pins/pinsSlice';
import { ListFace } from '../foundation/controls/ListFace';
import { translator } from '../foundation/text/translator';
import { PinnedMessageRow, type PinnedRowContext } from './PinnedMessageRow';
import styles from './PinnedMessagesPanel.module.css';
import { SidePanel } from './SidePanel';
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
  // Loaded messages replace the loading state, but not the failure, which is checked before.
  if (items.length > 0) return null;
  // Until the status is `ready`, an empty list may only mean that the pins have not arrived yet.
  if (status !== 'ready') return <ListFace state="loading" />;
  return (
    <div data-testid="pins-panel-empty">
      <ListFace state="empty" text={translator.__('chat_pins_empty')} />
    </div>
  );
}

/** The pinned messages of a room, the newest pin first. */
export function PinnedMessagesPanel({ pins, busy, onRetry, onClose, ...context }: PinnedMessagesPanelProps) {
  const label = translator.__('chat_pinned_messages');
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
        <Face pins={pins} onRetry={onRetry} />
        <ul className={styles.list}>
          {pins.items.map((item) => (
            <PinnedMessageRow key={item.serverId} {...context} item={item} isBusy={busy.includes(item.serverId)} />
          ))}
        </ul>
      </div>
    </SidePanel>
  );
}
