/** Data type of a dragged note. The data is the note's ID. */
export const noteDragType = 'application/x-ai-notepad-note';

type Drag = { dataTransfer: Pick<DataTransfer, 'types'> | null };

const carries = ({ dataTransfer }: Drag, type: string) => [...(dataTransfer?.types ?? [])].includes(type);

export const isNoteDrag = (event: Drag): boolean => carries(event, noteDragType);

export const isFileDrag = (event: Drag): boolean => carries(event, 'Files') && !isNoteDrag(event);
