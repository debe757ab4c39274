import { VisuallyHidden } from '@mantine/core';

export interface Announcement {
  text: string;
  /** Increased with each announcement, so that a repeated text is read out again. */
  count: number;
}

export const nothingSaid: Announcement = { text: '', count: 0 };

/** An invisible text. Screen readers read it out after their current sentence. */
export const Announcer = ({ text, count, testId }: Announcement & { testId?: string }) => (
  <VisuallyHidden component="div" role="status" aria-atomic="true" data-testid={testId}>
    <span key={count}>{text}</span>
  </VisuallyHidden>
);
