/*
 * Lets the user rate an answer and, for "not helpful", add a reason and a comment in a dialog. A
 * click saves the rating at once; closing the dialog saves the details as a second step if they
 * differ from what the server has accepted. `draft` holds what the user is typing and `saved` what
 * was accepted. Refs guard against overlapping saves and closes, because they change immediately,
 * while state changes only with the next render.
 */
import { ThumbsDown, ThumbsUp } from 'lucide-react';
import { useRef, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { AskAiFeedbackDetails } from '../records/askAiRecords';
import styles from './AskAiMessage.module.css';
import { FeedbackDialog } from './FeedbackDialog';

type Rating = 'up' | 'down';

interface AnswerFeedbackProps {
  rating?: Rating;
  details?: AskAiFeedbackDetails;
  /** Saves a rating. Resolves to true when the server has accepted it. */
  onRate: (rating: Rating, details?: AskAiFeedbackDetails) => Promise<boolean>;
  onCorrect?: () => void;
  /** Called when the user clicks a rating or closes the feedback dialog. */
  onInteract?: () => void;
}

type Status = 'saving' | 'saved' | 'failed';

const buttons = [
  { value: 'up', label: 'ask_ai_feedback_helpful', icon: ThumbsUp },
  { value: 'down', label: 'ask_ai_feedback_unhelpful', icon: ThumbsDown },
] as const;

/** Buttons to rate an answer. "Not helpful" also asks for the reason. */
export function AnswerFeedback({ rating, details = {}, onRate, onCorrect, onInteract }: AnswerFeedbackProps) {
  // The props are read only when the component mounts. Later changes to `details` don't overwrite
  // what the user is typing.
  const [draft, setDraft] = useState({ reason: details.reason ?? '', comment: details.comment ?? '' });
  const [saved, setSaved] = useState({ rating, ...draft });
  /** The latest value of `saved`, for code that runs after an `await`. */
  const latestSaved = useRef(saved);
  const [status, setStatus] = useState<Status | null>(null);
  const [isOpen, setOpen] = useState(false);
  const [isClosing, setClosing] = useState(false);
  const closing = useRef(false);
  // The save in progress, or null. `press` refuses to start another one, and `close` waits for it.
  const saving = useRef<Promise<boolean> | null>(null);
  const unhelpful = useRef<HTMLButtonElement>(null);
  // What to do once the dialog has closed. Set by `close` and used up by `finishClosing`.
  const afterClose = useRef<{ hadFocus: boolean; correct: boolean } | null>(null);

  // Sends one rating and records it only if the server accepts it; a rejected promise counts as a
  // refusal. An accepted 'up' clears the reason and comment. A 'down' without `sent` keeps the
  // ones saved earlier.
  async function store(next: Rating, sent?: typeof draft): Promise<boolean> {
    setStatus('saving');
    const isKept = await onRate(next, sent).catch(() => false);
    if (isKept) {
      const { reason, comment } = next === 'up' ? { reason: '', comment: '' } : (sent ?? latestSaved.current);
      latestSaved.current = { rating: next, reason, comment };
      setSaved(latestSaved.current);
    }
    setStatus(isKept ? 'saved' : 'failed');
    return isKept;
  }

  async function save(next: Rating, sent?: typeof draft): Promise<boolean> {
    saving.current = store(next, sent);
    const isKept = await saving.current;
    saving.current = null;
    return isKept;
  }

  async function press(next: Rating): Promise<void> {
    // The buttons use `aria-disabled`, which doesn't block clicks, so a click during a save or a
    // close has to be ignored here.
    if (saving.current || closing.current) return;
    onInteract?.();
    if (next === 'down') setOpen(true);
    // The dialog opens before this check, so a second click on "not helpful" reopens it to edit
    // the details without sending the same rating again.
    if (next === latestSaved.current.rating) return;
    if ((await save(next)) && next === 'up') setDraft({ reason: '', comment: '' });
  }

  const isChanged = draft.reason !== saved.reason || draft.comment !== saved.comment;

  async function close(hadFocus: boolean, correct = false): Promise<void> {
    if (closing.current) return;
    closing.current = true;
    setClosing(true);
    onInteract?.();
    // The click that opened the dialog may still be saving. Comparing before it ends would use old
    // values and could send two ratings at once.
    await saving.current;
    const known = latestSaved.current;
    // Example: the click saved 'down' with an empty reason and comment. If the user typed nothing,
    // all three match and the dialog just closes. If they typed a comment, it differs, so 'down'
    // is sent again with the draft. Should that fail, the dialog stays open and the text is kept.
    const isKnown = known.rating === 'down' && known.reason === draft.reason && known.comment === draft.comment;
    if (isKnown || (await save('down', draft))) {
      afterClose.current = { hadFocus, correct };
      setOpen(false);
    }
    closing.current = false;
    setClosing(false);
  }

  // Runs when the dialog reports that it has closed. Focus returns to the "not helpful" button
  // only if `close` was told to restore it, and the correction starts after that, so it can take
  // the focus over.
  function finishClosing(): void {
    const { hadFocus, correct } = afterClose.current ?? {};
    afterClose.current = null;
    if (hadFocus) unhelpful.current?.focus({ preventScroll: true });
    if (correct) onCorrect?.();
  }

  // Hides "saved" as soon as the draft differs from the saved details, since the message would no
  // longer be true. "Saving" and "failed" stay visible.
  const statusText = status && !(status === 'saved' && isChanged) ? translator.__(`ask_ai_feedback_${status}`) : '';
  const isBusy = status === 'saving' || isClosing;
  return (
    <>
      {buttons.map(({ value, label, icon }) => (
        <button
          key={value}
          ref={value === 'down' ? unhelpful : undefined}
          type="button"
          className={styles.action}
          aria-pressed={rating === value}
          aria-disabled={isBusy}
          onClick={() => void press(value)}
        >
          <Icon icon={icon} size={14} fill={rating === value ? 'currentColor' : 'none'} />
          {translator.__(label)}
        </button>
      ))}
      <span role="status" aria-hidden={isOpen || undefined}>
        {statusText}
      </span>
      <FeedbackDialog
        isOpen={isOpen}
        isClosing={isClosing}
        draft={draft}
        status={statusText}
        canCorrect={Boolean(onCorrect)}
        onDraft={setDraft}
        onClose={(hadFocus, correct) => void close(hadFocus, correct)}
        onClosed={finishClosing}
      />
    </>
  );
}
