/*
 * Offers to send the text of the chat search to Ask AI as a question and shows the reply below the
 * button. The offer appears only if the store allows it and the text looks like a question. A
 * click takes `status` from idle through loading to answered, empty or error, while the reply
 * itself is kept in `answer`. An answer can bring citations, which open the cited message, and a
 * token with which the user can continue in Ask AI.
 */
import { Sparkles } from 'lucide-react';
import { useState } from 'react';
import { useDispatch, useSelector, useStore } from 'react-redux';
import { cutText } from '../../../common/cutText';
import { type ChatSearchAnswer, searchChat } from '../../askAi/service/chatOperations';
import { selectDomain, selectSessionId } from '../../auth/authSelectors';
import { MarkdownMessageBody } from '../../conversation/body/markdown/MarkdownMessageBody';
import { openAddress } from '../../conversation/links/useOpenUrl';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { log } from '../../foundation/log/log';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { describeFailure } from '../../server/chatAdapters/failures';
import { openMessageInRoom } from '../lifecycle/openMessageInRoom';
import styles from './AskAiChatSearch.module.css';
import { continueInAskAi } from './continueInAskAi';
import results from './searchResults.module.css';

/**
 * Applies to every text, even one with a question mark: "a?" is too short, but "is?" is enough.
 */
const LEAST_QUESTION = 3;
/**
 * Applies to a single word without a question mark. "budget" has 6 characters and gets no offer,
 * while "deadline" has 8 and does.
 */
const LEAST_WORD = 8;
const MOST_PILL_CHARS = 40;

/** Returns true when a search text could be a question rather than a name. */
export const isQuestionLikeQuery = (query: string): boolean =>
  query.length >= LEAST_QUESTION && (/[?\s]/.test(query) || query.length >= LEAST_WORD);

/**
 * The session is part of the condition because `ask` passes its ID to `searchChat`.
 */
export const selectCanAskChats = (state: RootState): boolean =>
  state.askAi.available && state.askAi.retrievalEnabled && selectSessionId(state) !== null;

type Status = 'idle' | 'loading' | 'answered' | 'empty' | 'error';

/**
 * A text of 40 characters stays whole. A text of 41 is cut to 39, which leaves the fortieth place
 * for the ellipsis.
 */
const shorten = (text: string) => (text.length > MOST_PILL_CHARS ? `${cutText(text, MOST_PILL_CHARS - 1)}…` : text);

function Answer({ answer: { answer, citations, carryToken } }: { answer: ChatSearchAnswer }) {
  const dispatch = useDispatch<AppDispatch>();
  const domain = useSelector(selectDomain);
  const [isContinuing, setContinuing] = useState(false);
  // Once true, the link to continue is gone for as long as this answer is shown.
  const [isOver, setOver] = useState(false);
  const goOn = async (token: string) => {
    setContinuing(true);
    // The result decides about the link: true removes it, and false leaves it there to be clicked
    // again.
    setOver(await dispatch(continueInAskAi(token)));
    setContinuing(false);
  };
  return (
    <div className={styles.answer}>
      <div className={styles.text}>
        <MarkdownMessageBody
          text={answer ?? ''}
          domain={domain}
          onOpenLink={(address) => void dispatch(openAddress(address))}
        />
      </div>
      {citations.length > 0 && (
        <fieldset className={styles.sources} aria-label={translator.__('ask_ai_citations_label')}>
          {citations.map(({ roomId, messageId, text }) => (
            <button
              key={`${roomId}:${messageId}`}
              type="button"
              className={styles.source}
              title={text}
              dir="auto"
              onClick={() => void dispatch(openMessageInRoom({ roomId, messageId }))}
            >
              {shorten(text)}
            </button>
          ))}
        </fieldset>
      )}
      {carryToken && !isOver && (
        <button type="button" className={controls.link} disabled={isContinuing} onClick={() => void goOn(carryToken)}>
          {translator.__('ask_ai_search_continue')}
        </button>
      )}
    </div>
  );
}

/**
 * Lets the user send the search text to Ask AI. The parent creates a new component for each text, so that a late answer
 * to an earlier text is dropped.
 */
export function AskAiChatSearch({ query }: { query: string }) {
  // Lets `ask` read the session ID at the moment of the click instead of keeping the one from the
  // last render.
  const { getState } = useStore<RootState>();
  const isOffered = useSelector(selectCanAskChats);
  const [status, setStatus] = useState<Status>('idle');
  const [answer, setAnswer] = useState<ChatSearchAnswer | null>(null);
  // Stays below the hooks, which must run on every render even when nothing is offered.
  if (!isOffered || !isQuestionLikeQuery(query)) return null;
  const isLoading = status === 'loading';
  const ask = async () => {
    // The button is marked with `aria-disabled`, which doesn't block clicks as `disabled` would,
    // so a second click during a search has to be stopped here.
    if (isLoading) return;
    setStatus('loading');
    // Takes the previous answer off the screen during the new search. This also discards the state
    // of `Answer`, so the next answer starts with its own link to continue.
    setAnswer(null);
    try {
      const found = await searchChat(selectSessionId(getState()), query);
      // A missing result and a result without answer text are treated alike. Any citations of the
      // latter are dropped, and the user sees the note that there is no answer.
      setAnswer(found?.answer ? found : null);
      setStatus(found?.answer ? 'answered' : 'empty');
    } catch (failure) {
      log.warn('[ChatNav/askAiSearch]', 'chat search failed', describeFailure(failure));
      // `answer` is still null from the start of the search, so the error never appears next to an
      // old answer.
      setStatus('error');
    }
  };
  // The element with the role `status` is rendered even when it is empty, because screen readers
  // announce changes reliably only in a live region that already exists.
  return (
    <section className={styles.section} data-testid="ask-ai-search">
      <button
        type="button"
        className={`${results.row} ${styles.ask}`}
        data-search-row=""
        aria-disabled={isLoading}
        // Keeps the focus in the search field. The next question would otherwise be typed into the open chat.
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => void ask()}
      >
        {isLoading ? <Spinner size={18} /> : <Icon icon={Sparkles} />}
        <span dir="auto">
          {isLoading ? translator.__('ask_ai_search_loading') : fillTemplate('ask_ai_search_action', { query })}
        </span>
      </button>
      <div role="status">
        {answer && <Answer answer={answer} />}
        {status === 'empty' && <p className={styles.note}>{translator.__('ask_ai_search_no_answer')}</p>}
      </div>
      {status === 'error' && (
        <p className={styles.note} role="alert">
          {translator.__('ask_ai_search_error')}
        </p>
      )}
    </section>
  );
}
