import { Alert } from '@mantine/core';

/** Scrolls to the warning, because the button that caused it may be at the end of a long list. */
const bringIntoSight = (warning: HTMLElement | null) => warning?.scrollIntoView?.({ block: 'nearest' });

export const DriveToolWarning = ({ text, testId }: { text: string; testId?: string }) => (
  <Alert key={text} ref={bringIntoSight} color="yellow" role="alert" data-testid={testId}>
    <span dir="auto">{text}</span>
  </Alert>
);
