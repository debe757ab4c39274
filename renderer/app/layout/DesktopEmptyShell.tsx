/*
 * Draws a card that explains why there is nothing to open and lists example apps by their
 * translated names. The store decides how the card ends: administrators get a button that
 * dispatches the marketplace action, other users get a hint.
 */
import { Button } from '@mantine/core';
import { ExternalLink, LayoutGrid } from 'lucide-react';
import { useDispatch, useSelector } from 'react-redux';
import { selectBootstrapBusiness, selectBootstrapUser } from '../../bootstrap/bootstrapSelectors';
import { openAppsMarketplace } from '../../bootstrap/openAppsMarketplace';
import { Icon } from '../../foundation/controls/Icon';
import type { AppDispatch } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import styles from './EmptyPlaceholder.module.css';

/**
 * Translation keys, not texts. They are also the React keys of the list, so they must stay unique.
 */
const apps = ['chats', 'ask_ai_title', 'notepad', 'clips', 'people_word'];

/** Shown when none of the company's apps is enabled for the user. */
export function DesktopEmptyShell() {
  const dispatch = useDispatch<AppDispatch>();
  // While no user is loaded, this is `false`, so the hint is shown and not the button.
  const isAdmin = useSelector(selectBootstrapUser)?.admin === true;
  // `||` also replaces an empty name. The name is inserted below through a function, because `$&`
  // in a replacement string means the matched text: "Cash $& Carry" would become "Cash
  // {{business}} Carry".
  const business = useSelector(selectBootstrapBusiness)?.name || translator.__('desktop_empty_your_company');
  return (
    <div className={styles.placeholder} data-testid="desktop-empty-shell">
      <div className={styles.card}>
        <Icon icon={LayoutGrid} size={40} strokeWidth={1.5} className={styles.glyph} />
        <h1>{translator.__('desktop_empty_title')}</h1>
        <p>{translator.__('desktop_empty_body').replace('{{business}}', () => business)}</p>
        <ul className={styles.apps} aria-label={translator.__('desktop_empty_apps_label')}>
          {apps.map((key) => (
            <li key={key}>{translator.__(key)}</li>
          ))}
        </ul>
        {isAdmin ? (
          <Button
            data-testid="empty-shell-marketplace"
            rightSection={<Icon icon={ExternalLink} size={16} />}
            onClick={() => dispatch(openAppsMarketplace())}
          >
            {translator.__('desktop_empty_admin_cta')}
          </Button>
        ) : (
          <p>{translator.__('desktop_empty_member_hint')}</p>
        )}
        <p className={styles.note}>{translator.__('desktop_empty_recheck')}</p>
      </div>
    </div>
  );
}
