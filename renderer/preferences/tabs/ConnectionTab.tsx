import { Button } from '@mantine/core';
import { getAppName } from '../../foundation/identity/appIdentity';
import { translator } from '../../foundation/text/translator';
import styles from '../preferences.module.css';
import type { PreferenceHandlers } from '../usePreferenceHandlers';
import { PreferenceSection } from './PreferenceSection';

export function ConnectionTab({ handlers }: { handlers: PreferenceHandlers }) {
  const text = translator.__('check_connection_vuzirodez_server').replace('$appname', getAppName());
  return (
    <PreferenceSection title="connectivity_word">
      <p className={styles.muted}>{text}</p>
      <Button size="xs" variant="default" onClick={handlers.checkConnection}>
        {translator.__('check_now')}
      </Button>
    </PreferenceSection>
  );
}
