/*
 * Tells the user that notifications are blocked and offers to open the settings. Only the status
 * 'denied' shows the banner; with any other value nothing is drawn. Dismissing it is remembered in
 * component state alone, so the banner can appear again after it was unmounted, for example by a
 * sign-out.
 */
import { Button, CloseButton } from '@mantine/core';
import { useState } from 'react';
import { translator } from '../foundation/text/translator';
import { useNotificationPermission } from '../preferences/useNotificationPermission';
import styles from './NotificationPermissionBanner.module.css';

export function NotificationPermissionBanner() {
  const { status, openSettings } = useNotificationPermission();
  const [isDismissed, setIsDismissed] = useState(false);
  if (status !== 'denied' || isDismissed) return null;
  return (
    <section className={styles.banner} aria-label={translator.__('notif_perm_banner_title')}>
      <header className={styles.header}>
        {translator.__('notif_perm_banner_title')}
        <CloseButton size="sm" aria-label={translator.__('close_word')} onClick={() => setIsDismissed(true)} />
      </header>
      <p className={styles.text}>{translator.__('notif_perm_banner_text')}</p>
      <Button size="xs" onClick={openSettings}>
        {translator.__('notif_perm_open_settings')}
      </Button>
    </section>
  );
}
