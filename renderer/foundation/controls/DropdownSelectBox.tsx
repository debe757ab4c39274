import { Menu } from '@mantine/core';
import { ChevronDown, ChevronUp } from 'lucide-react';
import { useState } from 'react';
import { translator } from '../text/translator';
import styles from './controls.module.css';
import { MenuChoice } from './MenuChoice';

interface DropdownOption {
  /** A text key. */
  title: string;
  value: unknown;
  subtitle?: string;
}

interface DropdownSelectBoxProps<Option extends DropdownOption> {
  list: readonly Option[];
  /** A text key, shown until the box has a pick of its own. */
  title: string;
  id: string;
  /** The id of the element that says what is chosen here. */
  labelledBy?: string;
  onSelect: (option: Option) => void;
}

export function DropdownSelectBox<Option extends DropdownOption>(props: DropdownSelectBoxProps<Option>) {
  const { list, title, id, labelledBy, onSelect } = props;
  const [picked, setPicked] = useState<string | null>(null);
  const [isOpen, setOpen] = useState(false);
  const shown = picked ?? title;
  const Caret = isOpen ? ChevronUp : ChevronDown;
  return (
    <Menu opened={isOpen} onChange={setOpen} width="target" position="bottom-start">
      <Menu.Target>
        {/* The menu gives the button an id of its own, so no label finds it by that. */}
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
