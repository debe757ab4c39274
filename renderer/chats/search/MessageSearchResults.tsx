/*
 * Draws the message results of a chat search as one section: a heading, a list of clickable rows
 * and, if there is more to see, a "Show more" button. It keeps no state of its own. The parent
 * passes the rows and a status, and clicks go back to it through callbacks. The status decides
 * between an error line, the list and nothing at all. Each row shows the main hit, followed by
 * shorter lines for other hits of the same thread or conversation.
 */
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { phraseSeparator } from '../../foundation/text/phrases';
import { translator } from '../../foundation/text/translator';
import { ChatPicture } from '../views/shared/ChatPicture';
import { ErrorLine } from '../views/shared/ErrorLine';
import { SearchSectionLabel, SearchShowMoreButton } from './SearchSectionLabel';
import styles from './searchResults.module.css';

/**
 * The part that a row shares with the further hits listed inside it.
 */
interface MatchingLine {
  key: string;
  senderName: string;
  /**
   * Plain and highlighted text take turns, starting with plain text. For example, ['the ', 'tent',
   * ' is up'] shows "tent" in bold. A text that begins with a match therefore needs a first
   * segment without characters.
   */
  snippetSegments: readonly string[];
}

/** A message, thread or conversation that a search has found. */
export interface MessageSearchRow extends MatchingLine {
  /** The chat whose photo the row shows. When null, the row shows `avatar`. */
  chatId: string | null;
  /**
   * Used only when `chatId` is null.
   */
  avatar: {
    name: string;
    photo?: string | null;
    iconProps?: { class?: string; background?: string; color?: string };
    hasDefaultImage?: boolean;
  };
  relativeDate: string;
  roomName: string;
  conversationLabel: string | null;
  notJoined: boolean;
  /** Other matching messages of the same thread or conversation. */
  matchingLines: readonly MatchingLine[];
  roomId: number;
  messageId: number;
  /**
   * Null when the message is not opened in a thread. The search panel moves the focus after a
   * click only for rows without a thread.
   */
  threadRootId: number | null;
}

const PICTURE = 36;

interface MessageSearchResultsProps {
  rows: readonly MessageSearchRow[];
  status: 'idle' | 'loading' | 'done' | 'error';
  /**
   * True if loaded hits are still hidden or if the server has further pages.
   */
  hasMore: boolean;
  loadingMore: boolean;
  onShowMore: () => void;
  onRowClick: (row: MessageSearchRow, isByMouse: boolean) => void;
  onRetry?: () => void;
}

/**
 * Puts the segments at odd places in bold, so the order and number of segments must be kept as
 * they come.
 */
function Snippet({ segments }: { segments: readonly string[] }) {
  // biome-ignore lint/suspicious/noArrayIndexKey: the segments of a text have no other key
  return segments.map((text, place) => (place % 2 === 1 ? <b key={place}>{text}</b> : text));
}

/**
 * Shows a further hit within a row. If the sender's name is empty, both the name and the separator
 * after it are left out.
 */
function Line({ senderName, snippetSegments }: MatchingLine) {
  const sender = senderName && fillTemplate('search_hit_matching_sender', { name: senderName });
  return (
    <span className={styles.snippet} dir="auto">
      {sender && <b>{sender}</b>}
      {sender && phraseSeparator(sender)}
      <Snippet segments={snippetSegments} />
    </span>
  );
}

/**
 * The whole row is one button. The `detail` of a click event counts mouse clicks and is 0 when the
 * button is pressed with the keyboard, so `detail > 0` tells the parent which of the two happened.
 */
function Row({ row, onClick }: { row: MessageSearchRow; onClick: (isByMouse: boolean) => void }) {
  const { chatId, avatar, senderName, relativeDate, roomName, conversationLabel, notJoined } = row;
  // Until the author's name is loaded, the row shows the name of the room as its title.
  const title = senderName || roomName;
  // Avoids showing the room name twice when it already serves as the title.
  const place = title === roomName ? '' : roomName;
  return (
    <li>
      <button type="button" className={styles.row} data-search-row="" onClick={({ detail }) => onClick(detail > 0)}>
        {chatId ? (
          <ChatPicture chatId={chatId} name={roomName} size={PICTURE} />
        ) : (
          <ProfileImageContainer {...avatar} defaultImage={avatar.hasDefaultImage} svgSize={PICTURE} />
        )}
        <span className={styles.texts}>
          <span className={styles.first}>
            <b dir="auto" title={title}>
              {title}
            </b>
            <time>{relativeDate}</time>
          </span>
          {(place || conversationLabel || notJoined) && (
            <span className={styles.place}>
              {place && (
                <span dir="auto" title={place}>
                  {place}
                </span>
              )}
              {conversationLabel && <span>{conversationLabel}</span>}
              {notJoined && <span className={styles.pill}>{translator.__('search_hit_not_joined')}</span>}
            </span>
          )}
          <span className={styles.snippet} dir="auto">
            <Snippet segments={row.snippetSegments} />
          </span>
          {row.matchingLines.map((line) => (
            <Line {...line} key={line.key} />
          ))}
        </span>
      </button>
    </li>
  );
}

export function MessageSearchResults(props: MessageSearchResultsProps) {
  const { rows, status, hasMore, loadingMore, onShowMore, onRowClick, onRetry } = props;
  const hasFailed = status === 'error';
  // A failure is shown even if there are no rows. While the search is idle or loading, or when it
  // has found nothing, the whole section is absent, including its heading.
  if (!hasFailed && (status !== 'done' || rows.length === 0)) return null;
  return (
    <section>
      <SearchSectionLabel label="search_section_messages" />
      {hasFailed ? (
        <div className={styles.failed}>
          <ErrorLine text={translator.__('search_messages_error')} onRetry={onRetry} />
        </div>
      ) : (
        <ul className={styles.list}>
          {rows.map((row) => (
            <Row key={row.key} row={row} onClick={(isByMouse) => onRowClick(row, isByMouse)} />
          ))}
        </ul>
      )}
      {!hasFailed && hasMore && <SearchShowMoreButton disabled={loadingMore} onClick={onShowMore} />}
    </section>
  );
}
