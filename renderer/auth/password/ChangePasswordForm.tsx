import { Button } from '@mantine/core';
import { type FormEvent, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { PasswordField } from '../../foundation/controls/PasswordField';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { logout } from '../actions/signOut';
import { updatePassword } from '../actions/updatePassword';
import { PasswordPageFrame } from './PasswordPageFrame';
import styles from './password.module.css';
import { passesPasswordRule, passwordRules } from './passwordRules';

interface FieldProps {
  label: string;
  value: string;
  readOnly: boolean;
  autoFocus?: boolean;
  description?: string;
  error?: string | false;
  onChange: (text: string) => void;
}

function RequiredPassword({ label, onChange, ...rest }: FieldProps) {
  return (
    <PasswordField
      size="md"
      withAsterisk
      label={translator.__(label)}
      styles={{ description: { whiteSpace: 'pre-line' }, error: { whiteSpace: 'pre-line' } }}
      inputWrapperOrder={['label', 'input', 'description', 'error']}
      onChange={(event) => onChange(event.currentTarget.value)}
      {...rest}
    />
  );
}

/** Where a tenant sends somebody who must choose a new password. */
export function ChangePasswordForm() {
  const dispatch = useDispatch<AppDispatch>();
  const { MinPasswordLength: minLength = 5, PasswordComplexity: complexity = 'AC' } = useSelector(
    (state: RootState) => state.auth.conf,
  );
  const [current, setCurrent] = useState('');
  const [password, setPassword] = useState('');
  const [confirmation, setConfirmation] = useState('');
  const [invalid, setInvalid] = useState<'password' | 'confirmation' | null>(null);
  const [isSubmitted, setIsSubmitted] = useState(false);

  const hint = passwordRules[complexity]?.hint;
  const rule = [hint && translator.__(hint), `Minimum length: ${minLength} characters.`].filter(Boolean).join('\n');
  const isFilled = Boolean(current && password && confirmation);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!isFilled || isSubmitted) return;
    if (!passesPasswordRule(password, complexity, minLength)) setInvalid('password');
    else if (password !== confirmation) setInvalid('confirmation');
    else {
      setIsSubmitted(true);
      void dispatch(updatePassword(current, password, () => setIsSubmitted(false)));
    }
  };
  const change = (set: (text: string) => void) => (text: string) => {
    set(text);
    setInvalid(null);
  };

  // Whoever doesn't want a new password now is not let in with the old one.
  const leave = () => dispatch(logout());
  return (
    <PasswordPageFrame title={translator.__('change_password')} onBack={leave}>
      <form className={styles.form} onSubmit={submit}>
        <RequiredPassword
          autoFocus
          label="current_password"
          value={current}
          readOnly={isSubmitted}
          onChange={setCurrent}
        />
        <RequiredPassword
          label="new_password"
          value={password}
          readOnly={isSubmitted}
          description={invalid === 'password' ? undefined : rule}
          error={invalid === 'password' && rule}
          onChange={change(setPassword)}
        />
        <RequiredPassword
          label="confirm_new_password"
          value={confirmation}
          readOnly={isSubmitted}
          error={invalid === 'confirmation' && translator.__('confirm_new_password_error')}
          onChange={change(setConfirmation)}
        />
        <Button type="submit" size="md" disabled={!isFilled} loading={isSubmitted}>
          {translator.__('next_word')}
        </Button>
      </form>
    </PasswordPageFrame>
  );
}
