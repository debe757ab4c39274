/*
 * Wraps a Mantine button with an icon, an optional tooltip and a busy state. Pressing the mouse on
 * it doesn't move the keyboard focus, so a text field that is being typed in keeps it and isn't
 * blurred before `onClick` runs.
 */
import { Button, Tooltip } from '@mantine/core';
import type { LucideIcon } from 'lucide-react';
import { Icon } from '../../renderer/foundation/controls/Icon';
import { Spinner } from '../../renderer/foundation/controls/Spinner';
import styles from './controls.module.css';

interface ActionButtonProps {
  icon: LucideIcon;
  text: string;
  tip?: string;
  /** Accessible name, if the visible text doesn't say enough. */
  name?: string;
  look?: 'primary' | 'plain' | 'danger';
  disabled?: boolean;
  /**
   * Replaces the icon with a spinner and also disables the button, so that a second click can't
   * start the action again.
   */
  isBusy?: boolean;
  onClick: () => void;
}

/** A button with an icon and a text, for example Save. */
export function ActionButton(props: ActionButtonProps) {
  const { icon, text, tip, name, look = 'plain', disabled = false, isBusy = false, onClick } = props;
  const variant = { primary: 'filled', plain: 'default', danger: 'subtle' }[look];
  return (
    <Tooltip label={tip} disabled={!tip} position="bottom" multiline maw="44ch">
      <Button
        size="xs"
        variant={variant}
        color={look === 'danger' ? 'red' : undefined}
        className={styles.action}
        leftSection={isBusy ? <Spinner size={14} /> : <Icon icon={icon} size={16} />}
        aria-label={name}
        disabled={disabled || isBusy}
        onMouseDown={(event) => event.preventDefault()}
        onClick={onClick}
      >
        {text}
      </Button>
    </Tooltip>
  );
}
