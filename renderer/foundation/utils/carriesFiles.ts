/** Whether files are dragged, and no text or row of the page. */
export const carriesFiles = ({ dataTransfer }: { dataTransfer: DataTransfer }): boolean =>
  dataTransfer.types.includes('Files');
