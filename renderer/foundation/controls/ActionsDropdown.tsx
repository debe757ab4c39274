import { Menu } from '@mantine/core';
import { Ellipsis } from 'lucide-react';
import { type ComponentPropsWithoutRef, type ReactNode, useRef } from 'react';
import styles from './controls.module.css';
import { LateMenu } from './LateMenu';
import { MenuChoice } from './MenuChoice';
import { onSingleClick } from './onSingleClick';

interface ActionsDropdownProps {
  label: string;
  children: ReactNode;
  toggleContent?: ReactNode;
  toggleClassName?: string;
  /** Marks that other code finds the toggle by. */
  toggleProps?: ComponentPropsWithoutRef<'button'> & Record<`data-${string}`, string | true | undefined>;
  menuTestId?: string;
  onToggleMouseDown?: (event: React.MouseEvent) => void;
  onOpenChange?: (isOpen: boolean) => void;
  direction?: 'down' | 'up';
  /** Shows the label as a tooltip instead of giving it to screen readers alone. */
  tooltip?: boolean;
}

/** The menu button for further actions on an item. */
export function ActionsDropdown(props: ActionsDropdownProps) {
  const { label, children, toggleContent, toggleClassName = '', direction = 'down', tooltip = false } = props;
  const menu = useRef<HTMLDivElement>(null);
  /** The toolkit gives the focus to the first entry, which takes none while it is disabled. Without it the menu hears no key. */
  const focusWhenMissed = () => {
    if (menu.current?.contains(document.activeElement)) return;
    (menu.current?.querySelector<HTMLElement>('[data-menu-item]:enabled') ?? menu.current)?.focus();
  };
  return (
    <LateMenu
      onChange={props.onOpenChange}
      onEnterTransitionEnd={focusWhenMissed}
      position={direction === 'up' ? 'top-end' : 'bottom-end'}
      classNames={{
        dropdown: `ai-actions-dropdown ${direction === 'up' ? 'ai-actions-dropdown--up' : ''}`,
      }}
      button={
        <button
          type="button"
          {...props.toggleProps}
          className={`${styles.iconButton} ${toggleClassName}`}
          onMouseDown={props.onToggleMouseDown}
          {...(tooltip ? { title: label } : { 'aria-label': label })}
        >
          {toggleContent ?? <Ellipsis size={18} />}
        </button>
      }
    >
      <Menu.Dropdown ref={menu} data-testid={props.menuTestId}>
        {children}
      </Menu.Dropdown>
    </LateMenu>
  );
}

interface ActionsDropdownItemProps {
  icon?: ReactNode;
  label: ReactNode;
  onClick?: () => void;
  disabled?: boolean;
  /** Given for what is turned on and off. */
  checked?: boolean;
  /** With `checked`: one of several, of which one holds. */
  isOneOfSeveral?: boolean;
  danger?: boolean;
  /** A short text at the end of the row, such as a key. */
  hint?: string;
  testId?: string;
}

export function ActionsDropdownItem(props: ActionsDropdownItemProps) {
  const { icon, label, onClick, disabled = false, checked, isOneOfSeveral, danger, hint, testId } = props;
  if (checked !== undefined) {
    return <MenuChoice {...{ label, icon, disabled, isOneOfSeveral, testId, onClick }} isOn={checked} />;
  }
  return (
    <Menu.Item
      className={danger ? styles.danger : undefined}
      leftSection={icon}
      disabled={disabled}
      data-testid={testId}
      // The menu takes a moment to go.
      onClick={onClick && onSingleClick(onClick)}
    >
      <span className={styles.menuLabel}>{label}</span>
      {hint && <span className={styles.hint}>{hint}</span>}
    </Menu.Item>
  );
}
