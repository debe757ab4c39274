/*
 * Displays the form for feedback on an answer: a reason, a comment and, where possible, a way to
 * correct the answer. The draft belongs to the parent, so each change is reported as a complete
 * new draft and comes back through the props. All ways to close the dialog lead through `close`,
 * which also reports where the focus was. While the feedback is being sent, the fields and buttons
 * of the form are disabled.
 */
import { Button, Textarea } from '@mantine/core';
import { useRef } from 'react';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialog from '../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../foundation/text/translator';
import styles from './AskAiMessage.module.css';

/**
 * Each reason is also the end of a translation key, for example "ask_ai_feedback_off_topic". A new
 * reason therefore needs a text with such a key.
 */
const REASONS = ['incorrect', 'missing', 'off_topic', 'technical'] as const;
const MOST_CHARS = 2000;

interface Draft {
  /**
   * At most one reason is chosen. Clicking it again clears it, and clicking another one replaces
   * it.
   */
  reason: string;
  comment: string;
}

interface FeedbackDialogProps {
  isOpen: boolean;
  /** True while the feedback is being sent, before the dialog closes. */
  isClosing: boolean;
  draft: Draft;
  status: string;
  canCorrect: boolean;
  onDraft: (draft: Draft) => void;
  /**
   * `hadFocus` tells whether the focus was inside the dialog when it was closed. `correct` is true
   * only if the user wants to correct the answer.
   */
  onClose: (hadFocus: boolean, correct?: boolean) => void;
  onClosed: () => void;
}

/** Asks what was wrong with an answer. The dialog can't be cancelled: closing it also sends the feedback. */
export function FeedbackDialog(props: FeedbackDialogProps) {
  const { isOpen, isClosing, draft, status, canCorrect, onDraft, onClose, onClosed } = props;
  const content = useRef<HTMLDivElement>(null);
  // The focus must be checked before the dialog goes away. The search starts from the form and
  // goes up to the dialog's own element, so that controls outside the form, such as those in the
  // header, count too.
  const close = (correct?: boolean) =>
    onClose(Boolean(content.current?.closest('[role="dialog"]')?.contains(document.activeElement)), correct);
  // The dialog doesn't return the focus itself. `onClose` gives the parent what it needs to decide
  // that.
  return (
    <Dialog
      opened={isOpen}
      centered
      title={translator.__('ask_ai_feedback_question')}
      transitionProps={{ duration: 0 }}
      returnFocus={false}
      onClose={() => close()}
      onExitTransitionEnd={onClosed}
    >
      <div ref={content} className={dialog.form}>
        <div className={styles.pills}>
          {REASONS.map((reason) => (
            <Button
              key={reason}
              size="xs"
              variant={draft.reason === reason ? 'filled' : 'default'}
              aria-pressed={draft.reason === reason}
              disabled={isClosing}
              // Keeps the focus in the text field, where most users go on with the details.
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => onDraft({ ...draft, reason: draft.reason === reason ? '' : reason })}
            >
              {translator.__(`ask_ai_feedback_${reason}`)}
            </Button>
          ))}
        </div>
        <Textarea
          data-autofocus
          rows={2}
          dir="auto"
          maxLength={MOST_CHARS}
          label={translator.__('ask_ai_feedback_more')}
          disabled={isClosing}
          value={draft.comment}
          onChange={({ currentTarget }) => onDraft({ ...draft, comment: currentTarget.value })}
        />
        <small className={styles.muted}>{translator.__('ask_ai_feedback_disclosure')}</small>
        {canCorrect && (
          <Button variant="subtle" disabled={isClosing} onClick={() => close(true)}>
            {translator.__('ask_ai_correct_title')}
          </Button>
        )}
        <span role="status">{status}</span>
        <div className={dialog.buttons}>
          <Button variant="default" disabled={isClosing} onClick={() => close()}>
            {translator.__('ask_ai_feedback_done')}
          </Button>
          <Button disabled={isClosing} onClick={() => close()}>
            {translator.__('ask_ai_feedback_send_details')}
          </Button>
        </div>
      </div>
    </Dialog>
  );
}
