import { Button } from '@mantine/core';
import { ExternalLink, LayoutGrid } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import styles from './EmptyFace.module.css';

interface DesktopEmptyShellProps {
  admin: boolean;
  businessName?: string | null;
  onOpenMarketplace: () => void;
}

const apps = ['chats', 'ask_ai_title', 'notepad', 'clips', 'people_word'];

/** For a person whose company has switched none of these apps on. */
export function DesktopEmptyShell({ admin, businessName, onOpenMarketplace }: DesktopEmptyShellProps) {
  const business = businessName || translator.__('desktop_empty_your_company');
  return (
    <div className={styles.face} data-testid="desktop-empty-shell">
      <div className={styles.card}>
        <Icon icon={LayoutGrid} size={40} strokeWidth={1.5} className={styles.glyph} />
        <h1>{translator.__('desktop_empty_title')}</h1>
        <p>{translator.__('desktop_empty_body').replace('{{business}}', () => business)}</p>
        <ul className={styles.apps} aria-label={translator.__('desktop_empty_apps_label')}>
          {apps.map((key) => (
            <li key={key}>{translator.__(key)}</li>
          ))}
        </ul>
        {admin ? (
          <Button
            data-testid="empty-shell-marketplace"
            rightSection={<Icon icon={ExternalLink} size={16} />}
            onClick={onOpenMarketplace}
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
