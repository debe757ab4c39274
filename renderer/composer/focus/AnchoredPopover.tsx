import { type FloatingPosition, getDefaultZIndex, Popover } from '@mantine/core';
import { type KeyboardEvent, type ReactNode, type RefCallback, useLayoutEffect, useRef } from 'react';
import { useDialogOpening } from '../../foundation/dialogs/useIsTopDialog';
import { giveKeysBack } from '../../foundation/meantInput/textMeant';
import { windowEdge } from '../../foundation/theme/toolkitTheme';
import styles from './AnchoredPopover.module.css';
import { trapTabFocus } from './trapTabFocus';

interface AnchoredPopoverProps {
  /** The id of what it opens from; of something inside a button, the button counts. */
  target: string;
  isOpen: boolean;
  onClose: () => void;
  /** Names it, or says which element does. */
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

/** Gives the toolkit an element that stands elsewhere on the page. */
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
 * A small dialog over the page that opens upwards from a button. A click outside closes it; so do Escape and tabbing out of
 * it, which lead back to the button, and a dialog that opens. What lies around the button hears nothing of its keys.
 */
export function AnchoredPopover(props: AnchoredPopoverProps) {
  const { target, isOpen, onClose, label, labelledBy, position = 'top-start', className = '', testId } = props;
  const region = useRef<HTMLDivElement>(null);
  // Inside the dialog that holds the button, if one does: what lies beside a dialog is hidden from screen readers.
  const dialog = isOpen ? anchorOf(target)?.closest<HTMLElement>('[role="dialog"]') : null;
  useDialogOpening(isOpen, onClose);
  const handleKey = (event: KeyboardEvent) => {
    // Commands of the page, such as the one that leads to another chat, are meant wherever one is.
    if (!event.ctrlKey && !event.metaKey) event.stopPropagation();
    const anchor = anchorOf(target);
    if (event.key === 'Escape' && !event.nativeEvent.isComposing) {
      event.preventDefault();
      onClose();
      giveKeysBack(anchor);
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
      // It keeps its side, and grows with what is found in it: rather over the button than out of the window.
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
          // A dialog around the button stays open.
          data-mantine-escape-popover
          onKeyDown={handleKey}
        >
          {props.children}
        </div>
      </Popover.Dropdown>
    </Popover>
  );
}
