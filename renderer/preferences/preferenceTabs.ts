/**
 * Gives each preferences tab the ID used to select it.
 */
export const preferenceTabs = {
  general: '1',
  notifications: '2',
  shortcuts: '3',
  connection: '4',
  about: '5',
  recorder: '6',
} as const;
