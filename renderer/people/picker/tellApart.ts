/** Keeps the additional text only for people who share their name with another one. */
export const tellApart = <Row extends { name: string; lookaheadValue?: string }>(rows: readonly Row[]): Row[] => {
  const isShared = (row: Row) => rows.some((other) => other !== row && other.name === row.name);
  return rows.map((row) => (isShared(row) ? row : { ...row, lookaheadValue: undefined }));
};
