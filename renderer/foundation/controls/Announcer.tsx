import { VisuallyHidden } from '@mantine/core';

export interface Announcement {
  text: string;
  /** Raised each time: the same words are read out again. */
  count: number;
}

export const nothingSaid: Announcement = { text: '', count: 0 };

/** Read out by screen readers, once they have finished what they are saying, and seen by nobody. */
export const Announcer = ({ text, count, testId }: Announcement & { testId?: string }) => (
  <VisuallyHidden component="div" role="status" aria-atomic="true" data-testid={testId}>
    <span key={count}>{text}</span>
  </VisuallyHidden>
);
