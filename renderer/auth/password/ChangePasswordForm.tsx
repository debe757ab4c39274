/*
 * Asks for the current password and, twice, for a new one. A submit is checked locally first, by
 * the company's password rule and then by comparing the two entries, and a refusal marks and
 * focuses one field. Only a valid entry reaches `updatePassword`, and the form is locked from then
 * on until the callback given to it runs. Going back signs the user out.
 */
import { Button } from '@mantine/core';
import { type SubmitEvent, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { PasswordField } from '../../foundation/controls/PasswordField';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { logout } from '../actions/signOut';
import { updatePassword } from '../actions/updatePassword';
import { PasswordPageFrame } from './PasswordPageFrame';
import styles from './password.module.css';
import { passesPasswordRule, passwordRules } from './passwordRules';

type FieldName = 'current' | 'password' | 'confirmation';

interface FieldProps {
  name: FieldName;
  label: string;
  value: string;
  /**
   * Read-only rather than disabled, because a disabled input could not keep the focus that
   * `submit` moves to it.
   */
  readOnly: boolean;
  autoFocus?: boolean;
  description?: string;
  error?: string | false;
  onChange: (text: string) => void;
}

/**
 * `name` must reach the input, because `submit` finds the fields by it. An `error` of false shows
 * no message.
 */
function RequiredPassword({ name, label, onChange, ...rest }: FieldProps) {
  return (
    <PasswordField
      size="md"
      withAsterisk
      name={name}
      autoComplete={name === 'current' ? 'current-password' : 'new-password'}
      label={translator.__(label)}
      styles={{ description: { whiteSpace: 'pre-line' }, error: { whiteSpace: 'pre-line' } }}
      inputWrapperOrder={['label', 'input', 'description', 'error']}
      aria-invalid={Boolean(rest.error)}
      onChange={(event) => onChange(event.currentTarget.value)}
      {...rest}
    />
  );
}

/** Shown after the sign-in when the company requires a new password. */
export function ChangePasswordForm() {
  const dispatch = useDispatch<AppDispatch>();
  // The defaults apply only to undefined fields. Together they accept any characters, but at least
  // five of them.
  const { MinPasswordLength: minLength = 5, PasswordComplexity: complexity = 'AC' } = useSelector(
    (state: RootState) => state.auth.conf,
  );
  const [current, setCurrent] = useState('');
  const [password, setPassword] = useState('');
  const [confirmation, setConfirmation] = useState('');
  // At most one field is marked at a time. The current password is never marked here, since only
  // the server can judge it.
  const [invalid, setInvalid] = useState<'password' | 'confirmation' | null>(null);
  const [isSubmitted, setIsSubmitted] = useState(false);

  const hint = passwordRules[complexity]?.hint;
  // 'AN' gives two lines, its hint and the minimum length. 'AC' has no hint, so `filter` leaves
  // only the length. The line break is visible because the field styles use 'pre-line'.
  const rule = [hint && translator.__(hint), `Minimum length: ${minLength} characters.`].filter(Boolean).join('\n');
  const isFilled = Boolean(current && password && confirmation);
  const submit = (event: SubmitEvent<HTMLFormElement>) => {
    event.preventDefault();
    // Repeats the conditions that block the button, so that a submit event raised in another way
    // cannot start a second request.
    if (!isFilled || isSubmitted) return;
    const { elements } = event.currentTarget;
    const focus = (name: FieldName) => (elements.namedItem(name) as HTMLInputElement).focus();
    const refuse = (name: 'password' | 'confirmation') => {
      setInvalid(name);
      focus(name);
    };
    // The rule comes before the comparison: with 'AC' and a minimum of 5, 'abcd' typed twice is
    // refused as a password, while 'abcde' and 'abcdf' are refused at the confirmation.
    if (!passesPasswordRule(password, complexity, minLength)) refuse('password');
    else if (password !== confirmation) refuse('confirmation');
    else {
      // The button is disabled during the request and would lose the keyboard focus. So the focus moves to the current
      // password, which the server rejects most often.
      focus('current');
      setIsSubmitted(true);
      // The callback only unlocks the form. The typed texts stay, so the user can correct one
      // field and submit again.
      void dispatch(updatePassword(current, password, () => setIsSubmitted(false)));
    }
  };
  // Wraps the setters of the two fields that can be marked. Editing either one removes the mark,
  // since a new password also affects whether the confirmation matches.
  const change = (set: (text: string) => void) => (text: string) => {
    set(text);
    setInvalid(null);
  };

  // Signs out if the user leaves without choosing a new password, because the old password must not be used any more.
  const leave = () => dispatch(logout());
  return (
    <PasswordPageFrame title={translator.__('change_password')} isBusy={isSubmitted} onBack={leave}>
      <form className={styles.form} onSubmit={submit}>
        <RequiredPassword
          autoFocus
          name="current"
          label="current_password"
          value={current}
          readOnly={isSubmitted}
          onChange={setCurrent}
        />
        <RequiredPassword
          name="password"
          label="new_password"
          value={password}
          readOnly={isSubmitted}
          description={invalid === 'password' ? undefined : rule}
          error={invalid === 'password' && rule}
          onChange={change(setPassword)}
        />
        <RequiredPassword
          name="confirmation"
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
