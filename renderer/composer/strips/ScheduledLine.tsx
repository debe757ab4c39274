/*
 * Shows a link with the numbers of scheduled and failed messages in the selected chat's room,
 * which opens the scheduled panel. The selected chat leads to a room, and the room to its items in
 * the store. Loading is requested when the room changes and again after an outage, and the result
 * arrives through the same selector.
 */
import { Clock } from 'lucide-react';
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { scheduledCountsLabel } from '../../chats/wording/reminderLabels';
import { afterPaint } from '../../foundation/afterPaint';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import { useRetryAfterOutage } from '../../foundation/session/useRetryAfterOutage';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { loadScheduledIfStaleAsync } from '../scheduled/loadScheduledAsync';
import { openScheduledPanel } from '../scheduled/scheduledActions';
import { selectScheduledRoom } from '../scheduled/scheduledSelectors';
import styles from './ComposerStrips.module.css';

export const ScheduledLine = withErrorHandler(function ScheduledCounts() {
  const dispatch = useDispatch<AppDispatch>();
  const chatId = useSelector(({ navigation }: RootState) => navigation.selectedChatId);
  const roomId = useSelector(({ chats }: RootState) => chats.byId.get(chatId)?.teamId);
  const { items } = useSelector((state: RootState) => selectScheduledRoom(state, roomId));
  useEffect(() => {
    if (typeof roomId !== 'number') return;
    // The return value of `afterPaint` becomes the cleanup, which runs when the room changes or
    // the line unmounts.
    return afterPaint(() => void dispatch(loadScheduledIfStaleAsync(roomId)));
  }, [dispatch, roomId]);
  // An outage doesn't change the room, so the effect above would not load again by itself.
  useRetryAfterOutage(() => {
    if (typeof roomId === 'number') void dispatch(loadScheduledIfStaleAsync(roomId));
  });
  // With three items, one of them failed, the label gets 2 and 1.
  const failed = items.filter(({ status }) => status === 'failed').length;
  const label = scheduledCountsLabel(items.length - failed, failed);
  if (!label) return null;
  return (
    <div className={styles.strip}>
      <button
        type="button"
        className={controls.link}
        data-testid="scheduled-line"
        onClick={() => dispatch(openScheduledPanel({ chatId, roomId }))}
      >
        <Icon icon={Clock} size={16} />
        {label}
      </button>
    </div>
  );
});
