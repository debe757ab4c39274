/** True when the user drags files, and not text or an element of the page. */
export const carriesFiles = ({ dataTransfer }: { dataTransfer: DataTransfer }): boolean =>
  dataTransfer.types.includes('Files');
