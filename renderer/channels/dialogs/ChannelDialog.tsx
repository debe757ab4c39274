import { Alert, Button } from '@mantine/core';
import { TriangleAlert } from 'lucide-react';
import { type FormEvent, type ReactNode, useEffect, useRef } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { FormDialog } from '../../foundation/dialogs/FormDialog';
import { translator } from '../../foundation/text/translator';
import styles from './ChannelDialog.module.css';

interface ChannelDialogProps {
  title: string;
  isDangerous?: boolean;
  size?: 'md' | 'lg';
  /** Something is being sent: the dialog stays until there is an answer. */
  submitting?: boolean;
  /** Closing asks first. */
  hasMuch?: boolean;
  testId: string;
  onClose: () => void;
  children: ReactNode;
}

/** The frame of the dialogs about channels. It is there while its dialog is open. */
export function ChannelDialog(props: ChannelDialogProps) {
  const { title, isDangerous, size = 'md', submitting = false, hasMuch = false, testId, onClose, children } = props;
  useReturnFocus();
  return (
    <FormDialog
      opened
      hasMuch={hasMuch}
      classNames={{ content: styles.content }}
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
  /** What went wrong, or what stands in the way. */
  error: string | null;
  submitLabel: string;
  canSubmit: boolean;
  /** Has the focus at first, where there is nothing to type. */
  focused?: 'submit' | 'cancel';
  onSubmit: () => void;
}

/** What is asked, with the buttons below it. All of it rests while something is being sent. */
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
  const submit = (event: FormEvent) => {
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
