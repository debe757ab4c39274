/*
 * Draws a menu entry that opens further entries, either in a dropdown beside the menu or in a
 * group below the entry. Unless the caller asks for the inline form, it starts with the dropdown
 * and measures it as soon as it is attached. If the dropdown doesn't fit, the component renders
 * again in the inline form. Both forms share the open state and the two refs, so the submenu stays
 * open during the switch and keyboard focus works in either.
 */
import { Menu } from '@mantine/core';
import { ChevronDown, ChevronRight } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import styles from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { fitsBeside } from './fitsBeside';
import own from './menu.module.css';

interface InlineSubmenuProps {
  label: string;
  icon?: ReactNode;
  trailing?: ReactNode;
  /** Whether the submenu opens beside the menu, or inside it below this entry. */
  placement?: 'side' | 'inline';
  children: ReactNode;
}

const OPEN_MS = 150;
const CLOSE_MS = 300;
const ENTRY = '[data-menu-item]:not([data-disabled])';

/** Focuses the first entry of the submenu, after it has been rendered. */
const focusFirst = (find: () => HTMLElement | null) =>
  setTimeout(() => find()?.querySelector<HTMLElement>(ENTRY)?.focus(), 16);

const opensByKey = ({ key }: KeyboardEvent) => key === 'Enter' || key === ' ' || key === 'ArrowRight';

export function InlineSubmenu({ label, icon, trailing, placement = 'side', children }: InlineSubmenuProps) {
  const [isOpen, setOpen] = useState(false);
  const [fits, setFits] = useState(true);
  const toggle = useRef<HTMLButtonElement>(null);
  const group = useRef<HTMLDivElement>(null);

  const change = (open: boolean) => {
    // Closing forgets that the dropdown didn't fit, so the next opening tries the side again, for
    // example after the window was widened.
    if (!open) setFits(true);
    setOpen(open);
  };
  const openByKey = (event: KeyboardEvent) => {
    if (!opensByKey(event)) return;
    // Without this, Enter would also click the button. In the inline form, that click would call
    // `change(!isOpen)` and close the submenu again.
    event.preventDefault();
    change(true);
    // The ref is passed as a function because the group doesn't exist yet on the first opening,
    // and may be replaced by the inline one before the timeout ends.
    focusFirst(() => group.current);
  };
  const text = (
    <>
      <span className={styles.menuLabel}>{label}</span>
      {trailing}
    </>
  );

  if (placement === 'side' && fits) {
    const measure = (dropdown: HTMLDivElement | null) => {
      group.current = dropdown;
      // React calls this with null when the dropdown is removed, so there may be nothing to
      // measure. `isOpen` is left alone here, which is why the inline form appears already opened.
      if (dropdown && toggle.current && !fitsBeside(toggle.current, dropdown)) setFits(false);
    };
    return (
      <Menu.Sub opened={isOpen} onChange={change} openDelay={OPEN_MS} closeDelay={CLOSE_MS} floatingStrategy="fixed">
        <Menu.Sub.Target>
          <Menu.Sub.Item ref={toggle} leftSection={icon} onClick={() => change(true)} onKeyDown={openByKey}>
            {text}
          </Menu.Sub.Item>
        </Menu.Sub.Target>
        <Menu.Sub.Dropdown ref={measure} aria-label={label}>
          {children}
        </Menu.Sub.Dropdown>
      </Menu.Sub>
    );
  }

  const leaveByKey = (event: KeyboardEvent) => {
    if (event.key !== 'ArrowLeft' && event.key !== 'Escape') return;
    event.preventDefault();
    // The handler runs in the capture phase, so stopping the event here keeps the key from the
    // entries inside the group. The focus then returns to the toggle, because the focused entry is
    // about to disappear.
    event.stopPropagation();
    change(false);
    toggle.current?.focus();
  };
  return (
    <>
      <Menu.Item
        ref={toggle}
        leftSection={icon}
        rightSection={<Icon icon={isOpen ? ChevronDown : ChevronRight} size={14} />}
        closeMenuOnClick={false}
        aria-expanded={isOpen}
        onClick={() => change(!isOpen)}
        onKeyDown={openByKey}
      >
        {text}
      </Menu.Item>
      {isOpen && (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset isn't allowed in a menu
        <div ref={group} role="group" aria-label={label} className={own.inlineGroup} onKeyDownCapture={leaveByKey}>
          {children}
        </div>
      )}
    </>
  );
}
