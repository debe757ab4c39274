import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import { fillSigns } from '../fillSigns';
import { BackLink } from './stepParts';
import styles from './steps.module.css';

interface FinishingSignInProps {
  host: string;
  /** True when the provider's page is open in a window of the app, false when it is open in the browser. */
  inApp: boolean;
  onCancel: () => void;
}

export function FinishingSignIn({ host, inApp, onCancel }: FinishingSignInProps) {
  const key = inApp ? 'finishing_sign_in_in_app' : 'finishing_sign_in_in_browser';
  return (
    <>
      {/* At the top, because a second click on the provider's button would hit it in the middle, and end the sign-in. */}
      <BackLink label="cancel_word" onClick={onCancel} />
      <div className={styles.centre} role="status">
        <Spinner size={36} />
        <h2>{translator.__(key)}</h2>
        <p>{fillSigns(`${key}_body`, { host })}</p>
      </div>
    </>
  );
}
