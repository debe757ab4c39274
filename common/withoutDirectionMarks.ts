/** Signs that turn the letters after them around: a program's name could be made to end like a document's. */
const DIRECTION_MARKS = /[\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]/g;

/** A file's name as its letters stand, for people to see and for disks. */
export const withoutDirectionMarks = (name: string): string => name.replace(DIRECTION_MARKS, '');
