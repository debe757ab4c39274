import { type FloatingPosition, getDefaultZIndex, Popover } from '@mantine/core';
import { type KeyboardEvent, type ReactNode, type RefCallback, useLayoutEffect, useRef } from 'react';
import { useDialogOpening } from '../../foundation/dialogs/useIsTopDialog';
import { returnFocusToText } from '../../foundation/inputGuard/intendedTextField';
import { windowEdge } from '../../foundation/theme/toolkitTheme';
import styles from './AnchoredPopover.module.css';
import { trapTabFocus } from './trapTabFocus';

interface AnchoredPopoverProps {
  /** ID of the button that opens the popover, or of an element inside this button. */
  target: string;
  isOpen: boolean;
  onClose: () => void;
  /** Name for screen readers. `labelledBy` is the ID of an element that contains the name. */
  label?: string;
  labelledBy?: string;
  position?: FloatingPosition;
  className?: string;
  testId?: string;
  children: ReactNode;
}

const anchorOf = (id: string): HTMLElement | null => {
  const element = document.getElementById(id);
  return element?.closest('button') ?? element;
};

/** Tells Mantine which element the popover belongs to, because that element is rendered elsewhere. */
function Anchor({ target, ref }: { target: string; ref?: RefCallback<HTMLElement> }) {
  useLayoutEffect(() => {
    ref?.(anchorOf(target));
    return () => {
      ref?.(null);
    };
  }, [target, ref]);
  return null;
}

/**
 * A small dialog above a button. It closes on Escape, on a click outside, when the user tabs out of it and when another
 * dialog opens.
 */
export function AnchoredPopover(props: AnchoredPopoverProps) {
  const { target, isOpen, onClose, label, labelledBy, position = 'top-start', className = '', testId } = props;
  const region = useRef<HTMLDivElement>(null);
  // If the button is in a dialog, the popover is rendered inside that dialog. Otherwise, screen readers could not reach
  // it.
  const dialog = isOpen ? anchorOf(target)?.closest<HTMLElement>('[role="dialog"]') : null;
  useDialogOpening(isOpen, onClose);
  const handleKey = (event: KeyboardEvent) => {
    // Key presses in the popover don't reach the page, except shortcuts such as the one that opens another chat.
    if (!event.ctrlKey && !event.metaKey) event.stopPropagation();
    const anchor = anchorOf(target);
    if (event.key === 'Escape' && !event.nativeEvent.isComposing) {
      event.preventDefault();
      onClose();
      returnFocusToText(anchor);
    } else trapTabFocus(event, region.current, anchor?.id ?? '', onClose);
  };
  return (
    <Popover
      opened={isOpen}
      onChange={(opened) => !opened && onClose()}
      position={position}
      offset={6}
      withRoles={false}
      closeOnEscape={false}
      floatingStrategy="fixed"
      {...(dialog && { portalProps: { target: dialog }, zIndex: getDefaultZIndex('max') })}
      transitionProps={{ duration: 0 }}
      // When its content grows, the open popover stays on the same side of the button, and covers the button if
      // necessary.
      middlewares={{ flip: { padding: windowEdge }, shift: { padding: windowEdge, crossAxis: true } }}
      shadow="var(--shadow-raised)"
    >
      <Popover.Target>
        <Anchor target={target} key={String(isOpen)} />
      </Popover.Target>
      <Popover.Dropdown className={styles.popover}>
        <div
          ref={region}
          role="dialog"
          aria-label={label}
          aria-labelledby={labelledBy}
          className={className}
          data-testid={testId}
          // If the button is in a dialog, Escape must close only the popover and not the dialog.
          data-mantine-escape-popover
          onKeyDown={handleKey}
        >
          {props.children}
        </div>
      </Popover.Dropdown>
    </Popover>
  );
}
