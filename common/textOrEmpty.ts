/** A text from outside; whatever else comes counts as none. */
export const textOrEmpty = (value: unknown): string => (typeof value === 'string' ? value : '');
