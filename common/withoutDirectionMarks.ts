/** Invisible characters that change the direction of text. They can make a program's name look like a document's. */
const DIRECTION_MARKS = /[\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]/g;

/** Removes direction marks, which could disguise the extension of a file name. */
export const withoutDirectionMarks = (name: string): string => name.replace(DIRECTION_MARKS, '');
