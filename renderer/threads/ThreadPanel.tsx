import { type KeyboardEvent, type ReactNode, useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { selectCurrentUserId } from '../auth/authSelectors';
import { focusComposer } from '../composer/focus/focusComposer';
import { placeCaretAtEnd } from '../composer/input/caret';
import { threadUploadKey } from '../composer/send/sendPlace';
import { selectChatMediaProgress } from '../composer/uploads/chatMediaUploadSlice';
import { FileDropZone } from '../conversation/panel/FileDropZone';
import { ComposerNotice } from '../conversation/panel/strips/ComposerNotice';
import { Announcer } from '../foundation/controls/Announcer';
import { useReturnFocus } from '../foundation/controls/useReturnFocus';
import { awaitView, lastTextField } from '../foundation/inputGuard/intendedTextField';
import type { AppDispatch, RootState } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import type { Chat } from '../server/chatAdapters/records';
import { closeThreadPanel } from './openThreadPanel';
import { ThreadComposer } from './ThreadComposer';
import { ThreadHead } from './ThreadHead';
import { ThreadMessages, type ThreadMessagesProps } from './ThreadMessages';
import styles from './ThreadPanel.module.css';
import { threadComposerNotice } from './threadComposerNotice';
import { replyDraftKey, selectCanReply, selectReplyBox } from './threadsSelectors';
import { findThreadMessage, type ThreadPanel as Panel, threadsActions } from './threadsSlice';
import { useReplyFiles } from './useReplyFiles';
import { useThreadAnnouncer } from './useThreadAnnouncer';
import { useThreadScroll } from './useThreadScroll';

const HIGHLIGHT_MS = 5000;

/**
 * Scrolls to the message at which the thread was opened, for example from a link or a mention, and highlights it for
 * `HIGHLIGHT_MS`.
 */
function useHighlight(panel: Panel, box: React.RefObject<HTMLElement | null>): void {
  const dispatch = useDispatch<AppDispatch>();
  const { status, highlightServerId } = panel;
  // An old reply may not be loaded yet. When it has been loaded, `isThere` becomes true, and the thread scrolls to it.
  const isThere = highlightServerId !== null && findThreadMessage(panel, highlightServerId) !== undefined;
  useEffect(() => {
    if (status !== 'ready' || !isThere) return;
    box.current?.querySelector(`[data-server-id="${highlightServerId}"]`)?.scrollIntoView({ block: 'center' });
    const timer = setTimeout(() => dispatch(threadsActions.highlightCleared()), HIGHLIGHT_MS);
    return () => clearTimeout(timer);
  }, [dispatch, status, highlightServerId, isThere, box]);
}

function ReplyDropZone({ panel, canReply, children }: { panel: Panel; canReply: boolean; children: ReactNode }) {
  const draftKey = replyDraftKey(panel);
  const { limits, filesAllowed, addMultimediaMsg } = useReplyFiles(draftKey, panel.chatId);
  const { files } = useSelector((state: RootState) => selectReplyBox(state, draftKey));
  const isUploading = useSelector(
    (state: RootState) => selectChatMediaProgress(state, threadUploadKey(draftKey)).isUploading,
  );
  return (
    <FileDropZone
      {...limits}
      canPost={canReply}
      isUploading={isUploading}
      allowFileUploads={filesAllowed}
      multimediaMessageBody={files}
      addMultimediaMsg={addMultimediaMsg}
    >
      {children}
    </FileDropZone>
  );
}

/**
 * The `opening` of the thread that disappeared while the user was writing in the chat, usually because a view such as
 * "Mentions" covered both. When the view closes, the thread must not take the focus from the chat.
 */
let coveredOpening = '';

export function ThreadPanel({ panel, onRequestDelete }: ThreadMessagesProps) {
  const dispatch = useDispatch<AppDispatch>();
  const userId = useSelector(selectCurrentUserId);
  const chat: Partial<Chat> = useSelector((state: RootState) => state.chats.byId.get(panel.chatId)) ?? {};
  const canReply = useSelector((state: RootState) => selectCanReply(state, panel.chatId));
  const notice = threadComposerNotice(chat, canReply);
  const isReady = panel.status === 'ready';
  const hasBox = panel.root !== null && !notice && canReply;

  const element = useRef<HTMLElement>(null);
  const body = useRef<HTMLDivElement>(null);
  const release = useCallback(() => void dispatch(threadsActions.olderReleased()), [dispatch]);
  const { rootServerId } = panel;
  const removeNewLine = useCallback(
    () => void dispatch(threadsActions.newLineRemoved(rootServerId)),
    [dispatch, rootServerId],
  );
  const followScroll = useThreadScroll(body, isReady, panel.replies, release, removeNewLine);
  const announcement = useThreadAnnouncer(isReady, panel.replies, userId);
  useHighlight(panel, body);
  useReturnFocus(focusComposer);
  // Each time the user opens a thread, `openings` grows. It stays the same when a covered thread reappears.
  const opening = `${rootServerId} ${panel.openings}`;
  useLayoutEffect(
    () => () => {
      coveredOpening = lastTextField()?.id === 'threadReplyDiv' ? '' : opening;
    },
    [opening],
  );
  // Focuses the reply box when the thread opens, or the panel if there is no box yet. Otherwise, keys that the user
  // types could press the button that has opened the thread.
  // biome-ignore lint/correctness/useExhaustiveDependencies: opening the open thread again also focuses its reply box
  useEffect(() => {
    if (isReady && opening === coveredOpening) return;
    const box = element.current?.querySelector<HTMLElement>('[role="textbox"]');
    if (!box) element.current?.focus({ preventScroll: true });
    else if (box !== document.activeElement) placeCaretAtEnd(box);
  }, [panel.openings]);
  // Until the thread has loaded or the user clicks, letters are ignored. Otherwise, they could be meant for the thread or
  // for the chat, and the user couldn't type anything until the next click.
  const isLoading = panel.status === 'loading' && panel.root === null;
  useEffect(() => {
    if (!isLoading) return;
    let end = () => {};
    void awaitView(new Promise<void>((resolve) => (end = resolve)));
    return () => end();
  }, [isLoading]);
  // When the reply box disappears while the user is typing, the panel gets the focus, which would otherwise be lost.
  useEffect(() => {
    if (!hasBox && document.activeElement === document.body) element.current?.focus({ preventScroll: true });
  }, [hasBox]);

  const closeByKey = (event: KeyboardEvent<HTMLElement>) => {
    const isInside = event.currentTarget.contains(event.target as Node);
    if (event.key !== 'Escape' || !isInside || event.defaultPrevented) return;
    event.preventDefault();
    dispatch(closeThreadPanel());
  };
  return (
    <section
      ref={element}
      className={`thread-panel ${styles.panel}`}
      aria-label={translator.__('chat_thread')}
      tabIndex={-1}
      data-composer="threadReplyDiv"
      data-testid="thread-panel"
      onKeyDown={closeByKey}
    >
      <Announcer {...announcement} testId="thread-live-announcer" />
      <ThreadHead panel={panel} channelName={chat.name ?? ''} />
      <ReplyDropZone panel={panel} canReply={hasBox}>
        <div ref={body} className={styles.body} onScroll={followScroll}>
          <ThreadMessages panel={panel} onRequestDelete={onRequestDelete} />
        </div>
        {panel.root && notice && <ComposerNotice kind={notice.kind} message={notice.message} />}
        {hasBox && <ThreadComposer panel={panel} />}
      </ReplyDropZone>
    </section>
  );
}
