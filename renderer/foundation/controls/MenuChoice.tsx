import { Menu } from '@mantine/core';
import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import styles from './controls.module.css';

interface MenuChoiceProps {
  label: ReactNode;
  icon?: ReactNode;
  isOn: boolean;
  /** True when only one of several entries can be on, as with radio buttons. */
  isOneOfSeveral?: boolean;
  /** True to keep the menu open after a click, so that the user can select several entries. */
  keepsOpen?: boolean;
  title?: string;
  disabled?: boolean;
  testId?: string;
  onClick?: () => void;
}

/** A menu entry with a check mark. Screen readers announce whether it is on. */
export function MenuChoice(props: MenuChoiceProps) {
  const { label, icon, isOn, isOneOfSeveral = false, keepsOpen = false, title, disabled, testId, onClick } = props;
  const Item = isOneOfSeveral ? Menu.RadioItem : Menu.CheckboxItem;
  return (
    <Item
      value=""
      // Hides Mantine's check mark, which is before the text. Ours is at the end.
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
