import { Button } from '@mantine/core';
import { Check, X } from 'lucide-react';
import { Fragment, type KeyboardEvent, type ReactNode, useEffect, useRef } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { selectCurrentUserId } from '../auth/authSelectors';
import { ComposerNotice } from '../conversation/banners/ComposerNotice';
import { NewMessagesLine } from '../conversation/list/NewMessagesLine';
import { FileDropZone } from '../conversation/panel/FileDropZone';
import { openAddress } from '../conversation/row/useOpenUrl';
import controls from '../foundation/controls/controls.module.css';
import { Icon } from '../foundation/controls/Icon';
import { ListFace } from '../foundation/controls/ListFace';
import { useReturnFocus } from '../foundation/controls/useReturnFocus';
import { useRovingRows } from '../foundation/controls/useRovingRows';
import { channelLabel, replyCountLabel } from '../foundation/labels/threadLabels';
import type { AppDispatch, RootState } from '../foundation/store/store';
import { fillTemplate } from '../foundation/text/fillTemplate';
import { translator } from '../foundation/text/translator';
import type { Chat, Message } from '../server/chatAdapters/records';
import { loadOlderRepliesAsync, loadThreadPanel } from './loadThreadPanel';
import { closeThreadPanel } from './openThreadPanel';
import { ThreadAiSummary } from './ThreadAiSummary';
import { ThreadComposer } from './ThreadComposer';
import { ThreadMessageRow } from './ThreadMessageRow';
import styles from './ThreadPanel.module.css';
import { threadComposerNotice } from './threadComposerNotice';
import { olderRepliesCounts, replyDraftKey, selectReplyBox } from './threadsSelectors';
import { type ThreadPanel as Panel, threadsActions } from './threadsSlice';
import { toggleThreadFollowAsync } from './toggleThreadFollowAsync';
import { useReplyFiles } from './useReplyFiles';
import { useThreadAnnouncer } from './useThreadAnnouncer';
import { useThreadScroll } from './useThreadScroll';

const HIGHLIGHT_MS = 5000;

function Head({ panel, channelName }: { panel: Panel; channelName: string }) {
  const dispatch = useDispatch<AppDispatch>();
  const channel = channelLabel(channelName);
  const close = translator.__('close_word');
  return (
    <header className={styles.head}>
      <h2>
        {translator.__('chat_thread')}
        <small title={channel} dir="auto" data-testid="thread-panel-channel">
          {channel}
        </small>
      </h2>
      {panel.status === 'ready' && (
        <Button
          size="compact-sm"
          variant={panel.following ? 'subtle' : 'default'}
          leftSection={panel.following && <Icon icon={Check} size={14} />}
          disabled={panel.followBusy}
          data-testid="thread-follow"
          onClick={() => dispatch(toggleThreadFollowAsync())}
        >
          {translator.__(panel.following ? 'chat_following' : 'chat_follow')}
        </Button>
      )}
      <button
        type="button"
        className={controls.iconButton}
        title={close}
        data-testid="thread-panel-close"
        onClick={() => dispatch(closeThreadPanel())}
      >
        <Icon icon={X} />
      </button>
    </header>
  );
}

