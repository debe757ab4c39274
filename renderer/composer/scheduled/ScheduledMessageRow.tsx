/*
 * Renders one scheduled message, either as text with buttons or as an editor. When edit is set,
 * the editor replaces the text, the errors and the buttons, while the time and the status stay
 * visible above it. The row keeps no state of its own: its buttons pass the whole message to the
 * parent, and results come back as new props.
 */
import { Clock } from 'lucide-react';
import { useRef } from 'react';
import { scheduledTimeLabel } from '../../chats/wording/reminderLabels';
import { Icon } from '../../foundation/controls/Icon';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { ScheduledMessage } from '../../server/chatAdapters/records';
import { useRestoreFocus } from '../focus/useRestoreFocus';
import { type EditorWiring, ScheduledMessageEditor } from './ScheduledMessageEditor';
import styles from './ScheduledMessages.module.css';
import type { ScheduledEdit } from './scheduledSlice';

type OnMessage = (message: ScheduledMessage) => void;

/**
 * The list passes these unchanged to each of its rows. Whatever differs between rows, such as
 * isBusy and edit, belongs in the props of the row.
 */
export interface ScheduledActions {
  editor: EditorWiring;
  onEdit: OnMessage;
  onSendNow: OnMessage;
  onCancel: OnMessage;
  onCopy: OnMessage;
}

interface ScheduledMessageRowProps extends ScheduledActions {
  message: ScheduledMessage;
  /** True while the message is being sent or cancelled. */
  isBusy: boolean;
  /**
   * Separate from message.error, which is shown only for a message with the status "failed". Both
   * can be visible at once.
   */
  error: string | null;
  /** Null when the message is not being edited. */
  edit: ScheduledEdit | null;
}

/**
 * Not rendered while the status is "sending", so such a message can't be edited, sent again or
 * cancelled from here.
 */
function Actions(props: ScheduledMessageRowProps & { when: string }) {
  const { message, isBusy, when } = props;
  // Buttons are disabled while the row is busy unless isDisabled says otherwise. "Copy text"
  // passes false, so the user can still rescue the text during another action. Without a label,
  // the visible text names the button.
  const action = (key: string, testId: string, onClick: OnMessage, isDisabled = isBusy, label?: string) => (
    <button
      type="button"
      aria-label={label}
      disabled={isDisabled}
      data-testid={testId}
      onClick={() => onClick(message)}
    >
      {translator.__(key)}
    </button>
  );
  // Includes the time, so that screen reader users can tell the "Edit" buttons of several rows
  // apart.
  const editLabel = fillTemplate('chat_scheduled_edit_for', { when });
  return (
    <div className={styles.actions}>
      {action('edit_word', 'scheduled-edit-button', props.onEdit, isBusy, editLabel)}
      {action('chat_send_now', 'scheduled-send-now', props.onSendNow)}
      {message.status === 'failed' && action('chat_copy_text', 'scheduled-copy', props.onCopy, false)}
      {action('cancel_word', 'scheduled-cancel', props.onCancel)}
    </div>
  );
}

export function ScheduledMessageRow(props: ScheduledMessageRowProps) {
  const { message, error, edit, editor } = props;
  const { id, status, text, sendAt } = message;
  // The focus goes to the first button in this element. So "Edit" has to stay the first button in
  // Actions.
  const row = useRef<HTMLLIElement>(null);
  // When the editor closes, keyboard focus returns to the "Edit" button.
  useRestoreFocus(edit !== null, () => row.current?.querySelector('button'));
  const hasFailed = status === 'failed';
  // Used for both the visible time and the label of the "Edit" button, so the two agree.
  const when = scheduledTimeLabel(sendAt);
  return (
    <li
      ref={row}
      className={`scheduled-row ${hasFailed ? 'scheduled-row--failed' : ''} ${styles.row}`}
      data-testid="scheduled-row"
      data-scheduled-id={id}
      data-status={status}
    >
      <div className={styles.when}>
        {hasFailed && (
          <span className={styles.failed} data-testid="scheduled-not-sent">
            {translator.__('chat_not_sent')}
          </span>
        )}
        {status === 'sending' && <span className={styles.sending}>{translator.__('chat_sending')}</span>}
        <Icon icon={Clock} size={14} />
        {when}
      </div>
      {edit ? (
        <ScheduledMessageEditor key={id} edit={edit} {...editor} />
      ) : (
        <>
          <p className={styles.text} dir="auto" data-testid="scheduled-row-text">
            {text}
          </p>
          {hasFailed && message.error && (
            <p className={styles.reason} data-testid="scheduled-row-reason">
              {message.error}
            </p>
          )}
          {error && (
            <p className={styles.error} role="alert" data-testid="scheduled-row-error">
              {error}
            </p>
          )}
          {status !== 'sending' && <Actions {...props} when={when} />}
        </>
      )}
    </li>
  );
}
