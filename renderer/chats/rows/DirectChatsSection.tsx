import type { ReactNode } from 'react';
import { useSelector } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { selectHighlightedChatId } from '../panel/chatPanelSelectors';
import type { SectionChats } from '../panel/chatSections';
import { ChatRows } from './ChatRows';
import { SectionHeader } from './SectionHeader';
import styles from './section.module.css';

interface DirectChatsSectionProps {
  title: string;
  chats: SectionChats;
  isSearching: boolean;
  /** True when this section has chats, but the search finds only chats in other sections. */
  isWithoutHit?: boolean;
  isCollapsed: boolean;
  onToggle: () => void;
  /** True for a group that the user has created. Such a group shows its unread chats even when it is collapsed. */
  isRoomGroup?: boolean;
  /** Shows the header even if the section has no rows, except during a search or while only unread chats are shown. */
  isAlwaysShown?: boolean;
  headerAction?: ReactNode;
  /** Shown above the chats, for example the row that opens the user's chat with themselves. */
  leadRow?: ReactNode;
  emptyHint?: string;
  footer?: ReactNode;
}

/** A section of open chats: direct messages, channels, or a group that the user has created. */
export function DirectChatsSection(props: DirectChatsSectionProps) {
  const { title, chats, isSearching, isCollapsed, onToggle, isRoomGroup = false, isAlwaysShown = false } = props;
  const { isWithoutHit = false, headerAction, leadRow, emptyHint, footer } = props;
  const { shown, unread, unfolded } = chats;
  const selectedId = useSelector(selectHighlightedChatId);
  const isOnlyUnread = useSelector((state: RootState) => state.chats.isShowOnlyUnreadChats);

  const isWhole = !isSearching && !isOnlyUnread;
  const isForced = isWhole && (isAlwaysShown || Boolean(leadRow));
  if (!isForced && !isWithoutHit && shown.length === 0) return null;

  const isFolded = isCollapsed && !isSearching;
  const isKept = (id: string) => id === selectedId || (isRoomGroup && unfolded.has(id));
  const rows = isFolded ? shown.filter(isKept) : shown;
  const isOnlySelected = shown.length === 1 && shown[0] === selectedId;
  return (
    <section className={styles.section}>
      <SectionHeader
        title={title}
        isCollapsed={isCollapsed}
        isSearching={isSearching}
        canToggle={isRoomGroup || !isOnlySelected}
        onToggle={onToggle}
        hasUnread={unread.size > 0}
        count={isRoomGroup && isCollapsed ? shown.length : 0}
        action={headerAction}
      />
      {!isFolded && isWhole && leadRow}
      {rows.length > 0 && <ChatRows label={title} chatIds={rows} isSearching={isSearching} />}
      {isWithoutHit && <p className={styles.hint}>{translator.__('no_results_found')}</p>}
      {!isFolded && isWhole && rows.length === 0 && emptyHint && <p className={styles.hint}>{emptyHint}</p>}
      {!isFolded && !isSearching && footer}
    </section>
  );
}
