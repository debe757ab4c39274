/*
 * Draws the sign-in page of one company: a button for each provider, and a form for identifier and
 * password that can be folded away. `SignInPad` holds whether the form is open, and
 * `CredentialsForm` holds what is typed until it hands both values to `onCredentials`. The parent
 * does the signing in and reports back through `isSubmitting` and `errorText`. A new error
 * triggers effects in both components, and their order decides what is in view at the end.
 */
import { Alert, Button, Checkbox, TextInput } from '@mantine/core';
import { ChevronDown, ChevronUp, Lock, TriangleAlert } from 'lucide-react';
import { type Ref, type SubmitEvent, useEffect, useRef, useState } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { PasswordField } from '../../foundation/controls/PasswordField';
import { isUserTypingIn } from '../../foundation/inputGuard/writing';
import { translator } from '../../foundation/text/translator';
import type { SsoProviderPayload } from '../../server/apiSchemas/signIn';
import type { Tenant } from '../companyMatches';
import { fillSigns } from '../fillSigns';
import { ssoProviderLabel } from '../ssoProviders';
import { CompanyLogoTile } from './CompanyLogoTile';
import { ProviderMark } from './ProviderMark';
import { BackLink, StepError } from './stepParts';
import styles from './steps.module.css';

interface SignInPadProps {
  tenant: Tenant;
  providers: SsoProviderPayload[];
  /** Number of sign-in providers that only work on the company's website. */
  webOnlyCount: number;
  /**
   * Fills the placeholder `$providers` in the notice about providers that only work on the
   * website.
   */
  webOnlyLabel: string;
  initialIdentifier: string;
  isSubmitting: boolean;
  /**
   * The effects below run when this text changes. The same message twice in a row selects and
   * scrolls again only if the text was different in between, such as null during the new attempt.
   */
  errorText: string | null;
  isSessionExpired: boolean;
  staysSignedIn: boolean;
  onProvider: (provider: SsoProviderPayload) => void;
  onCredentials: (identifier: string, password: string) => void;
  onStaySignedInChange: (stays: boolean) => void;
  onForgotPassword: () => void;
  onNotYourCompany: () => void;
}

/**
 * An error replaces the notice about the expired session, so the two are not shown together. The
 * notice about website-only providers appears when there is no provider button to offer; with at
 * least one, it would only distract.
 */
function Notices(props: SignInPadProps & { errorRef: Ref<HTMLDivElement> }) {
  const { tenant, providers, webOnlyCount, webOnlyLabel, errorText, isSessionExpired } = props;
  // Picks the translation key: 1 provider gives `no_drivable_sso_title`, 2 give
  // `no_drivable_sso_title_plural`.
  const plural = webOnlyCount > 1 ? '_plural' : '';
  const warning = { color: 'yellow', variant: 'light', icon: <Icon icon={TriangleAlert} /> } as const;
  return (
    <>
      {isSessionExpired && !errorText && <Alert {...warning}>{translator.__('session_expired_notice')}</Alert>}
      <StepError ref={props.errorRef} title={translator.__('sign_in_error')} text={errorText} />
      {providers.length === 0 && webOnlyCount > 0 && (
        <Alert {...warning} title={translator.__(`no_drivable_sso_title${plural}`)}>
          {fillSigns(`no_drivable_sso_body${plural}`, { company: tenant.name, providers: webOnlyLabel })}
        </Alert>
      )}
    </>
  );
}

/**
 * Mounted only while the form is open. Folding it away discards the typed identifier and password,
 * and opening it again starts from `initialIdentifier`.
 */
