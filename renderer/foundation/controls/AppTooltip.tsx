import type { FloatingPosition } from '@mantine/core';
import { memo, type ReactNode } from 'react';
import { FocusSafeTooltip } from './FocusSafeTooltip';

interface AppTooltipProps {
  /** The ID of the element that the tooltip describes. */
  target: string;
  children: ReactNode;
  placement?: FloatingPosition;
  /**
   * True for a button that opens a menu or dialog. Otherwise, the tooltip would reappear when the menu or dialog closes
   * and returns the focus to the button.
   */
  suppressRestoredFocus?: boolean;
}

/** Memoized, because a composer alone has about six tooltips, which take longer to render than their buttons. */
export const AppTooltip = memo(({ target, children, placement, suppressRestoredFocus = false }: AppTooltipProps) => (
  <FocusSafeTooltip target={target} placement={placement} closesOnClick={suppressRestoredFocus}>
    {children}
  </FocusSafeTooltip>
));
