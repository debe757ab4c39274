import { Menu } from '@mantine/core';
import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import styles from './controls.module.css';

interface MenuChoiceProps {
  label: ReactNode;
  icon?: ReactNode;
  isOn: boolean;
  /** One of several, of which one holds; otherwise it is turned on and off by itself. */
  isOneOfSeveral?: boolean;
  /** Leaves the menu open, for the next one. */
  keepsOpen?: boolean;
  title?: string;
  disabled?: boolean;
  testId?: string;
  onClick?: () => void;
}

/** An entry of a menu that is chosen or not, and is read out so. */
export function MenuChoice(props: MenuChoiceProps) {
  const { label, icon, isOn, isOneOfSeveral = false, keepsOpen = false, title, disabled, testId, onClick } = props;
  const Item = isOneOfSeveral ? Menu.RadioItem : Menu.CheckboxItem;
  return (
    <Item
      value=""
      // Its own mark stands before the text; ours is at the end, as wide as everywhere.
      classNames={{ itemIndicator: styles.toolkitMark }}
      checked={isOn}
      closeMenuOnClick={!keepsOpen}
      title={title}
      disabled={disabled}
      data-testid={testId}
      onClick={onClick}
    >
      {icon && <span className={styles.choiceIcon}>{icon}</span>}
      <span className={styles.menuLabel} dir="auto">
        {label}
      </span>
      {isOn && <Check size={16} className={styles.check} aria-hidden="true" />}
    </Item>
  );
}
