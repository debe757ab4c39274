/*
 * Draws a row of view buttons and, after them, a toggle for the unread filter. It keeps no state:
 * the counts, the open view and the filter setting come in as props, and each click only calls the
 * matching callback. The view buttons come from one array, so a new view needs an entry there and
 * an openView value that equals its view string.
 */
import { AtSign, Bookmark, FilePenLine, Inbox, ListFilter, type LucideIcon, MessagesSquare } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import styles from './ChatViewPills.module.css';

interface ChatViewPillProps {
  view: string;
  icon: LucideIcon;
  label: string;
  isActive: boolean;
  /**
   * Left out for views that have no count, such as saved messages and drafts. It then defaults to
   * 0, which gives neither the number nor the unread style, the same as a real count of 0.
   */
  badge?: number;
  onOpen: () => void;
}

/** Button that shows another view, such as the saved messages, in place of the conversation. */
function ChatViewPill({ view, icon, label, isActive, badge = 0, onOpen }: ChatViewPillProps) {
  return (
    <button
      type="button"
      className={`${styles.pill} ${badge ? styles.unread : ''}`}
      data-view={view}
      title={label}
      aria-current={isActive ? 'page' : undefined}
      onClick={onOpen}
    >
      <Icon icon={icon} size={16} />
      <span className={styles.label}>{label}</span>
      {badge > 0 && <span className={styles.badge}>{badge}</span>}
    </button>
  );
}

interface ChatViewPillsProps {
  /**
   * When false, the threads button is missing altogether, even if unreadThreadCount is above 0.
   */
  showThreads: boolean;
  unreadThreadCount: number;
  unreadMentionCount: number;
  unreadConversationCount: number;
  /**
   * Compared with the view strings of the array below, such as 'mentions' or 'drafts'. With null
   * or an unknown value, no button is marked as the current page.
   */
  openView: string | null;
  isOnlyUnread: boolean;
  openThreads: () => void;
  openMentions: () => void;
  openSaved: () => void;
  openUnreads: () => void;
  openDrafts: () => void;
  toggleOnlyUnread: () => void;
}

/**
 * Buttons under the search box. One limits the list to unread chats, the others open views such as the saved messages.
 */
export function ChatViewPills(props: ChatViewPillsProps) {
  // The array order is the order on screen. The labels here are still translation keys and are
  // translated when the buttons are drawn, so the label has to come after the spread of the entry,
  // or the raw key would win.
  const pills = [
    ...(props.showThreads
      ? [
          {
            view: 'threads',
            icon: MessagesSquare,
            label: 'chat_threads',
            badge: props.unreadThreadCount,
            onOpen: props.openThreads,
          },
        ]
      : []),
    {
      view: 'mentions',
      icon: AtSign,
      label: 'chat_mentions',
      badge: props.unreadMentionCount,
      onOpen: props.openMentions,
    },
    { view: 'saved', icon: Bookmark, label: 'chat_saved', onOpen: props.openSaved },
    {
      view: 'unreads',
      icon: Inbox,
      label: 'chat_unreads',
      badge: props.unreadConversationCount,
      onOpen: props.openUnreads,
    },
    { view: 'drafts', icon: FilePenLine, label: 'chat_drafts', onOpen: props.openDrafts },
  ];
  return (
    <nav className={styles.pills} aria-label={translator.__('chat_views_label')}>
      {pills.map((pill) => (
        <ChatViewPill
          {...pill}
          key={pill.view}
          label={translator.__(pill.label)}
          isActive={props.openView === pill.view}
        />
      ))}
      <button
        type="button"
        className={`${styles.pill} ${styles.filter}`}
        title={translator.__('view_unread_chats_only')}
        aria-pressed={props.isOnlyUnread}
        onClick={props.toggleOnlyUnread}
      >
        <Icon icon={ListFilter} size={16} />
        <span className={styles.label}>{translator.__('chat_unread_filter')}</span>
      </button>
    </nav>
  );
}
