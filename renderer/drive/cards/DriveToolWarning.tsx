import { Alert } from '@mantine/core';

/** Scrolls to the warning, because the button that caused it may be at the end of a long list. */
const bringIntoSight = (warning: HTMLElement | null) => warning?.scrollIntoView?.({ block: 'nearest' });

/** Shows an error of the tidy-up or duplicates tool above the list. */
export const DriveToolWarning = ({ text, testId }: { text: string; testId?: string }) => (
  <Alert key={text} ref={bringIntoSight} color="yellow" role="alert" data-testid={testId}>
    <span dir="auto">{text}</span>
  </Alert>
);
