/**
 * Line breaks and tabs become spaces too, and blank text becomes empty.
 */
export const collapseSpaces = (text: string): string => text.replace(/\s+/g, ' ').trim();
