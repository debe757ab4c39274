/*
 * Shows the pinned chats under a collapsible header and lets the user reorder them. The chats come
 * in through `chats`, while the open chat, the unread filter and the lock state are read from the
 * store. As long as the whole list is visible outside a search, the list element is handed to
 * `initPinnedSorter`, and each move it reports is dispatched as `movePinnedChat`. The lock button
 * in the header dispatches to the same store.
 */
import { Lock, LockOpen } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { selectHighlightedChatId } from '../panel/chatPanelSelectors';
import type { SectionChats } from '../panel/chatSections';
import { initPinnedSorter } from '../panel/initPinnedSorter';
import { lockPinnedChats, movePinnedChat } from '../panel/movePinnedChat';
import { ChatRows } from './ChatRows';
import { SectionHeader } from './SectionHeader';
import styles from './section.module.css';

function OrderLock() {
  const dispatch = useDispatch<AppDispatch>();
  const isLocked = useSelector((state: RootState) => state.chats.isLockPinnedChats);
  return (
    <button
      type="button"
      className={`${controls.iconButton} ${controls.small}`}
      title={translator.__('lock_button_tooltip')}
      aria-pressed={isLocked}
      onClick={() => dispatch(lockPinnedChats(!isLocked))}
    >
      <Icon icon={isLocked ? Lock : LockOpen} size={14} />
    </button>
  );
}

interface PinnedChatsSectionProps {
  chats: SectionChats;
  isSearching: boolean;
  /** True when this section has chats, but the search finds only chats in other sections. */
  isWithoutHit: boolean;
  isCollapsed: boolean;
  onToggle: () => void;
}

export function PinnedChatsSection(props: PinnedChatsSectionProps) {
  const { chats, isSearching, isWithoutHit, isCollapsed, onToggle } = props;
  const { shown, unread } = chats;
  const dispatch = useDispatch<AppDispatch>();
  const selectedId = useSelector(selectHighlightedChatId);
  const isOnlyUnread = useSelector((state: RootState) => state.chats.isShowOnlyUnreadChats);
  const box = useRef<HTMLUListElement>(null);
  const isFolded = isCollapsed && !isSearching;
  // Also serves as the effect's trigger. Filling `box` causes no render and reruns no effect, so
  // the change from no rows to some rows must show up here.
  const canMove = !isFolded && !isSearching && shown.length > 0;
  useEffect(() => {
    // The returned value becomes the effect's cleanup, which React runs when `canMove` changes or
    // the section is removed.
    if (canMove && box.current) return initPinnedSorter(box.current, (move) => dispatch(movePinnedChat(move)));
  }, [canMove, dispatch]);

  // Must stay below the hooks, because React needs the same hooks in the same order on each
  // render.
  if (!isWithoutHit && shown.length === 0) return null;
  // With a, b and c pinned and b open, a collapsed section still shows b. If the open chat isn't
  // pinned, no rows are left and only the header remains.
  const rows = isFolded ? shown.filter((id) => id === selectedId) : shown;
  const title = translator.__('pinned_chats');
  return (
    <section className={styles.section}>
      <SectionHeader
        title={title}
        isCollapsed={isCollapsed}
        isSearching={isSearching}
        canToggle={!(shown.length === 1 && shown[0] === selectedId)}
        onToggle={onToggle}
        hasUnread={unread.size > 0}
        action={!isOnlyUnread && <OrderLock />}
      />
      {rows.length > 0 && <ChatRows label={title} chatIds={rows} isPinned isSearching={isSearching} boxRef={box} />}
      {isWithoutHit && <p className={styles.hint}>{translator.__('no_results_found')}</p>}
    </section>
  );
}
