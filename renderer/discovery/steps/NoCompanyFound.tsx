/*
 * Tells the user that no company belongs to the email address and offers two ways on: searching by
 * name or trying another address. It has no back link, so these two callbacks are the only exits
 * from this step.
 */
import { Button } from '@mantine/core';
import { Info } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import styles from './steps.module.css';

interface NoCompanyFoundProps {
  onSearchByName: () => void;
  onTryAnotherEmail: () => void;
}

/**
 * The `alert` role covers just the heading and the text. The buttons stay outside it, so their
 * labels are not part of the announcement.
 */
export function NoCompanyFound({ onSearchByName, onTryAnotherEmail }: NoCompanyFoundProps) {
  return (
    <div className={styles.centre}>
      <Icon icon={Info} size={40} strokeWidth={1.5} className={styles.chevron} />
      {/* Screen readers announce this message. Otherwise, they would only read the button below, which gets the keyboard focus. */}
      <div role="alert" className={styles.news}>
        <h2>{translator.__('no_company_uses_that_email')}</h2>
        <p>{translator.__('no_company_uses_that_email_body')}</p>
      </div>
      <div className={styles.buttons}>
        <Button size="md" onClick={onSearchByName}>
          {translator.__('find_company_by_name')}
        </Button>
        <Button size="md" variant="default" onClick={onTryAnotherEmail}>
          {translator.__('try_a_different_email')}
        </Button>
      </div>
    </div>
  );
}
