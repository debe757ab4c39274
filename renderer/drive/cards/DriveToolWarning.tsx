import { Alert } from '@mantine/core';

/** Whoever began something at the end of a long list is shown what went wrong. */
const bringIntoSight = (warning: HTMLElement | null) => warning?.scrollIntoView?.({ block: 'nearest' });

/** What went wrong in one of the tools, above what it proposes. */
export const DriveToolWarning = ({ text, testId }: { text: string; testId?: string }) => (
  <Alert key={text} ref={bringIntoSight} color="yellow" role="alert" data-testid={testId}>
    <span dir="auto">{text}</span>
  </Alert>
);
