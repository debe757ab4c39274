import { Button } from '@mantine/core';
import { History, MessageSquare, Pin, Plus, SearchX } from 'lucide-react';
import { useEffect, useRef } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { SearchField } from '../../foundation/controls/SearchField';
import { isTextField } from '../../foundation/inputGuard/writing';
import { useRetryAfterOutage } from '../../foundation/session/useRetryAfterOutage';
import { translator } from '../../foundation/text/translator';
import styles from '../library/askAiLists.module.css';
import { LoadingMessage } from '../library/LoadingMessage';
import { AskAiThreadMenu } from '../rail/AskAiThreadMenu';
import type { AskAiThread, AskAiThreadMatch } from '../records/askAiRecords';
import type { AskAiLoadStatus, AskAiState } from '../state/askAiState';
import history from './AskAiHistory.module.css';
import { groupThreadsByDay } from './groupThreadsByDay';
import { MatchedPassage } from './MatchedPassage';

interface AskAiHistoryProps {
  threads: readonly AskAiThread[];
  threadsStatus: AskAiLoadStatus;
  search: AskAiState['threadSearch'];
  activeThreadId: string | null;
  /** IDs of conversations with an answer that the user hasn't seen. */
  unreadIds: readonly string[];
  streaming: boolean;
  openingThreadId: string | null;
  /** True while a conversation is being renamed or pinned. */
  busy: boolean;
  onQueryChange: (query: string) => void;
  onOpen: (threadId: string, match?: AskAiThreadMatch) => void;
  onRetry: () => void;
  onNewChat?: () => void;
  /** Undefined when the user is not allowed to rename or pin conversations. */
  onRename?: (thread: AskAiThread) => void;
  onPin?: (thread: AskAiThread) => void;
}

/** The server returns at most this many conversations. */
const MOST_THREADS = 25;

/**
 * Returns the conversations to list. Until the server has responded to a search, these are the loaded conversations
 * whose title contains the search text.
 */
function shownThreads({ threads, search }: AskAiHistoryProps, query: string): readonly AskAiThread[] {
  if (!query) return threads;
  if (search.status === 'loaded' || search.results.length > 0) return search.results;
  const words = query.toLocaleLowerCase();
  return threads.filter(({ title }) => title?.toLocaleLowerCase().includes(words));
}

function ThreadRow({ thread, query, ...props }: AskAiHistoryProps & { thread: AskAiThread; query: string }) {
  const { activeThreadId, unreadIds, streaming, openingThreadId, busy, onOpen, onRename, onPin } = props;
  const isActive = thread.id === activeThreadId;
  const isLocked = openingThreadId !== null || (streaming && !isActive);
  return (
    <li className={styles.row}>
      <button
        type="button"
        className={styles.text}
        aria-current={isActive || undefined}
        disabled={isLocked}
        onClick={() => onOpen(thread.id, query ? thread.match : undefined)}
      >
        <span className={styles.title}>
          <Icon icon={thread.pinned ? Pin : MessageSquare} size={14} />
          <span dir="auto">{thread.title}</span>
        </span>
        {query && <MatchedPassage thread={thread} query={query} />}
        {isActive && <span className={history.state}>{translator.__('ask_ai_history_current')} </span>}
        {unreadIds.includes(thread.id) && <span className={history.state}>{translator.__('ask_ai_answer_ready')}</span>}
      </button>
      {onRename && onPin && <AskAiThreadMenu thread={thread} busy={busy} onRename={onRename} onPin={onPin} />}
    </li>
  );
}

function Notices({ query, isEmpty, ...props }: AskAiHistoryProps & { query: string; isEmpty: boolean }) {
  const { search, threadsStatus, openingThreadId, streaming, onRetry } = props;
  const status = query ? search.status : threadsStatus;
  useRetryAfterOutage(status === 'error' ? onRetry : undefined);
  return (
    <>
      {status === 'error' && (
        <p role="alert" className={`${styles.note} ${styles.failed}`}>
          {translator.__('ask_ai_history_failed')}
          <button type="button" className={controls.link} onClick={onRetry}>
            {translator.__('ask_ai_retry')}
          </button>
        </p>
      )}
      {openingThreadId !== null && <LoadingMessage text="ask_ai_history_opening" />}
      {streaming && (
        <p role="status" className={styles.note}>
          {translator.__('ask_ai_resume_wait')}
        </p>
      )}
      {isEmpty && status === 'loaded' && (
        <ListPlaceholder
          state="empty"
          icon={query ? SearchX : History}
          text={translator.__(query ? 'ask_ai_history_no_results' : 'ask_ai_history_empty')}
        />
      )}
    </>
  );
}

/** The list of earlier conversations. The search includes titles, questions and answers. */
export function AskAiHistory(props: AskAiHistoryProps) {
  const { search, streaming, openingThreadId, onQueryChange, onNewChat } = props;
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    // When the user returns from another app, the message that they were writing next to this panel keeps the focus.
    if (isTextField(document.activeElement)) return;
    field.current?.focus();
    // The field still contains the last search, which the next one replaces.
    field.current?.select();
  }, []);
  const query = search.query.trim();
  const days = groupThreadsByDay(shownThreads(props, query));
  const count = [...days.values()].flat().length;
  const isLoading = ['idle', 'loading'].includes(query ? search.status : props.threadsStatus);
  return (
    <div className={styles.view}>
      <div className={styles.bar}>
        <SearchField
          inputRef={field}
          value={search.query}
          placeholder={translator.__('ask_ai_history_search')}
          onChange={onQueryChange}
          onClear={() => {
            onQueryChange('');
            field.current?.focus();
          }}
        />
        {onNewChat && (
          <Button
            size="xs"
            leftSection={<Icon icon={Plus} size={14} />}
            disabled={streaming || openingThreadId !== null}
            onClick={onNewChat}
          >
            {translator.__('ask_ai_new_chat')}
          </Button>
        )}
      </div>
      {/* The key makes the results of each search begin at the top. */}
      <div key={query} className={styles.body}>
        <Notices {...props} query={query} isEmpty={count === 0} />
        {Array.from(days, ([day, threads]) => (
          <section key={day} className={history.group} aria-label={day || undefined}>
            {day && <h3 className={history.day}>{day}</h3>}
            <ul className={styles.rows}>
              {threads.map((thread) => (
                <ThreadRow key={thread.id} {...props} thread={thread} query={query} />
              ))}
            </ul>
          </section>
        ))}
        {/* Below the list, so that the rows don't move when the search ends. A click could open another conversation. */}
        {isLoading && <LoadingMessage text={query ? 'ask_ai_history_searching' : 'ask_ai_loading'} />}
        {count >= MOST_THREADS && <p className={styles.note}>{translator.__('ask_ai_history_limit')}</p>}
      </div>
    </div>
  );
}
