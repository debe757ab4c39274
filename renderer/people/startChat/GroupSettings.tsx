/*
 * Renders a collapsible section with one dropdown for each entry of the settings table. The chosen
 * values come from the caller, and a selection is only reported back through `onChange`, so the
 * display changes once the caller passes new settings. Only the open or closed state is kept here.
 */
import { ChevronDown, ChevronRight } from 'lucide-react';
import { useId, useState } from 'react';
import { DropdownSelectBox } from '../../foundation/controls/DropdownSelectBox';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { PermissionCode, PermissionCodes } from '../../server/chatAdapters/records';
import styles from './GroupChatEditModal.module.css';
import { groupChatSettingsTable } from './groupChatSettingsTable';

interface GroupSettingsProps {
  settings: PermissionCodes;
  onChange: (code: PermissionCode, value: string) => void;
}

/** The settings for what members of a group may do. */
export function GroupSettings({ settings, onChange }: GroupSettingsProps) {
  const [isOpen, setOpen] = useState(true);
  // Links the button to the part it opens, and keeps the label ids unique if the component is
  // rendered twice on a page.
  const id = useId();
  return (
    <section>
      <button
        type="button"
        className={styles.settingsHeader}
        aria-expanded={isOpen}
        aria-controls={id}
        onClick={() => setOpen(!isOpen)}
      >
        <Icon icon={isOpen ? ChevronDown : ChevronRight} size={16} />
        {translator.__('settings_word')}
      </button>
      <div id={id} hidden={!isOpen}>
        {groupChatSettingsTable.map(({ label, code, options }) => {
          // A missing or unknown value is shown as the first option, but the caller hears of it
          // only when the user selects something.
          const chosen = options.find(({ value }) => value === settings[code]) ?? options[0];
          return (
            <div key={code} className={styles.setting} data-testid={`group-setting-${code}`}>
              <span id={`${id}${code}`} className={styles.settingName}>
                {translator.__(label)}
              </span>
              <DropdownSelectBox
                id={code}
                labelledBy={`${id}${code}`}
                list={options}
                title={chosen?.title ?? ''}
                onSelect={({ value }) => onChange(code, value)}
              />
            </div>
          );
        })}
      </div>
    </section>
  );
}
