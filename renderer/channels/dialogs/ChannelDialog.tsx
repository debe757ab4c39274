import { Alert, Button } from '@mantine/core';
import { TriangleAlert } from 'lucide-react';
import { type ReactNode, type SubmitEvent, useEffect, useRef } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { FormDialog } from '../../foundation/dialogs/FormDialog';
import { translator } from '../../foundation/text/translator';
import styles from './ChannelDialog.module.css';

interface ChannelDialogProps {
  title: string;
  isDangerous?: boolean;
  size?: 'md' | 'lg';
  /** True while a request is running. The dialog can't be closed until it has finished. */
  submitting?: boolean;
  /** True when closing must be confirmed, because the user has entered a lot. */
  hasMuch?: boolean;
  testId: string;
  onClose: () => void;
  children: ReactNode;
}

/** The frame of all dialogs about channels. Mount it only while the dialog is open. */
export function ChannelDialog(props: ChannelDialogProps) {
  const { title, isDangerous, size = 'md', submitting = false, hasMuch = false, testId, onClose, children } = props;
  useReturnFocus();
  return (
    <FormDialog
      opened
      hasMuch={hasMuch}
      onClose={onClose}
      size={size}
      returnFocus={false}
      closeOnEscape={!submitting}
      closeButtonProps={{ disabled: submitting }}
      data-testid={testId}
      title={
        <span className={styles.title}>
          {isDangerous && <Icon icon={TriangleAlert} className={styles.warning} />}
          <span dir="auto">{title}</span>
        </span>
      }
    >
      {children}
    </FormDialog>
  );
}

interface ChannelFormProps extends Pick<ChannelDialogProps, 'isDangerous' | 'submitting' | 'onClose' | 'children'> {
  /** An error, or the reason why the form can't be sent. */
  error: string | null;
  submitLabel: string;
  canSubmit: boolean;
  /** The button that gets the initial focus in a dialog without text fields. */
  focused?: 'submit' | 'cancel';
  onSubmit: () => void;
}

/** The content and the buttons of a dialog. Everything is disabled while a request is running. */
export function ChannelForm(props: ChannelFormProps) {
  const {
    error,
    submitLabel,
    canSubmit,
    focused,
    isDangerous,
    submitting = false,
    onSubmit,
    onClose,
    children,
  } = props;
  const alert = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (error) alert.current?.scrollIntoView({ block: 'center' });
  }, [error]);
  const submit = (event: SubmitEvent) => {
    event.preventDefault();
    if (canSubmit && !submitting) onSubmit();
  };
  return (
    <form onSubmit={submit}>
      <fieldset className={styles.controls} disabled={submitting}>
        {error && (
          <Alert ref={alert} color="red" p="sm" role="alert" data-testid="channel-dialog-error">
            <span dir="auto">{error}</span>
          </Alert>
        )}
        {children}
        <div className={styles.buttons}>
          <Button variant="default" data-autofocus={focused === 'cancel' || undefined} onClick={onClose}>
            {translator.__('cancel_word')}
          </Button>
          <Button
            type="submit"
            data-autofocus={focused === 'submit' || undefined}
            color={isDangerous ? 'red' : undefined}
            disabled={!canSubmit || submitting}
            data-testid="channel-dialog-submit"
          >
            {submitLabel}
          </Button>
        </div>
      </fieldset>
    </form>
  );
}
