/** Removes the additional text, for example "Sales", from all people whose name is unique in the list. */
export const hideRedundantDetails = <Row extends { name: string; lookaheadValue?: string }>(
  rows: readonly Row[],
): Row[] => {
  const isShared = (row: Row) => rows.some((other) => other !== row && other.name === row.name);
  return rows.map((row) => (isShared(row) ? row : { ...row, lookaheadValue: undefined }));
};
