/*
 * Renders the contents of a thread from one `ThreadPanel` object: the AI summary if there is one,
 * the first message, the reply count, the control for older replies, a loading or failure
 * placeholder, and the replies. No state is kept here. Loading and retrying are dispatched as
 * thunks, which change the store. Deletion is handed to `onRequestDelete`, which receives the
 * message from its row.
 */
import { Button } from '@mantine/core';
import { Fragment } from 'react';
import { useDispatch } from 'react-redux';
import { replyCountLabel } from '../chats/wording/threadLabels';
import { openAddress } from '../conversation/links/useOpenUrl';
import { NewMessagesLine } from '../conversation/list/NewMessagesLine';
import { ListPlaceholder } from '../foundation/controls/ListPlaceholder';
import { useRovingRows } from '../foundation/controls/useRovingRows';
import type { AppDispatch } from '../foundation/store/store';
import { fillTemplate } from '../foundation/text/fillTemplate';
import { translator } from '../foundation/text/translator';
import type { Message } from '../server/chatAdapters/records';
import { loadOlderRepliesAsync, loadThreadPanel } from './loadThreadPanel';
import { ThreadAiSummary } from './ThreadAiSummary';
import { ThreadMessageRow } from './ThreadMessageRow';
import styles from './ThreadPanel.module.css';
import { olderRepliesCounts } from './threadsSelectors';
import type { ThreadPanel } from './threadsSlice';

/**
 * The button is disabled while older replies load. `loadOlderRepliesAsync` also returns early when
 * `loadingOlder` is set, so a second click can't start a parallel request.
 */
function OlderReplies({ panel }: { panel: ThreadPanel }) {
  const dispatch = useDispatch<AppDispatch>();
  const counts = olderRepliesCounts(panel);
  if (!counts) return null;
  return (
    <p className={styles.older} data-testid="thread-older">
      {fillTemplate('chat_showing_latest_replies', counts)}
      <Button
        size="compact-sm"
        variant="subtle"
        disabled={panel.loadingOlder}
        data-testid="thread-load-older"
        onClick={() => dispatch(loadOlderRepliesAsync())}
      >
        {translator.__('chat_load_older_replies')}
      </Button>
    </p>
  );
}

export interface ThreadMessagesProps {
  panel: ThreadPanel;
  onRequestDelete: (message: Message) => void;
}

/** Shown instead of the replies while they are loading, or when loading them has failed. */
function Face({ status, error, root, replyCount }: ThreadPanel) {
  const dispatch = useDispatch<AppDispatch>();
  if (status === 'ready') return null;
  // With the first message known and a count of 0, there are no replies to wait for, so nothing is
  // shown. With 3 replies, or before the first message is known, the placeholder appears.
  if (status === 'loading') return root && replyCount === 0 ? null : <ListPlaceholder state="loading" />;
  // `error` can be null: `loadThreadPanel` passes null when the response has no usable first
  // message.
  const text = error ?? translator.__('chat_thread_load_failed');
  return <ListPlaceholder state="failed" text={text} onRetry={() => dispatch(loadThreadPanel())} />;
}

/** The first message of the thread, and its replies. */
export function ThreadMessages({ panel, onRequestDelete }: ThreadMessagesProps) {
  const dispatch = useDispatch<AppDispatch>();
  const { root, replies, replyCount, summary, highlightServerId, newLineServerId, chatId, roomId } = panel;
  // Same order as on the screen, so that moving between rows by key matches what the user sees.
  const messages = root ? [root, ...replies] : replies;
  const { tabIndexFor, listProps } = useRovingRows({
    keys: messages.map(({ id }) => id),
    onReachTop: () => panel.hasMore && dispatch(loadOlderRepliesAsync()),
  });
  const row = { chatId, roomId, onRequestDelete };
  // Without the null check, a message that has no server ID yet would count as highlighted
  // whenever `highlightServerId` is null too.
  const isHighlighted = (serverId: number | null) => serverId !== null && serverId === highlightServerId;
  // A reply's key prefers `clientUuid`, so its row survives a change of `id` as long as the UUID
  // stays the same.
  return (
    <div {...listProps}>
      {summary && <ThreadAiSummary summary={summary} onOpenLink={(address) => dispatch(openAddress(address))} />}
      {root && (
        <ThreadMessageRow
          {...row}
          isRoot
          message={root}
          isHighlighted={isHighlighted(root.serverId)}
          tabIndex={tabIndexFor(root.id)}
        />
      )}
      {root && (
        <div className={styles.divider} data-testid="thread-reply-count">
          <span>{replyCountLabel(replyCount)}</span>
        </div>
      )}
      <OlderReplies panel={panel} />
      <Face {...panel} />
      {replies.map((reply) => (
        <Fragment key={reply.clientUuid ?? reply.id}>
          {newLineServerId !== null && reply.serverId === newLineServerId && (
            <NewMessagesLine testId="thread-new-line" />
          )}
          <ThreadMessageRow
            {...row}
            message={reply}
            isHighlighted={isHighlighted(reply.serverId)}
            tabIndex={tabIndexFor(reply.id)}
          />
        </Fragment>
      ))}
    </div>
  );
}
