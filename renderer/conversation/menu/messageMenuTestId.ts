/**
 * Builds test IDs: `remind` with the preset `in_1_hour` gives `message-remind-in-1-hour`.
 */
const withHyphens = (id: string) => id.replace(/_/g, '-');

export const messageMenuTestId = ({ action, preset }: { action: string; preset?: string }): string =>
  `message-${withHyphens(action)}${preset ? `-${withHyphens(preset)}` : ''}`;