function CredentialsForm(props: SignInPadProps) {
  const { tenant, isSubmitting, errorText, staysSignedIn, onCredentials, onStaySignedInChange, onForgotPassword } =
    props;
  // The prop is read once, at mounting; later changes to it do not reach the field. It also steers
  // the first focus: an empty identifier asks for focus on its own field, a known one on the
  // password.
  const [identifier, setIdentifier] = useState(props.initialIdentifier);
  const [password, setPassword] = useState('');
  const form = useRef<HTMLFormElement>(null);
  const passwordField = useRef<HTMLInputElement>(null);
  // The password is compared without trimming, because spaces can be part of it. A password of one
  // space can be submitted, an identifier of one space can't.
  const canSubmit = identifier.trim() !== '' && password !== '' && !isSubmitting;
  // After an error, the password is selected, so that the user can type another password at once. If they are already
  // typing it, their next letter would delete the selected ones. The form is scrolled into view, because a small window
  // may hide it.
  useEffect(() => {
    // The effect also runs at mounting and when the error is cleared. Nothing is selected without
    // an error, but the form is scrolled into view each time. With `nearest`, a form that is
    // already fully visible does not move.
    const { current: field } = passwordField;
    if (errorText && field && !isUserTypingIn(field)) field.select();
    form.current?.scrollIntoView({ block: 'nearest' });
  }, [errorText]);
  const submit = (event: SubmitEvent) => {
    event.preventDefault();
    // Checked again here, so that `onCredentials` is not called with missing values or during a
    // running attempt, however the form was submitted. The identifier is trimmed, the password is
    // passed on exactly as typed.
    if (canSubmit) onCredentials(identifier.trim(), password);
  };
  return (
    <form ref={form} className={styles.form} onSubmit={submit}>
      <TextInput
        size="md"
        autoComplete="off"
        autoFocus={identifier === ''}
        aria-label={translator.__('email_or_user_id')}
        placeholder={translator.__('email_or_user_id')}
        value={identifier}
        onChange={(event) => setIdentifier(event.currentTarget.value)}
      />
      <PasswordField
        ref={passwordField}
        size="md"
        autoFocus={identifier !== ''}
        aria-label={translator.__('password_word')}
        placeholder={translator.__('password_word')}
        value={password}
        onChange={(event) => setPassword(event.currentTarget.value)}
      />
      <div className={styles.options}>
        <Checkbox
          label={translator.__('stay_signed_in')}
          checked={staysSignedIn}
          onChange={(event) => onStaySignedInChange(event.currentTarget.checked)}
        />
        {tenant.forgotPasswordEnabled && (
          <button type="button" className={controls.link} disabled={isSubmitting} onClick={onForgotPassword}>
            {translator.__('forgot_password_link')}
          </button>
        )}
      </div>
      <Button type="submit" size="md" disabled={!canSubmit} loading={isSubmitting}>
        {translator.__('sign_in')}
      </Button>
    </form>
  );
}

/**
 * The error message sits outside the foldable form, so it can be seen even when the form is
 * closed, for instance after a failed sign-in through a provider.
 */
export function SignInPad(props: SignInPadProps) {
  const { tenant, providers, isSubmitting, errorText, onProvider, onNotYourCompany } = props;
  // Evaluated once, at mounting. The form starts open if it is the only way to sign in or if there
  // is an error already; after that, only the toggle changes it.
  const [isFormOpen, setIsFormOpen] = useState(providers.length === 0 || Boolean(errorText));
  const error = useRef<HTMLDivElement>(null);
  // This must run after the effect that scrolls to the form. In a small window, the error message could otherwise be
  // out of sight.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each new error
  useEffect(() => {
    // React runs the effects of children before those of their parent, so having this one here,
    // and not in `CredentialsForm`, gives the needed order. Without an error, `StepError` renders
    // nothing, the ref is null and nothing scrolls.
    error.current?.scrollIntoView({ block: 'nearest' });
  }, [errorText]);
  return (
    <div className={styles.form}>
      <BackLink label="not_your_company" disabled={isSubmitting} onClick={onNotYourCompany} />
      <div className={styles.tenant}>
        <CompanyLogoTile name={tenant.name} logoUrl={tenant.logoUrl} size={52} />
        <span>
          <strong>{tenant.name}</strong>
          <small>{tenant.host}</small>
        </span>
      </div>
      <Notices {...props} errorRef={error} />
      {providers.map((provider) => (
        <Button
          key={String(provider.id)}
          size="md"
          variant="default"
          disabled={isSubmitting}
          leftSection={<ProviderMark type={provider.provider_type} fallback={<Icon icon={Lock} />} />}
          title={ssoProviderLabel(provider)}
          onClick={() => onProvider(provider)}
        >
          {fillSigns('continue_with_provider', { provider: ssoProviderLabel(provider) })}
        </Button>
      ))}
      <button
        type="button"
        className={styles.toggle}
        aria-expanded={isFormOpen}
        onClick={() => setIsFormOpen(!isFormOpen)}
      >
        {translator.__('email_or_user_id_and_password')}
        <Icon icon={isFormOpen ? ChevronUp : ChevronDown} size={16} />
      </button>
      {isFormOpen && <CredentialsForm {...props} />}
    </div>
  );
}
