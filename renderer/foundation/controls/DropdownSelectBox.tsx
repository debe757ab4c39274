/*
 * Shows a button that opens a menu of options and then carries the title of the selected one. The
 * selection is kept here, as the option's title: the parent can't set it and learns of it only
 * through `onSelect`, which receives the whole option.
 */
import { Menu } from '@mantine/core';
import { ChevronDown, ChevronUp } from 'lucide-react';
import { useState } from 'react';
import { translator } from '../text/translator';
import styles from './controls.module.css';
import { MenuChoice } from './MenuChoice';

interface DropdownOption {
  /** The key of a translated text. */
  title: string;
  value: unknown;
  /**
   * Shown as it is, whereas `title` is translated first.
   */
  subtitle?: string;
}

interface DropdownSelectBoxProps<Option extends DropdownOption> {
  list: readonly Option[];
  /** The key of a translated text, which is shown until the user selects an option. */
  title: string;
  /**
   * Must be unique in the page, because the ID of the button's text is built from it: `sort` gives
   * `selectBoxsort`.
   */
  id: string;
  labelledBy?: string;
  onSelect: (option: Option) => void;
}

export function DropdownSelectBox<Option extends DropdownOption>(props: DropdownSelectBoxProps<Option>) {
  const { list, title, id, labelledBy, onSelect } = props;
  // Null until the first selection. Titles identify the options here and as React keys, so no two
  // options may share one.
  const [picked, setPicked] = useState<string | null>(null);
  const [isOpen, setOpen] = useState(false);
  // If `title` equals the title of an option, that option is marked as selected from the start,
  // although `onSelect` hasn't been called.
  const shown = picked ?? title;
  const Caret = isOpen ? ChevronUp : ChevronDown;
  return (
    <Menu opened={isOpen} onChange={setOpen} width="target" position="bottom-start">
      <Menu.Target>
        {/* `Menu.Target` replaces the button's ID, so `aria-labelledby` uses the ID of the text inside the button. */}
        <button
          type="button"
          className={styles.select}
          aria-labelledby={labelledBy ? `${labelledBy} selectBox${id}` : undefined}
        >
          <span id={`selectBox${id}`}>{translator.__(shown)}</span>
          <Caret size={16} color="var(--text-muted)" aria-hidden="true" />
        </button>
      </Menu.Target>
      <Menu.Dropdown>
        {list.map((option) => (
          <MenuChoice
            key={option.title}
            isOneOfSeveral
            isOn={option.title === shown}
            label={
              <span>
                {translator.__(option.title)}
                {option.subtitle && <small>{option.subtitle}</small>}
              </span>
            }
            onClick={() => {
              setPicked(option.title);
              onSelect(option);
            }}
          />
        ))}
      </Menu.Dropdown>
    </Menu>
  );
}
