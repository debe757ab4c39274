import { Button, TextInput } from '@mantine/core';
import { type SubmitEvent, useState } from 'react';
import { useSelector } from 'react-redux';
import { urlHostPart } from '../../foundation/identity/appIdentity';
import { AppNav } from '../../foundation/session/AppNav';
import { translator } from '../../foundation/text/translator';
import { openInBrowser } from '../../foundation/utils/openInBrowser';
import { openRoute } from '../../navigation/openRoute';
import { selectIsLoggedIn } from '../authSelectors';
import { PasswordPageFrame } from './PasswordPageFrame';
import styles from './password.module.css';

/** Opens the sign-in page, or the home page for a signed-in user. */
const leave = () => openRoute('/');

/** Opens the company's web page for resetting a password. */
export function ForgotPasswordPage() {
  const isLoggedIn = useSelector(selectIsLoggedIn);
  const [domain, setDomain] = useState(() => AppNav.Get().Domain);
  /**
   * Stores the typed company address, so that the sign-in page uses it. For a signed-in user, the stored address must
   * not change, because their requests use it.
   */
  const keep = () => {
    const host = urlHostPart(domain.trim());
    setDomain(host);
    if (!isLoggedIn) AppNav.Set('domain', host);
    return host;
  };
  const submit = (event: SubmitEvent) => {
    event.preventDefault();
    const host = keep();
    if (!host) return;
    void openInBrowser(`https://${host}/users/password/new`);
    leave();
  };
  return (
    <PasswordPageFrame title={translator.__('forgot_password')} onBack={leave}>
      <form className={styles.form} onSubmit={submit}>
        <TextInput
          size="md"
          autoFocus
          label={translator.__('domain_url')}
          placeholder={translator.__('domain_url')}
          value={domain}
          onChange={(event) => setDomain(event.currentTarget.value)}
          onBlur={keep}
        />
        <Button type="submit" size="md" disabled={domain.trim() === ''}>
          {translator.__('send_nstructions')}
        </Button>
      </form>
    </PasswordPageFrame>
  );
}
