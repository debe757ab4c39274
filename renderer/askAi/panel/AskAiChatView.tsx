/*
 * Draws the open conversation: its turns, the bars and buttons around them, and the composer.
 * Messages and status come from the store. The reading hook holds the refs of the scrolling list,
 * and its result is handed to the hooks for find, selection and located answers, so that they all
 * act on the same list. Turns get their common data in one memoized object and their search
 * separately. Threads are opened and retried through `opening`, while other changes are
 * dispatched. While find is open, the reading hook is told to pause and the floating buttons are
 * hidden.
 */
import { VisuallyHidden } from '@mantine/core';
import { ArrowDown, Quote } from 'lucide-react';
import {
  type ReactNode,
  type Ref,
  useCallback,
  useEffect,
  useImperativeHandle,
  useMemo,
  useRef,
  useState,
} from 'react';
import { useDispatch, useSelector, useStore } from 'react-redux';
import { selectDomain } from '../../auth/authSelectors';
import { Icon } from '../../foundation/controls/Icon';
import { WaitingLine } from '../../foundation/controls/WaitingLine';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { AskAiFind } from '../answer/markdown/AskAiFindContext';
import { AskAiFindBar } from '../find/AskAiFindBar';
import { useAskAboutSelection } from '../find/useAskAboutSelection';
import type { AskAiMessageRecord } from '../records/askAiRecords';
import {
  selectAskAiAgents,
  selectAskAiConversationId,
  selectAskAiConversationView,
  selectAskAiError,
  selectAskAiEscalationEnabled,
  selectAskAiHelpAgents,
  selectAskAiLatestRequestTick,
  selectAskAiMessages,
  selectAskAiQuestionEdit,
  selectAskAiStatus,
  selectAskAiStatusText,
  selectAskAiTranscriptStatus,
  selectAskAiUploading,
} from '../state/askAiSelectors';
import { askAiActions } from '../state/askAiSlice';
import type { AskAiQuote } from '../state/askAiState';
import { AskAiEmptyState } from './AskAiEmptyState';
import styles from './AskAiPanel.module.css';
import { AskAiTurnView, type TurnContext } from './AskAiTurnView';
import { retryAskAiTurnAsync } from './conversationThunks';
import { LocateBar } from './LocateBar';
import { PanelAlert } from './PanelAlert';
import { PanelComposer } from './PanelComposer';
import type { PanelDialog } from './panelDialog';
import { scrollToQuote } from './reading/scrollToQuote';
import { useAskAiFindInConversation } from './reading/useAskAiFindInConversation';
import { useAskAiReadingPosition } from './reading/useAskAiReadingPosition';
import { useLocatedAnswer } from './reading/useLocatedAnswer';
import { useSelectionIn } from './reading/useSelectionIn';
import { useReadMark } from './useReadMark';
import type { ThreadOpening } from './useThreadOpening';

/**
 * One shared array for conversations without stored view state. A new `[]` on each render would
 * change a dependency of `surroundings` and rebuild it every time.
 */
const NOTHING: readonly string[] = [];
/**
 * A constant for the same reason: turns without a search get the same object on each render.
 */
const noSearch: AskAiFind = { query: '', activeId: '' };

/**
 * Lets the panel open the find bar from the header button, which is outside this component.
 */
export interface AskAiChatViewHandle {
  find: () => void;
}

interface AskAiChatViewProps {
  ref: Ref<AskAiChatViewHandle>;
  docked: boolean;
  contextChip?: ReactNode;
  opening: ThreadOpening;
  onDialog: (dialog: PanelDialog) => void;
}

/** Returns for each answer the question that it belongs to, and null for each question. */
function questionsBefore(messages: readonly AskAiMessageRecord[]): (AskAiMessageRecord | null)[] {
  // Example: for user, assistant, assistant, user the result is null, first question, first
  // question, null. An answer that comes before any question also gets null.
  let question: AskAiMessageRecord | null = null;
  return messages.map((message) => {
    const before = question;
    if (message.role === 'user') question = message;
    return message.role === 'user' ? null : before;
  });
}

