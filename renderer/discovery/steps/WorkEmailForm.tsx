/*
 * Draws the first question of the sign-in: the work email, by which the company is looked up.
 * Searching by name and entering a domain are offered below for users without such an address. The
 * parent owns the text and the lookup; while `isLoading` is set, the field can't be edited and all
 * three ways on are blocked.
 */
import { Button, Divider, Loader, TextInput } from '@mantine/core';
import { Globe, Search } from 'lucide-react';
import type { SubmitEvent } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { StepError, StepHeading } from './stepParts';
import styles from './steps.module.css';

interface WorkEmailFormProps {
  email: string;
  isLoading: boolean;
  errorText?: string;
  onEmailChange: (text: string) => void;
  onSubmit: () => void;
  onSearchByName: () => void;
  onEnterDomain: () => void;
}

/**
 * Takes the place of the button's usual loader, because Mantine's loader renders its children
 * instead of the animation when it is given any. This lets the button show words next to the
 * spinner.
 */
function Looking() {
  return (
    <span className={styles.looking}>
      <Loader size={18} color="var(--accent-ink)" />
      {translator.__('looking_up_your_company')}
    </span>
  );
}

export function WorkEmailForm(props: WorkEmailFormProps) {
  const { email, isLoading, errorText, onEmailChange, onSubmit, onSearchByName, onEnterDomain } = props;
  // Only a blank field is refused. `noValidate` on the form turns off the browser's own check of
  // email fields, so `onSubmit` must expect text that is not a valid address.
  const canSubmit = email.trim() !== '' && !isLoading;
  const submit = (event: SubmitEvent) => {
    event.preventDefault();
    // The parent already holds the text, so nothing is passed. It is not trimmed here, unlike in
    // the test for a blank field.
    if (canSubmit) onSubmit();
  };
  // During the lookup the field is read-only, not disabled, because a disabled field would lose
  // the keyboard focus. The link and the search button have the type `button` or get it from
  // Mantine, so they don't submit the form.
  return (
    <form className={styles.form} noValidate onSubmit={submit}>
      <StepHeading title={translator.__('sign_in')}>{translator.__('discover_email_subtitle')}</StepHeading>
      <TextInput
        type="email"
        size="md"
        autoComplete="off"
        autoFocus
        label={translator.__('work_email')}
        placeholder={translator.__('work_email_placeholder')}
        readOnly={isLoading}
        value={email}
        onChange={(event) => onEmailChange(event.currentTarget.value)}
      />
      <StepError text={errorText} />
      <Button type="submit" size="md" disabled={!canSubmit} loading={isLoading} loaderProps={{ children: <Looking /> }}>
        {translator.__('continue_word')}
      </Button>
      <Divider label={translator.__('or_word')} />
      <Button
        variant="default"
        size="md"
        disabled={isLoading}
        leftSection={<Icon icon={Search} size={17} />}
        onClick={onSearchByName}
      >
        {translator.__('find_company_by_name')}
      </Button>
      <p className={styles.hint}>{translator.__('no_work_email_hint')}</p>
      <button
        type="button"
        className={`${controls.link} ${styles.centred}`}
        disabled={isLoading}
        onClick={onEnterDomain}
      >
        <Icon icon={Globe} size={16} />
        {translator.__('i_know_my_company_domain')}
      </button>
    </form>
  );
}
