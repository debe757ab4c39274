import { type FloatingPosition, Tooltip } from '@mantine/core';
import { memo, type ReactNode } from 'react';
import { FocusSafeTooltip } from './FocusSafeTooltip';

interface AppTooltipProps {
  /** The id of the element that it describes. */
  target: string;
  children: ReactNode;
  placement?: FloatingPosition;
  /** For an element that opens something which later gives the focus back to it. */
  suppressRestoredFocus?: boolean;
}

/** A composer alone has half a dozen, which cost more to draw than the buttons that they describe. */
export const AppTooltip = memo((props: AppTooltipProps) => {
  const { target, children, placement = 'top', suppressRestoredFocus = false } = props;
  if (suppressRestoredFocus) {
    return (
      <FocusSafeTooltip target={target} placement={placement}>
        {children}
      </FocusSafeTooltip>
    );
  }
  return (
    <Tooltip
      target={`#${CSS.escape(target)}`}
      label={children}
      position={placement}
      events={{ hover: true, focus: true, touch: false }}
    />
  );
});
