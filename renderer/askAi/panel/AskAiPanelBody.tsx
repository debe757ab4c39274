/*
 * Connects the views other than the conversation to the store. Each body selects the state that
 * its view needs and turns the view's callbacks into dispatched thunks or calls on `opening`. The
 * panel passes a `kind`, which picks the body from a table, and the props are the same for all
 * bodies, even those that use none. History and saved answers open threads through the same
 * function as the rail, but can add a match that tells which answer to look for.
 */
import { useDispatch, useSelector } from 'react-redux';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { AskAiHistory } from '../history/AskAiHistory';
import { AskAiMemoryView } from '../library/AskAiMemoryView';
import { PromptLibraryView } from '../library/PromptLibraryView';
import { loadAskAiMemoryAsync } from '../loaders/loadAskAiMemoryAsync';
import { openAskAiWebPage } from '../loaders/openAskAiWebPage';
import { loadAskAiThreadsAsync, searchAskAiThreadsAsync } from '../loaders/threadLoaders';
import type { AskAiThread } from '../records/askAiRecords';
import { SavedAnswersView } from '../saved/SavedAnswersView';
import { changeSavedAnswerAsync, loadSavedAnswersAsync } from '../saved/savedAnswerThunks';
import { askAiActions } from '../state/askAiSlice';
import { applyAskAiPromptAsync } from './actions/applyAskAiPromptAsync';
import { forgetAllAskAiMemoryAsync, forgetAskAiMemoryFactAsync } from './actions/memoryActions';
import { startNewAskAiChatAsync } from './conversationThunks';
import { loadAskAiPromptsAsync } from './panelLoaders';
import type { ThreadOpening } from './useThreadOpening';

/**
 * Used by the rail as well as by the history.
 */
export interface ThreadActions {
  /**
   * True while a change to one of the threads is being saved.
   */
  busy: boolean;
  /** Undefined when the user is not allowed to rename or pin conversations. */
  onRename?: (thread: AskAiThread) => void;
  onPin?: (thread: AskAiThread) => void;
}

interface BodyProps {
  docked: boolean;
  opening: ThreadOpening;
  actions: ThreadActions;
}

function HistoryBody({ docked, opening, actions }: BodyProps) {
  const dispatch = useDispatch<AppDispatch>();
  const { threads, threadsStatus, threadSearch, conversationId, unreadConversationIds, status } = useSelector(
    ({ askAi }: RootState) => askAi,
  );
  // Trimmed for the two uses below, while the view gets the search as it is in the store. Example:
  // for a query of two spaces this is empty, so a retry loads the thread list instead of
  // searching. When a result is opened, the query goes along so that it can be marked in the
  // located answer.
  const query = threadSearch.query.trim();
  // `onNewChat` is passed only when docked, because the rail that otherwise offers a new chat is
  // not shown there.
  return (
    <AskAiHistory
      {...actions}
      threads={threads}
      threadsStatus={threadsStatus}
      search={threadSearch}
      activeThreadId={conversationId}
      unreadIds={unreadConversationIds}
      streaming={status === 'streaming'}
      openingThreadId={opening.openingThreadId}
      onQueryChange={(text) => dispatch(askAiActions.askAiThreadSearchChanged(text))}
      onOpen={(id, match) => void opening.openAskAiThread(id, match, query)}
      onRetry={() => void dispatch(query ? searchAskAiThreadsAsync() : loadAskAiThreadsAsync())}
      onNewChat={docked ? () => void dispatch(startNewAskAiChatAsync()) : undefined}
    />
  );
}

function SavedBody({ opening }: BodyProps) {
  const dispatch = useDispatch<AppDispatch>();
  const saved = useSelector(({ askAi }: RootState) => askAi.savedAnswers);
  // Combined with a thread that is already being opened, so `opening` is also true while an answer
  // is being written.
  const isStreaming = useSelector(({ askAi }: RootState) => askAi.status === 'streaming');
  return (
    <SavedAnswersView
      saved={saved}
      opening={isStreaming || opening.openingThreadId !== null}
      onOpen={({ available, conversation_id: conversationId, turn_id: turnId, excerpt }) => {
        // A row is opened only if it is available and has both IDs. A click on another row does
        // nothing.
        if (!available || !conversationId || !turnId) return;
        // Has the form of a search match, so that a saved answer can be opened like a search
        // result. No search led here, so the turn ID and the excerpt are what describes the
        // answer.
        const message = { role: 'assistant' as const, content: '', turnId };
        void opening.openAskAiThread(conversationId, { message, snippet: excerpt ?? '', query: '' });
      }}
      onRemove={(row) => {
        void dispatch(changeSavedAnswerAsync(row.conversation_id ?? '', row.turn_id ?? '', row));
      }}
      onLoad={(more) => void dispatch(loadSavedAnswersAsync(more))}
    />
  );
}

function PromptsBody() {
  const dispatch = useDispatch<AppDispatch>();
  const { prompts, promptsStatus, promptsTruncated, links } = useSelector(({ askAi }: RootState) => askAi);
  // `onOpenInBrowser` is undefined if the store has no link for this page. The memory view follows
  // the same rule.
  return (
    <PromptLibraryView
      prompts={prompts}
      status={promptsStatus}
      truncated={promptsTruncated}
      onUse={(id) => void dispatch(applyAskAiPromptAsync(id))}
      onRetry={() => void dispatch(loadAskAiPromptsAsync())}
      onOpenInBrowser={links.promptLibrary ? () => void dispatch(openAskAiWebPage('promptLibrary')) : undefined}
    />
  );
}

function MemoryBody() {
  const dispatch = useDispatch<AppDispatch>();
  const { memory, links } = useSelector(({ askAi }: RootState) => askAi);
  // An empty search text becomes undefined, so memory is then loaded without a search. `onForget`
  // returns the result of its dispatch, unlike the other callbacks, which discard it.
  return (
    <AskAiMemoryView
      {...memory}
      onSearch={(text) => void dispatch(loadAskAiMemoryAsync(text || undefined))}
      onForget={(id) => dispatch(forgetAskAiMemoryFactAsync(id))}
      onForgetAll={() => void dispatch(forgetAllAskAiMemoryAsync())}
      onOpenInBrowser={links.memory ? () => void dispatch(openAskAiWebPage('memory')) : undefined}
    />
  );
}

/**
 * The keys also define which values `kind` can have. A new kind of view needs an entry here and
 * one in `titles` of the header.
 */
const bodies = { history: HistoryBody, saved: SavedBody, prompts: PromptsBody, memory: MemoryBody };

/** The views that replace the conversation, such as the history. If one crashes, the user can still open another. */
export const AskAiPanelBody = withErrorHandler(({ kind, ...props }: BodyProps & { kind: keyof typeof bodies }) => {
  // Rendered as a component and not called as a function, because each body uses different hooks
  // and needs its own state. JSX needs the capitalised name for that.
  const Body = bodies[kind];
  return <Body {...props} />;
});
