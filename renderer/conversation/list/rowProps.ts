/** Attributes of a row that the user can reach with the arrow keys. */
export const rowProps = (key: string, label: string, tabIndex: 0 | -1) => ({
  'data-roving-row': key,
  role: 'article',
  'aria-label': label,
  tabIndex,
});

export type RowProps = ReturnType<typeof rowProps>;
