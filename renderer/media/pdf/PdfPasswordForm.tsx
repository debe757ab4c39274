/*
 * Asks for the password of a protected PDF. The typed text stays in local state until the form is
 * submitted, by the button or with Enter, and is then handed to `onSubmit`. Whether it was right
 * comes back from the parent through `retry`, which shows the error below the field.
 */
import { Button } from '@mantine/core';
import { Lock } from 'lucide-react';
import { useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { PasswordField } from '../../foundation/controls/PasswordField';
import { translator } from '../../foundation/text/translator';
import styles from './PdfStatusView.module.css';

interface PdfPasswordFormProps {
  /** True when the previous password was wrong. */
  retry: boolean;
  onSubmit: (password: string) => void;
}

export function PdfPasswordForm({ retry, onSubmit }: PdfPasswordFormProps) {
  const [password, setPassword] = useState('');
  return (
    <form
      className={styles.face}
      onSubmit={(event) => {
        // Without this, the browser would submit the form itself and load a new page in place of
        // the app.
        event.preventDefault();
        // An empty password is never passed on, matching the button, which is disabled while the
        // field is empty.
        if (password) onSubmit(password);
      }}
    >
      <Icon icon={Lock} size={32} strokeWidth={1.5} />
      <h3>{translator.__('pdf_viewer_password_title')}</h3>
      <PasswordField
        label={translator.__('password_word')}
        autoComplete="off"
        data-autofocus
        autoFocus
        value={password}
        error={retry ? translator.__('pdf_viewer_password_wrong') : undefined}
        onChange={({ currentTarget }) => setPassword(currentTarget.value)}
      />
      <Button type="submit" disabled={!password}>
        {translator.__('pdf_viewer_open_pdf')}
      </Button>
    </form>
  );
}
