/** Leaves to people of one name what tells them apart; of the others the name says enough. */
export const tellApart = <Row extends { name: string; lookaheadValue?: string }>(rows: readonly Row[]): Row[] => {
  const isShared = (row: Row) => rows.some((other) => other !== row && other.name === row.name);
  return rows.map((row) => (isShared(row) ? row : { ...row, lookaheadValue: undefined }));
};
