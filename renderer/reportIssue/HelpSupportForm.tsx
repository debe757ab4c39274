/*
 * Lays out the whole report dialog and switches between its states, which it reads from the phase
 * in the draft's submitState. Before sending it shows the fields and the names of those still
 * missing; a failure adds an alert above the footer and keeps the fields; after sending, a
 * confirmation takes their place. It holds no state of its own: every click goes to a callback
 * from the parent, and the next draft decides what is drawn.
 */
import { Alert, Button } from '@mantine/core';
import { CircleAlert, CircleCheck, ExternalLink } from 'lucide-react';
import controls from '../foundation/controls/controls.module.css';
import { Icon } from '../foundation/controls/Icon';
import { ReturnFocus } from '../foundation/controls/ReturnFocus';
import { Spinner } from '../foundation/controls/Spinner';
import { Dialog } from '../foundation/dialogs/Dialog';
import { translateFormat } from '../foundation/text/translateFormat';
import { translator } from '../foundation/text/translator';
import styles from './HelpSupportForm.module.css';
import { ReportFields, type ReportFieldsProps } from './ReportFields';
import { canSend, missingFields, type SubmitState } from './reportDraft';

/**
 * The variant of the submit state that carries the result. Only in this phase do issueId,
 * duplicate and logsOmitted get read.
 */
type Sent = Extract<SubmitState, { phase: 'sent' }>;

/**
 * Moves the keyboard focus to the error message, or to the Close button after the report was sent. The Send button has
 * lost the focus, because it was disabled during the request.
 */
const takeFocus = (element: HTMLElement | null): void => element?.focus();

/**
 * Picks the text from the most general case to the most specific. No issueId gives the plain
 * confirmation, even for a duplicate. With the id C-1, a duplicate gets the text about the same
 * case, and a new case gets the text with C-1 in place of %s.
 */
function resultText({ issueId, duplicate }: Sent): string {
  if (!issueId) return translator.__('report_issue_sent');
  if (duplicate) return translateFormat('report_issue_sent_duplicate', { id: issueId });
  // The replacement is a function because replace() gives a meaning to patterns such as $& in a
  // replacement string. This way the id is inserted literally.
  return translator.__('report_issue_sent_with_id').replace('%s', () => issueId);
}

function ReportSent({ outcome }: { outcome: Sent }) {
  return (
    <div className={styles.sent} role="status">
      <Icon icon={CircleCheck} size={40} />
      <strong>{resultText(outcome)}</strong>
      {outcome.logsOmitted && <span>{translator.__('report_issue_logs_omitted')}</span>}
    </div>
  );
}

/**
 * Includes the props of ReportFields, because the form passes its props on to it unchanged.
 */
interface HelpSupportFormProps extends ReportFieldsProps {
  isOpen: boolean;
  onSubmit: () => void;
  onClose: () => void;
  onOpenWebSupport: () => void;
}

export function HelpSupportForm(props: HelpSupportFormProps) {
  const { isOpen, draft, signedIn, onSubmit, onClose, onOpenWebSupport } = props;
  const { submitState } = draft;
  // During the request the fieldset disables its controls, and Escape and the close button are
  // off. The dialog can't be dismissed or the draft edited from here until there is a result.
  const isSubmitting = submitState.phase === 'submitting';
  const isSent = submitState.phase === 'sent';
  // After sending, the fields are gone, so a list of missing ones would make no sense. An empty
  // list hides the paragraph in the footer.
  const missing = isSent ? [] : missingFields(draft, signedIn).map((label) => translator.__(label));
  return (
    <Dialog
      opened={isOpen}
      onClose={onClose}
      title={translator.__('help_support_title')}
      size="xl"
      closeOnClickOutside={false}
      closeOnEscape={!isSubmitting}
      withCloseButton={!isSubmitting}
      classNames={{ content: styles.dialog, body: styles.body }}
    >
      <ReturnFocus />
      <fieldset className={styles.form} disabled={isSubmitting}>
        <div className={styles.fields}>
          {isSent ? <ReportSent outcome={submitState} /> : <ReportFields {...props} />}
          {submitState.phase === 'failed' && (
            <Alert
              ref={takeFocus}
              tabIndex={-1}
              color="red"
              variant="light"
              icon={<Icon icon={CircleAlert} />}
              role="alert"
            >
              {submitState.message}
            </Alert>
          )}
        </div>
        <footer className={styles.footer}>
          {missing.length > 0 && (
            <p className={styles.missing}>
              {translateFormat('report_issue_still_needed', { fields: missing.join(' · ') })}
            </p>
          )}
          <button type="button" className={`${controls.link} ${styles.webSupport}`} onClick={onOpenWebSupport}>
            <Icon icon={ExternalLink} size={16} />
            {translator.__('report_issue_open_web_support')}
          </button>
          {isSent ? (
            <Button key="close" ref={takeFocus} onClick={onClose}>
              {translator.__('close_word')}
            </Button>
          ) : (
            <div className={styles.buttons}>
              <Button variant="default" onClick={onClose}>
                {translator.__('cancel_word')}
              </Button>
              <Button
                disabled={!canSend(draft, signedIn)}
                leftSection={isSubmitting && <Spinner size={16} />}
                onClick={onSubmit}
              >
                {translator.__(isSubmitting ? 'report_issue_submitting' : 'help_send')}
              </Button>
            </div>
          )}
        </footer>
      </fieldset>
    </Dialog>
  );
}
