/** True when files are dragged, and not a text or a row of the page. */
export const carriesFiles = ({ dataTransfer }: { dataTransfer: DataTransfer }): boolean =>
  dataTransfer.types.includes('Files');
