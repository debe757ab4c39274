import { Menu } from '@mantine/core';
import { Check, ChevronDown, ChevronUp } from 'lucide-react';
import { useState } from 'react';
import { translator } from '../text/translator';
import styles from './controls.module.css';

export interface DropdownOption {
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
  onSelect: (option: Option) => void;
}

export function DropdownSelectBox<Option extends DropdownOption>(props: DropdownSelectBoxProps<Option>) {
  const { list, title, id, onSelect } = props;
  const [picked, setPicked] = useState<string | null>(null);
  const [isOpen, setOpen] = useState(false);
  const shown = picked ?? title;
  const Caret = isOpen ? ChevronUp : ChevronDown;
  return (
    <Menu opened={isOpen} onChange={setOpen} width="target" position="bottom-start">
      <Menu.Target>
        <button type="button" id={`selectBox${id}`} className={styles.select}>
          <span>{translator.__(shown)}</span>
          <Caret size={16} aria-hidden="true" />
        </button>
      </Menu.Target>
      <Menu.Dropdown>
        {list.map((option) => (
          <Menu.Item
            key={option.title}
            className={styles.menuItem}
            role="menuitemradio"
            aria-checked={option.title === shown}
            onClick={() => {
              setPicked(option.title);
              onSelect(option);
            }}
          >
            <span className={styles.menuLabel}>
              {translator.__(option.title)}
              {option.subtitle && <small>{option.subtitle}</small>}
            </span>
            {option.title === shown && <Check size={16} className={styles.check} />}
          </Menu.Item>
        ))}
      </Menu.Dropdown>
    </Menu>
  );
}