function OlderReplies({ panel }: { panel: Panel }) {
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

interface MessagesProps {
  panel: Panel;
  onRequestDelete: (message: Message) => void;
}

function Messages({ panel, onRequestDelete }: MessagesProps) {
  const dispatch = useDispatch<AppDispatch>();
  const { root, replies, replyCount, summary, highlightServerId, newLineServerId, chatId, roomId } = panel;
  const messages = root ? [root, ...replies] : replies;
  const { tabIndexFor, listProps } = useRovingRows({
    keys: messages.map(({ id }) => id),
    onReachTop: () => panel.hasMore && dispatch(loadOlderRepliesAsync()),
  });
  const row = { chatId, roomId, onRequestDelete };
  const isHighlighted = (serverId: number | null) => serverId !== null && serverId === highlightServerId;
  return (
    <div className={styles.messages} {...listProps}>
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
      <div className={styles.divider} data-testid="thread-reply-count">
        <span>{replyCountLabel(replyCount)}</span>
      </div>
      <OlderReplies panel={panel} />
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

/** Brings a message into view that a link or a search has led to, and marks it for a moment. */
function useHighlight({ status, highlightServerId }: Panel, box: React.RefObject<HTMLElement | null>): void {
  const dispatch = useDispatch<AppDispatch>();
  useEffect(() => {
    if (status !== 'ready' || highlightServerId === null) return;
    box.current?.querySelector(`[data-server-id="${highlightServerId}"]`)?.scrollIntoView({ block: 'center' });
    const timer = setTimeout(() => dispatch(threadsActions.highlightCleared()), HIGHLIGHT_MS);
    return () => clearTimeout(timer);
  }, [dispatch, status, highlightServerId, box]);
}

/** Takes files that are dropped anywhere on the thread. */
function ReplyDropZone({ panel, canReply, children }: { panel: Panel; canReply: boolean; children: ReactNode }) {
  const draftKey = replyDraftKey(panel);
  const { limits, filesAllowed, addMultimediaMsg } = useReplyFiles(draftKey, panel.chatId);
  const { files } = useSelector((state: RootState) => selectReplyBox(state, draftKey));
  return (
    <FileDropZone
      {...limits}
      canPost={canReply}
      isUploading={panel.sending}
      allowFileUploads={filesAllowed}
      multimediaMessageBody={files}
      addMultimediaMsg={addMultimediaMsg}
    >
      {children}
    </FileDropZone>
  );
}

/** A message of a channel with its replies, and the box for the next one. */
export function ThreadPanel({ panel, onRequestDelete }: MessagesProps) {
  const dispatch = useDispatch<AppDispatch>();
  const userId = useSelector(selectCurrentUserId);
  const chat: Partial<Chat> = useSelector((state: RootState) => state.chats.byId.get(panel.chatId)) ?? {};
  const canReply = chat.canReplyInThread === true && !chat.archived;
  const notice = threadComposerNotice(chat, canReply);
  const isReady = panel.status === 'ready' && panel.root !== null;
  const hasBox = isReady && !notice && canReply;

  const element = useRef<HTMLElement>(null);
  const body = useRef<HTMLDivElement>(null);
  const followScroll = useThreadScroll(body, isReady, panel.replies);
  const announcement = useThreadAnnouncer(isReady, panel.replies, userId);
  useHighlight(panel, body);
  useReturnFocus();
  useEffect(() => {
    if (isReady && !hasBox) element.current?.focus({ preventScroll: true });
  }, [isReady, hasBox]);

  const closeByKey = (event: KeyboardEvent<HTMLElement>) => {
    const isInside = event.currentTarget.contains(event.target as Node);
    if (event.key === 'Escape' && isInside && !event.defaultPrevented) dispatch(closeThreadPanel());
  };
  return (
    <section
      ref={element}
      className={`thread-panel ${styles.panel}`}
      aria-label={translator.__('chat_thread')}
      tabIndex={-1}
      data-testid="thread-panel"
      onKeyDown={closeByKey}
    >
      <div className={styles.announcer} role="status" aria-atomic="true" data-testid="thread-live-announcer">
        <span key={announcement.count}>{announcement.text}</span>
      </div>
      <Head panel={panel} channelName={chat.name ?? ''} />
      <ReplyDropZone panel={panel} canReply={hasBox}>
        <div ref={body} className={styles.body} onScroll={followScroll}>
          {isReady && <Messages panel={panel} onRequestDelete={onRequestDelete} />}
          {panel.status === 'loading' && <ListFace state="loading" />}
          {panel.status === 'failed' && (
            <ListFace
              state="failed"
              text={panel.error ?? translator.__('chat_thread_load_failed')}
              onRetry={() => dispatch(loadThreadPanel())}
            />
          )}
        </div>
        {isReady && notice && <ComposerNotice kind={notice.kind} message={notice.message} />}
        {hasBox && <ThreadComposer panel={panel} />}
      </ReplyDropZone>
    </section>
  );
}