export function AskAiChatView({ ref, docked, contextChip, opening, onDialog }: AskAiChatViewProps) {
  const dispatch = useDispatch<AppDispatch>();
  // The store itself is needed for the reads inside callbacks, which must see the state at the
  // time of the call and not that of the last render.
  const store = useStore<RootState>();
  const messages = useSelector(selectAskAiMessages);
  const conversationId = useSelector(selectAskAiConversationId);
  const status = useSelector(selectAskAiStatus);
  const statusText = useSelector(selectAskAiStatusText);
  const transcriptStatus = useSelector(selectAskAiTranscriptStatus);
  const error = useSelector(selectAskAiError);
  const latestTick = useSelector(selectAskAiLatestRequestTick);
  const helpAgents = useSelector(selectAskAiHelpAgents);
  const agents = useSelector(selectAskAiAgents);
  const escalationEnabled = useSelector(selectAskAiEscalationEnabled);
  const savedAnswers = useSelector(({ askAi }: RootState) => askAi.savedAnswers);
  const domain = useSelector(selectDomain);
  const isUploading = useSelector(selectAskAiUploading);
  const isEditing = useSelector(selectAskAiQuestionEdit) !== undefined;
  const expandedSources = useSelector(selectAskAiConversationView)?.expandedSources ?? NOTHING;
  const isStreaming = status === 'streaming';
  const [isFinding, setFinding] = useState(false);

  const reading = useAskAiReadingPosition({
    messages,
    conversationId,
    isStreaming,
    isPaused: isFinding,
    // Undefined when no position was stored for this conversation.
    readStored: () => store.getState().askAi.conversationViews[conversationId ?? '']?.position,
    onSave: (position) => {
      // A save can arrive after the user has switched to another conversation. The action does not
      // name a conversation, so a position measured in the old one must not be dispatched any
      // more.
      if (store.getState().askAi.conversationId !== conversationId) return;
      dispatch(askAiActions.askAiReadingPositionSaved(position));
    },
  });
  // Find is offered only when the view is not docked. The docked header has no button for it
  // either.
  const find = useAskAiFindInConversation({
    isOpen: isFinding,
    setOpen: setFinding,
    isOffered: !docked,
    shownCount: useSelector(({ askAi }: RootState) => askAi.shownCount),
    reading,
  });
  // Without a dependency list the handle is renewed after each render, so it refers to the current
  // `find.show`.
  useImperativeHandle(ref, () => ({ find: find.show }));

  const { located, isHighlighted } = opening;
  // The located answer can belong to a thread other than the one on screen. The highlight, the
  // scrolling to the answer and the locate bar all depend on this check.
  const isLocatedHere = located !== null && located.threadId === conversationId;
  useLocatedAnswer(isHighlighted && isLocatedHere && located.status === 'found', reading, opening.endHighlight);

  const selection = useAskAboutSelection(reading.list, !isFinding, conversationId, reading.pauseFollowing);
  useSelectionIn(reading.list, reading.pauseFollowing);
  // True only for a conversation with messages, while no answer is being written, find is closed
  // and no jump to the latest turn is on offer.
  useReadMark(!reading.isJumpOffered && !isFinding && !isStreaming && messages.length > 0);

  // Starts with the current tick, so that mounting the view does not jump and a stored reading
  // position can be kept. Only a tick that changes while the view is mounted causes a jump.
  const lastTick = useRef(latestTick);
  // Runs after each render, so it calls the `jumpToLatest` of that render. Storing the tick
  // afterwards keeps later renders from jumping again for the same request.
  useEffect(() => {
    if (lastTick.current !== latestTick) reading.jumpToLatest();
    lastTick.current = latestTick;
  });
  // Screen readers announce an answer only if it was written while this view was open.
  const hasStreamed = useRef(false);
  // Once true, this stays true until the view is unmounted. The status text below also needs the
  // status `idle`, so an answer that ends in an error is not announced as ready.
  hasStreamed.current ||= isStreaming;

  // Holds the reading object of the latest render. `showQuote` and `onInteract` go through it, so
  // they can stay the same functions between renders and still reach the current list. With
  // `reading` as a dependency they would change whenever that object does.
  const latest = useRef(reading);
  latest.current = reading;
  const showQuote = useCallback((quote: AskAiQuote) => scrollToQuote(quote, latest.current), []);
  const editDisabled = isStreaming || isUploading || isEditing;
  // One object for all turns, rebuilt only when one of the listed inputs changes. A change in
  // `messages` alone leaves it as it is. A value added here must be added to the dependencies too,
  // or the turns would keep the old one.
  const surroundings = useMemo(
    (): TurnContext => ({
      conversationId,
      agents,
      escalationEnabled,
      savedAnswers,
      expandedSources,
      domain,
      editDisabled,
      onInteract: () => latest.current.pauseFollowing(),
      onDialog,
    }),
    [conversationId, agents, escalationEnabled, savedAnswers, expandedSources, domain, editDisabled, onDialog],
  );
  const { query, activeId } = find;
  // Depends on the two values and not on `find`, so the turns get a new search object only when
  // the query or the active match changes.
  const search = useMemo(() => ({ query, activeId }), [query, activeId]);
  const locatedQuery = located?.query ?? '';
  const locatedSearch = useMemo(() => ({ query: locatedQuery, activeId: '' }), [locatedQuery]);
  // An open find bar has priority, and then all turns get the same search. Otherwise only the
  // highlighted turn gets the query with which its thread was opened.
  const searchOf = (isTurnHighlighted: boolean): AskAiFind => {
    if (isFinding) return search;
    return isTurnHighlighted ? locatedSearch : noSearch;
  };

  // Has the same length and order as `messages`, so the index of a turn also finds its question.
  const questions = questionsBefore(messages);

  function drawTurns(): ReactNode {
    // Messages come before the transcript status: turns that are already in the store stay visible
    // during loading and after an error. With an empty list, loading and error are checked before
    // the empty state, which would otherwise look like a new chat.
    if (messages.length > 0) {
      return messages.map((message, index) => {
        const isTurnHighlighted = isHighlighted && isLocatedHere && located.index === index;
        return (
          <AskAiTurnView
            // biome-ignore lint/suspicious/noArrayIndexKey: messages have no ID while they are being written, and never change their order
            key={`${conversationId ?? 'new'}-${index}`}
            message={message}
            index={index}
            question={questions[index] ?? null}
            find={searchOf(isTurnHighlighted)}
            isHighlighted={isTurnHighlighted}
            surroundings={surroundings}
          />
        );
      });
    }
    if (transcriptStatus === 'loading') {
      return <WaitingLine text={translator.__('ask_ai_history_opening')} />;
    }
    if (transcriptStatus === 'error') {
      return (
        <PanelAlert
          text="ask_ai_thread_failed"
          onRetry={() => conversationId && void opening.openAskAiThread(conversationId)}
        />
      );
    }
    return (
      <AskAiEmptyState helpAgents={helpAgents} onPick={(draft) => dispatch(askAiActions.askAiDraftSeeded({ draft }))} />
    );
  }

  // Both floating buttons use the same style, so at most one is shown. An offered selection hides
  // the jump button, and find hides both.
  const isAskOffered = selection.quote !== null && !isFinding;
  return (
    <>
      {savedAnswers.error && <PanelAlert text={savedAnswers.error} />}
      {isLocatedHere && (
        <LocateBar
          located={located}
          onBack={opening.setView}
          onRetry={() => void opening.openAskAiThread(located.threadId, located.match, located.query)}
        />
      )}
      {isFinding && (
        <AskAiFindBar
          query={query}
          count={find.count}
          current={find.current}
          inputRef={find.input}
          onQueryChange={find.changeQuery}
          onMove={find.move}
          onClose={find.close}
        />
      )}
      <div className={styles.conversation}>
        {/* biome-ignore lint/a11y/useSemanticElements: a <section> would also need a label to be a region */}
        <div
          ref={reading.list}
          role="region"
          // biome-ignore lint/a11y/noNoninteractiveTabindex: needed to scroll with the arrow keys
          tabIndex={0}
          aria-label={translator.__('ask_ai_nav_chat')}
          className={styles.list}
          onScroll={reading.onScroll}
          data-testid="ask-ai-turns"
        >
          <div ref={reading.content} className={styles.turns}>
            {drawTurns()}
            {isStreaming && <WaitingLine text={translator.__(statusText || 'ask_ai_generating')} />}
          </div>
        </div>
        <VisuallyHidden role="status">
          {status === 'idle' && hasStreamed.current && translator.__('ask_ai_answer_ready')}
        </VisuallyHidden>
        {isAskOffered && (
          <button
            type="button"
            className={styles.floating}
            data-askai-ask-selection
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => {
              // The button prevents the default of `mousedown`, because the browser could
              // otherwise drop the text selection before this click reads the quote.
              if (!selection.quote) return;
              dispatch(askAiActions.askAiQuoteChanged(selection.quote));
              selection.clear();
              dispatch(askAiActions.askAiComposerFocusRequested());
            }}
          >
            <Icon icon={Quote} size={14} /> {translator.__('ask_ai_ask_selection')}
          </button>
        )}
        {reading.isJumpOffered && !isAskOffered && !isFinding && (
          <button
            type="button"
            className={styles.floating}
            onClick={() => {
              reading.jumpToLatest();
              // The button is removed when the jump is no longer offered, and keyboard focus would
              // be lost with it. The list takes the focus instead, and `preventScroll` keeps the
              // browser from adding a scroll of its own to the jump.
              reading.list.current?.focus({ preventScroll: true });
            }}
          >
            <Icon icon={ArrowDown} size={14} /> {translator.__('ask_ai_jump_latest')}
          </button>
        )}
      </div>
      {status === 'error' && (
        <PanelAlert
          text={error || 'ask_ai_something_went_wrong'}
          retryDisabled={isEditing || isUploading}
          onRetry={() => void dispatch(retryAskAiTurnAsync())}
        />
      )}
      <PanelComposer
        docked={docked}
        messages={reading.list}
        contextChip={contextChip}
        onShowQuote={showQuote}
        onDialog={onDialog}
        onSelectView={opening.setView}
      />
    </>
  );
}
