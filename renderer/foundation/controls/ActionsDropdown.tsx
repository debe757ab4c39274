import { Menu } from '@mantine/core';
import { Ellipsis } from 'lucide-react';
import { type ComponentPropsWithoutRef, type ReactNode, useRef } from 'react';
import styles from './controls.module.css';
import { LazyMenu } from './LazyMenu';
import { MenuChoice } from './MenuChoice';
import { onSingleClick } from './onSingleClick';

interface ActionsDropdownProps {
  label: string;
  children: ReactNode;
  toggleContent?: ReactNode;
  toggleClassName?: string;
  /** Further attributes of the button that opens the menu, such as `disabled` or `data-testid`. */
  toggleProps?: ComponentPropsWithoutRef<'button'> & Record<`data-${string}`, string | true | undefined>;
  menuTestId?: string;
  onToggleMouseDown?: (event: React.MouseEvent) => void;
  onOpenChange?: (isOpen: boolean) => void;
  direction?: 'down' | 'up';
  /** True to show the label as a tooltip. Otherwise only screen readers announce it. */
  tooltip?: boolean;
}

export function ActionsDropdown(props: ActionsDropdownProps) {
  const { label, children, toggleContent, toggleClassName = '', direction = 'down', tooltip = false } = props;
  const menu = useRef<HTMLDivElement>(null);
  /**
   * Focuses the first enabled entry. If the first entry is disabled, Mantine focuses nothing, and the menu would ignore
   * all keys.
   */
  const focusWhenMissed = () => {
    if (menu.current?.contains(document.activeElement)) return;
    (menu.current?.querySelector<HTMLElement>('[data-menu-item]:enabled') ?? menu.current)?.focus();
  };
  return (
    <LazyMenu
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
    </LazyMenu>
  );
}

interface ActionsDropdownItemProps {
  icon?: ReactNode;
  label: ReactNode;
  onClick?: () => void;
  disabled?: boolean;
  /** True when the entry is on. Missing for entries that can't be turned on and off. */
  checked?: boolean;
  /** With `checked`: true when only one of several entries can be on, as with radio buttons. */
  isOneOfSeveral?: boolean;
  danger?: boolean;
  /** A short text at the end of the row, such as a keyboard shortcut. */
  hint?: string;
  testId?: string;
}

export function ActionsDropdownItem(props: ActionsDropdownItemProps) {
  const { icon, label, onClick, disabled = false, checked, isOneOfSeveral, danger, hint, testId } = props;
  if (checked !== undefined) {
    return (
      <MenuChoice
        label={label}
        icon={icon}
        disabled={disabled}
        isOneOfSeveral={isOneOfSeveral}
        testId={testId}
        onClick={onClick}
        isOn={checked}
      />
    );
  }
  return (
    <Menu.Item
      className={danger ? styles.danger : undefined}
      leftSection={icon}
      disabled={disabled}
      data-testid={testId}
      // The menu stays open for a moment after a click. Without `onSingleClick`, a double click would run the action
      // twice.
      onClick={onClick && onSingleClick(onClick)}
    >
      <span className={styles.menuLabel}>{label}</span>
      {hint && <span className={styles.hint}>{hint}</span>}
    </Menu.Item>
  );
}
