import { Checkbox, Tooltip } from '@mantine/core';
import { Info } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { LocalPref } from '../localPref';
import styles from '../preferences.module.css';
import type { PreferenceHandlers } from '../usePreferenceHandlers';

type Switch = NonNullable<{ [Key in keyof LocalPref]: LocalPref[Key] extends boolean ? Key : never }[keyof LocalPref]>;

interface PreferenceSwitchProps {
  name: Switch;
  /** A translation key. */
  label: string;
  tip?: string;
  handlers: PreferenceHandlers;
}

export function PreferenceSwitch({ name, label, tip, handlers }: PreferenceSwitchProps) {
  return (
    <span className={styles.withTip}>
      <Checkbox
        label={translator.__(label)}
        checked={Boolean(handlers.preferences[name])}
        onChange={(event) => handlers.change({ [name]: event.currentTarget.checked })}
      />
      {tip && (
        <Tooltip label={tip}>
          {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the explanation must be reachable by keyboard */}
          <span className={styles.tip} role="img" aria-label={tip} tabIndex={0}>
            <Icon icon={Info} size={15} />
          </span>
        </Tooltip>
      )}
    </span>
  );
}
